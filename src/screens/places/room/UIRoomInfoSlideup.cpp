/*
 * Shows a room, or somebody's room inside a world, and offers what the user may do with it. Setup
 * stores the place and draws what is already known, then Load fetches the full profile, and
 * ShowRoom or ShowWorld adds the rest. Buttons and menu entries follow from State(), which needs a
 * loaded profile, so actions check for one first. Signals about changed profiles and favorites
 * keep the sheet current while it exists. Changes that concern the directory are noted in
 * _shouldUpdateDirectory and announced once, on disposal.
 */
#include "screens/places/room/UIRoomInfoSlideup.h"

#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "device/Screen.h"
#include "l10n/ContentLanguage.h"
#include "l10n/strings/screens/places/room.h"
#include "rooms/RoomProfileManager.h"
#include "rooms/directory/DirectoryRecords.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/directory/UIActiveFriendsIndicator.h"
#include "screens/places/room/UIRoomInfoMemberCell.h"
#include "screens/places/room/UIRoomSettings.h"
#include "social/ReportSubject.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UITranslatableLabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoSlideup, UINavigationView)

using ObjectFavoriteType = WorldDirectoryManager::ObjectFavoriteType;

Ref<UIRoomInfoSlideup> UIRoomInfoSlideup::Instantiate(Ref<const ILocationInfo> place) {
  // Setup already starts loading, before the sheet is displayed. It has to follow the view's
  // creation because it draws into bound elements.
  auto sheet = UIView::Instantiate<UIRoomInfoSlideup>();
  sheet->Setup(std::move(place));
  return sheet;
}

AppCommand UIRoomInfoSlideup::OpenCommand() {
  return OpenFullscreen{.View = std::static_pointer_cast<UIView>(Share()),
                        .HideBackground = false,
                        .PreventContainerHiding = true,
                        .NavControllerStyle = PopupNavControllerStyle::None};
}

void UIRoomInfoSlideup::Bind() {
  DirectoryHelper::ArrangeByWidth(*this);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_optionsButton, [this] { ShowOptions(); });
  BindPress(*_enterRoomButton, [this] { Enter(); });
  BindPress(*_roomOwner, [this] { OpenOwner(); });
  BindPress(*_editButton, [this] { Edit(); });
  BindPress(*_shareButton, [this] { Do(RoomOption::Share); });
  BindPress(*_starButton, [this] { ToggleFavorite(); });
  BindPress(*_reportButton, [this] { Do(RoomOption::Report); });
  BindPress(*_retry, [this] { Load(); });
  BindPress(*_friends, [this] { DirectoryHelper::ShowFriends(_place->TopActiveFriends); });

  // Also while a page covers it, on which that is changed
  _listening.push_back(Signal::AddListener<Signals::RoomProfileUpdated>([this](auto& signal) {
    // Only the profile of the room shown here counts. Somebody's room in a world has no _room and
    // is handled by the next listener.
    if (!_room || signal.RoomProfile->RoomInfo->Id != _room->Id) return;
    _roomProfile = signal.RoomProfile;
    // All three then point to the same RoomInfo, so a later change to IsFavorited is seen through
    // each of them.
    _place = _room = _roomProfile->RoomInfo;
    // Has to come before ShowRoom, because it hides the badges that ShowRoom fills again.
    ShowPlace();
    ShowRoom();
  }));
  _listening.push_back(Signal::AddListener<Signals::OwnedRoomUpdated>([this](auto& signal) {
    // This signal brings the world's record but no profile, so everything is set up and loaded
    // anew. _world is tested first because OwnId() depends on it.
    if (_world && signal.WorldInfo->OwnedRoom && signal.WorldInfo->OwnedRoom->Id == OwnId()) Setup(signal.WorldInfo);
  }));
  _listening.push_back(Signal::AddListener<Signals::ItemFavoritedStatusChanged>([this](auto& signal) {
    // Noted before the ids are compared: a star on some other place also makes the directory out
    // of date.
    _shouldUpdateDirectory = true;
    if (signal.ItemId != OwnId()) return;
    if (_roomProfile) _roomProfile->RoomInfo->IsFavorited = signal.IsFavorited;
    if (_worldProfile) _worldProfile->Info->OwnedRoom->IsFavorited = signal.IsFavorited;
    // The star can be drawn only with a profile, as ShowButtons calls State(). Without one, the
    // profile being loaded will bring the buttons.
    if (_roomProfile || _worldProfile) ShowButtons();
  }));
}

void UIRoomInfoSlideup::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // However far the drawer is down, one can scroll to the end. High up it leaves no room for more than the buttons.
  auto fit = [this](float translation) {
    _scrollView->Style().SetMarginBottom(translation);
    // Below 100 the drawer counts as raised: at 60 the class is set, at 100 it is not.
    EnableInClassList("place--raised", translation < 100);
  };
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView.Get(), .OnMoved = fit, .OwnDrawer = _drawer.Get()}));
  // Tries again on each display and at each new session, so a load that failed without a
  // connection recovers without a press on retry.
  LoadIfMissing();
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) { LoadIfMissing(); });
}

void UIRoomInfoSlideup::OnDispose() {
  UINavigationView::OnDispose();
  // Loading and listening end before the sheet goes, so that no late answer or signal draws into
  // it.
  _loading.Cancel();
  _listening.clear();
  // One refresh for all changes, sent at the end and not after each of them.
  if (_shouldUpdateDirectory) Signal::Dispatch(Signals::RefreshDirectory());
}

// --- What it shows

const std::string& UIRoomInfoSlideup::OwnId() const { return _world ? _world->OwnedRoom->Id : _room->Id; }

void UIRoomInfoSlideup::Setup(Ref<const ILocationInfo> place) {
  const auto* renewed = dynamic_cast<const WorldInfo*>(place.get());
  // A world that no longer contains the room has nothing to show here. The fields are left as they
  // were, since the sheet closes.
  if (renewed && !renewed->OwnedRoom) return TellGone();
  _place = std::move(place);
  // Of _room and _world one is set and the other is null, depending on the type of the place. The
  // rest of the class branches on this.
  _room = std::dynamic_pointer_cast<const RoomInfo>(_place);
  _world = std::const_pointer_cast<WorldInfo>(std::dynamic_pointer_cast<const WorldInfo>(_place));
  // Profiles of the previous place must not outlast it: State() would answer from them, and
  // LoadIfMissing would see no need to load.
  _roomProfile = nullptr;
  _worldProfile = nullptr;
  ShowPlace();
  Load();
}

void UIRoomInfoSlideup::LoadIfMissing() {
  // The check for a running load matters because Setup has usually started one by the time the
  // sheet is displayed.
  if (_place && !_roomProfile && !_worldProfile && !_loading.IsRunning()) Load();
}

void UIRoomInfoSlideup::Load() {
  _failed->SetDisplay(false);
  // The buttons depend on the profile and stay hidden until ShowButtons shows them again at the
  // end of loading.
  _bottomContainer->SetDisplay(false);
  _loading.Run([this](Newest::Turn turn) -> Task<> {
    // Set up before the first wait, so it also takes effect when a request throws: without a
    // profile the failure notice with its retry button appears.
    const auto end = turn.AtEnd([this] { _failed->SetDisplay(!_roomProfile && !_worldProfile); });
    if (_world) {
      auto profile = co_await WorldDirectoryManager::GetWorldProfileAsync(_world->Id, OwnId());
      // While this one waited, another load may have begun, perhaps for another place. An older
      // answer must then change nothing.
      if (!turn.IsNewest()) co_return;
      // Thrown before anything is stored, so the sheet has no profile and shows the failure
      // notice.
      if (!profile->Info->OwnedRoom) throw Error("The servers know the world, but not the room");
      _worldProfile = std::move(profile);
      _place = _world = _worldProfile->Info;
      ShowWorld();
    } else {
      // A room whose id isn't known yet is asked for by its address; the answer then brings the
      // id.
      auto profile =
          co_await RoomProfileManager::GetRoomProfileAsync(_room->Id.empty() ? _room->Address.Value : _room->Id);
      if (!turn.IsNewest()) co_return;
      _roomProfile = std::move(profile);
      _place = _room = _roomProfile->RoomInfo;
      ShowRoom();
    }
  });
}

// Draws what the place itself tells, without a profile, so it can run before loading has finished.
// For a world it needs OwnedRoom, which Setup and Load check for.
void UIRoomInfoSlideup::ShowPlace() {
  const std::string large = _room ? _room->ImageUrl : _world->IconUrl;
  const std::string picture = large.empty() ? _place->LocationThumbnailUrl() : large;
  _roomImage->EnableInClassList("default-room", picture.empty());
  if (picture.empty()) _roomImage->Unload();
  else _roomImage->Load(picture, {.resizeMode = ImageResizeMode::ScaleToFill});
  _roomName->SetEmojiPrelocalizedText(_place->Name);
  const int count = _place->ActiveUsersCount, most = _room ? _room->MaxCount : _world->OwnedRoom->MaxUsers;
  // With 7 of 25 people the number 7 is shown; from 25 on the word for full takes its place. The
  // maximum is passed in both cases.
  _avatarCount->SetText(Strings::amount_of_people_in_room, count < most ? fmt::to_string(count) : Strings::full, most);
  // Spectators are counted only for a room without a world; in a world the element stays hidden.
  const int spectators = _room ? _room->SpectatorCount : 0;
  _spectators->SetDisplay(spectators > 0);
  _spectatorCount->SetPrelocalizedText(fmt::to_string(spectators));
  _friends->BindActiveFriends(_place->ActiveFriendsCount, _place->TopActiveFriends);
  if (_room) {
    _roomOwner->SetEmojiPrelocalizedText(Strings::by_user.Format(_room->OwnerName()));
  } else {
    const bool isManaged = _world->IsManagedRoom();
    // A managed room is named after its owner, any other room after the world that it is in.
    _roomOwner->SetEmojiPrelocalizedText(isManaged ? Strings::by_user.Format(_world->OwnedRoom->OwnerName())
                                                   : Strings::room_in_world.Format(_world->WorldName));
  }
  // These wait for the profile. ShowRoom and ShowWorld therefore fill them only after this has
  // run.
  for (auto* badge : {&_categoryBadgeLabel, &_dateBadgeLabel, &_expirationDateBadgeLabel, &_languageBadgeLabel}) {
    (*badge)->SetDisplay(false);
  }
}

// An empty text hides the badge, so callers can pass on a missing category or language without
// checking.
static void ShowBadge(UILabel& label, const std::string& text) {
  label.SetDisplay(!text.empty());
  label.SetPrelocalizedText(text);
}

void UIRoomInfoSlideup::ShowRoom() {
  _description->SetDisplay(!_roomProfile->RoomDescription.empty());
  _description->SetSocialEmojiText(_roomProfile->RoomDescription);
  // The owner is offered no translation of a description that is the owner's own.
  if (!State().IsOwner) _description->EnableTranslation(_roomProfile->DescriptionLanguage);
  ShowBadge(*_categoryBadgeLabel, DisplayName(_roomProfile->Category));
  ShowBadge(*_dateBadgeLabel,
            Strings::created_on_date.Format(LocalizedValue::DayAndMonthAndYear(_roomProfile->CreatedAt)));
  ShowBadge(*_languageBadgeLabel, ToUpper(_room->Language));
  _moderatorsLabel->SetText(Strings::moderators_and_designers);
  auto people = _roomProfile->Privileges;
  // Sorts a copy, so the profile keeps its order. Members with the same SortOrder stay in the
  // order in which the profile lists them.
  std::ranges::stable_sort(people, {}, &RoomPrivilege::SortOrder);
  // This can run again after a signal, and the rows would otherwise be there twice.
  _usersContainer->Clear();
  // In a room without a world, the members' options are offered only while the user is inside it.
  ShowPeople(people, State().IsInside);
  ShowButtons();
}

void UIRoomInfoSlideup::ShowWorld() {
  ShowPlace();
  const auto& owned = *_world->OwnedRoom;
  _description->SetDisplay(!owned.Description.empty());
  _description->SetEmojiPrelocalizedText(owned.Description);
  ShowBadge(*_dateBadgeLabel, Strings::created_on_date.Format(LocalizedValue::DayAndMonthAndYear(owned.CreatedAt)));
  ShowBadge(*_languageBadgeLabel, ToUpper(owned.Language));
  // The date matters only if the subscription ends there, so a room that renews itself shows no
  // such badge.
  _expirationDateBadgeLabel->SetDisplay(!owned.WillAutoRenew);
  // The text is made from the seconds that are left: with 90 it tells the time remaining, with 0
  // or less the day on which it expired. The end is captured by value, because the countdown goes
  // on after this method has returned.
  _expiration.Start(*_expirationDateBadgeLabel, {.End = owned.ExpiresAt, .Text = [end = owned.ExpiresAt](int seconds) {
    return seconds > 0 ? Strings::expires_in.Format(LocalizedValue::TimeLeft(seconds))
                       : Strings::expired_on.Format(LocalizedValue::DayAndMonth(end));
  }});
  const bool isManaged = _world->IsManagedRoom();
  _moderatorsLabel->SetText(isManaged ? Strings::moderators_and_designers : Strings::moderators);
  _usersContainer->Clear();
  if (!isManaged) {
    // Unless the room is managed, the world gets the first row, and a tap on it leads to the
    // world's page.
    _usersContainer->Add(UIRoomInfoMemberCell::InstantiateForWorld(*_world, [this] { OpenOwner(); }));
  }
  ShowPeople(owned.RoomPrivileges(), true);
  ShowButtons();
}

void UIRoomInfoSlideup::ShowPeople(const std::vector<RoomPrivilege>& people, bool canHaveOptions) {
  for (auto& member : people) {
    std::function<void()> options;
    // The owner gets no options, and an empty function makes the cell hide its button.
    if (canHaveOptions && !member.IsOwner) {
      options = [this, user = member.User] {  // whoever is in the same room can be sent out of it
        // Whether the user is inside is asked at the press and not when the row is built, since
        // that can change while the sheet is open.
        ScheduleCommand(ShowUserOptions{.User = user, .Room = State().IsInside ? VirtualWorld::Room::Current() : nullptr});
      };
    }
    _usersContainer->Add(UIRoomInfoMemberCell::Instantiate(member, std::move(options)));
  }
}

// Worked out anew at each call from the profile that is loaded, so it follows a changed favorite.
// One of the two profiles must be there.
RoomState UIRoomInfoSlideup::State() const {
  return _roomProfile ? RoomState::Of(*_roomProfile) : RoomState::Of(*_worldProfile);
}

void UIRoomInfoSlideup::ShowButtons() {
  const auto state = State();
  // The bar at the bottom appears only if it has something to hold: entering or editing.
  _bottomContainer->SetDisplay(state.ShowsEnterButton() || state.ShowsEditButton());
  _enterRoomButton->SetDisplay(state.ShowsEnterButton());
  _editButton->SetDisplay(state.ShowsEditButton());
  _reportButton->SetDisplay(state.ShowsReportButton());
  _starButton->SetDisplay(state.ShowsStarButton());
  _starButton->EnableInClassList("is-starred", state.IsFavorited);
}

// --- What can be done

void UIRoomInfoSlideup::Enter() {
  if (_worldProfile) DirectoryHelper::EnterWorld(*_worldProfile, _world->Address);
  else DirectoryHelper::OpenLocation(_roomProfile->RoomInfo);
  ClosePopupOrNavigateBack(*this);
}

void UIRoomInfoSlideup::OpenOwner() {
  // Leads to the world's page, for the owner's line, the world's row and the menu entry alike. For
  // a room without a world it does nothing.
  if (_worldProfile) ScheduleCommand(RouteToWorldProfile{.WorldId = _world->Id});
}

void UIRoomInfoSlideup::Edit() {
  const auto settings =
      _worldProfile ? UIRoomSettings::Instantiate(_worldProfile) : UIRoomSettings::Instantiate(*_roomProfile);
  // Scheduled before the sheet closes itself. In landscape the sheet stays open, and the signals
  // bound in Bind bring it up to date after an edit.
  ScheduleCommand(settings->OpenCommand());
  if (!Screen::IsLandscape()) ClosePopupOrNavigateBack(*this);
}

void UIRoomInfoSlideup::ToggleFavorite() {
  // The buttons exist before the profile does, and State() can't answer without one.
  if (!_roomProfile && !_worldProfile) return;
  // Taken once, before the request starts, so that the request asks for the opposite of what the
  // user saw.
  const bool isFavorited = State().IsFavorited;
  const auto type = _world ? ObjectFavoriteType::OwnedRoom : ObjectFavoriteType::Room;
  // It says itself what it did. The star follows once that is so.
  RunAsync([this, type, isFavorited](Ref<AsyncContext>) {
    // The star itself isn't touched here: ItemFavoritedStatusChanged reaches the listener from
    // Bind, which stores the value and redraws the buttons.
    return Module::Get<WorldDirectoryManager>().FavoriteObjectAsync(OwnId(), type, !isFavorited);
  }, {.modal = false, .disable = false});
}

void UIRoomInfoSlideup::ShowOptions() {
  if (!_roomProfile && !_worldProfile) return;
  using enum RoomOption;
  // The whole menu is built from this one snapshot, so its groups and the wording of the favorite
  // entry agree.
  const auto state = State();
  auto button = [&](RoomOption option) -> UIActionSheet::Button {
    auto make = [&](std::string icon, LocalizedString title, bool isDestructive = false) {
      const auto type = isDestructive ? UIActionSheet::ButtonType::Destructive : UIActionSheet::ButtonType::Regular;
      // The menu is a popup of its own, so its actions are tied to the sheet. They all go through
      // Do, like the buttons for sharing and reporting.
      return UIActionSheet::Button{std::move(icon), title, type, WhileThere(*this, [this, option] { Do(option); })};
    };
    switch (option) {
      case RoomOption::Edit: return make("icon-edit", Strings::edit_room_info);
      case Favorite:
        return state.IsFavorited ? make("icon-star-filled", Strings::unfavorite_room)
                                 : make("icon-star-unfilled", Strings::favorite_room);
      case RoomOption::Share: return make("icon-share", Strings::share_room);
      case MakeHome: return make("icon-tab-bar-home", Strings::make_home_room);
      case PickUpAllFurniture: return make("icon-inventory-furniture", Strings::pick_up_all_furniture);
      case PickUpMyFurniture: return make("icon-inventory-furniture", Strings::pick_up_furniture);
      case Report: return make("icon-report", Strings::report_room, true);
      case Delete: return make("icon-delete", Strings::delete_room, true);
      case CancelSubscription: return make("icon-remove", Strings::cancel_subscription, true);
      case RenewSubscription: return make("icon-redo", Strings::renew_subscription);
      case RoomOption::ShowWorld: return make("icon-info", Strings::view_world_info);
    }
    return {};
  };
  UIActionSheet::Configuration menu;
  // Each group of options becomes a category of its own, in the order that the state gives.
  for (auto& group : state.Options()) {
    auto& category = menu.Categories.emplace_back();
    for (auto option : group) category.Buttons.push_back(button(option));
  }
  ScheduleCommand(OpenPopover{.View = UIActionSheet::Instantiate(menu),
                              .Origin = _optionsButton.Get(),
                              .Config = PopupConfig::ActionSheet()});
}

// The one way into the actions, from buttons and menu alike. Those that need a question first run
// as tasks of their own; the others are done or passed on directly.
void UIRoomInfoSlideup::Do(RoomOption option) {
  if (!_roomProfile && !_worldProfile) return;
  auto& rooms = *RoomProfileManager::Instance();
  switch (option) {
    case RoomOption::Edit: return Edit();
    case RoomOption::Favorite: return ToggleFavorite();
    // The share button's bounds go along even if the wish came from the menu.
    case RoomOption::Share: return DirectoryHelper::ShareLocation(_place, _shareButton->WorldBound());
    case RoomOption::MakeHome:
      return Run([this, &rooms]() -> Task<> {
        if (_worldProfile) co_await rooms.MakeHomeRoomAsync(_world);
        else co_await rooms.MakeHomeRoomAsync(_roomProfile);
      }, Strings::home_room_updated);
    case RoomOption::PickUpAllFurniture:
    case RoomOption::PickUpMyFurniture:
      RunAsync([this, option](Ref<AsyncContext>) { return AskAndPickUp(option == RoomOption::PickUpAllFurniture); });
      return;
    case RoomOption::Report:
      // A report is about a RoomInfo, so a room in a world is turned into one.
      return Signal::Dispatch(Signals::OpenReport{
          ReportSubject::FromRoom(_room ? *_room : RoomInfo(*_world), DirectoryHelper::HasVoice())});
    case RoomOption::Delete: RunAsync([this](Ref<AsyncContext>) { return AskAndDelete(); }); return;
    case RoomOption::CancelSubscription: RunAsync([this](Ref<AsyncContext>) { return AskAndCancel(); }); return;
    case RoomOption::RenewSubscription: RunAsync([this](Ref<AsyncContext>) { return AskAndRenew(); }); return;
    case RoomOption::ShowWorld: return OpenOwner();
  }
}

void UIRoomInfoSlideup::Run(std::function<Task<>()> action, LocalizedString toast) {
  RunAsync([action = std::move(action), toast](Ref<AsyncContext>) -> Task<> {
    // If the action throws, the next line isn't reached and no success is announced.
    co_await action();
    ScheduleCommand(ShowConfirmationToast{.Message = toast});
  });
}

// --- What is asked first

static Task<bool> Ask(LocalizedString title, std::string details, UIGenericMenu::ButtonType type, LocalizedString yes) {
  using enum UIGenericMenu::IconType;
  // The icon follows from the kind of button, so a destructive question also looks like one.
  // Callers go on only if the answer is true.
  return UIGenericMenu::Confirm(
      {.Title = title,
       .Icon = type == UIGenericMenu::ButtonType::Destructive ? Destructive : Alert,
       .Content = UILabel::EmojiPrelocalized(std::move(details)),
       .Buttons = {{.Type = type, .Text = yes}, UIGenericMenu::Button::Cancel()}});
}

Task<> UIRoomInfoSlideup::AskAndPickUp(bool isAll) {
  const auto details = isAll ? Strings::this_will_pick_up_all_furniture : Strings::pick_up_all_furniture_in_your_room;
  if (!co_await Ask(Strings::are_you_sure, details, UIGenericMenu::ButtonType::Destructive, Strings::yes)) co_return;
  // No user means the furniture of everybody; otherwise it is that of the local user alone.
  const auto user = isAll ? std::nullopt : std::optional(User::Local()->Id);
  // In a world _place->Id names the world, so the room in it has to be given as well. A room
  // without a world is already named by its own id.
  const auto instance = _world ? std::optional(OwnId()) : std::nullopt;
  co_await Module::Get<RoomProfileManager>().PickUpFurnitureAsync(_place->Id, user, instance);
  ScheduleCommand(ShowConfirmationToast{
      .Message = isAll ? Strings::furniture_returned_to_owners : Strings::your_furniture_returned_to_inventory});
}

Task<> UIRoomInfoSlideup::AskAndDelete() {
  // Taken before the deletion, because the message afterwards still needs to know whether the
  // subscription would have renewed itself.
  const auto state = State();
  const bool isPaid = state.HasPrice && state.WillAutoRenew;
  const auto title = _world ? Strings::delete_room : Strings::are_you_sure;
  // Three texts: a room without a world is lost for good; in a world, a room that has a price and
  // renews itself also mentions the subscription; the rest get the plain question.
  const auto details = !_world  ? Strings::permanently_delete_the_room
                       : isPaid ? Strings::are_you_sure_delete_and_cancel_room
                                : Strings::are_you_sure_delete_room;
  if (!co_await Ask(title, details, UIGenericMenu::ButtonType::Destructive, Strings::delete_)) co_return;
  if (_world) co_await Module::Get<WorldDirectoryManager>().DeleteOwnedRoomAsync(OwnId());
  else co_await Module::Get<RoomProfileManager>().DeleteRoomAsync(OwnId());
  // Has to be set before closing, since OnDispose reads it to decide on the refresh. Nothing here
  // is reached if the request throws.
  _shouldUpdateDirectory = true;
  const bool wasCancelled = _world && state.WillAutoRenew;
  ScheduleCommand(ShowConfirmationToast{
      .Message = wasCancelled ? Strings::room_subscription_cancelled_room_deleted : Strings::room_deleted});
  ClosePopupOrNavigateBack(*this);
}

void UIRoomInfoSlideup::TellGone() {
  UIGenericMenu::SoftError(Strings::oops, Strings::content_is_no_longer_available, Strings::okay);
  // The directory may still list the room, so it is refreshed when the sheet is disposed of.
  _shouldUpdateDirectory = true;
  ClosePopupOrNavigateBack(*this);
}

// Not tied to the sheet, so it can be asked from elsewhere with just the world's record. OwnedRoom
// must be set, as the question names the day until which access lasts.
Task<bool> ConfirmCancelSubscription(const WorldInfo& room) {
  const auto until = LocalizedValue::DayAndMonthAndYear(room.OwnedRoom->ExpiresAt);
  return Ask(Strings::cancel_subscription, Strings::if_you_cancel_subscription_you_will_have_access_until.Format(until),
             UIGenericMenu::ButtonType::Destructive, Strings::cancel_subscription);
}

Task<> UIRoomInfoSlideup::AskAndCancel() {
  if (!co_await ConfirmCancelSubscription(*_world)) co_return;
  auto world = co_await Module::Get<WorldDirectoryManager>().CancelOwnedRoomAsync(OwnId());
  ScheduleCommand(ShowConfirmationToast{.Message = Strings::cancelled_room_subscription});
  // The answer no longer renews itself, so setting up again brings the badge with the expiry date
  // and the fitting options. If it came without the room, Setup would report it as gone.
  Setup(std::move(world));
}

// The price may have changed, and an answer that never came may have been a yes.
Task<> UIRoomInfoSlideup::AskAndRenew() {
  // Asked anew instead of using _worldProfile, so the price in the question is the current one.
  const auto now = co_await WorldDirectoryManager::GetWorldProfileAsync(_world->Id, OwnId());
  if (!now->Info->OwnedRoom) co_return TellGone();
  const auto question = Strings::are_you_sure_renew_subscription.Format(now->OwnedRoomPrice);
  // If the room already renews itself, the user isn't asked a second time and the request goes out
  // directly.
  if (!now->Info->OwnedRoom->WillAutoRenew &&
      !co_await Ask(Strings::renew_room_subscription_question, question, UIGenericMenu::ButtonType::Primary,
                    Strings::renew)) {
    co_return;
  }
  // Gets the profile just fetched, the one whose price was confirmed, and not the older one that
  // the sheet holds.
  auto renewed = co_await Module::Get<WorldDirectoryManager>().RenewOwnedRoomAsync(now);
  ScheduleCommand(ShowConfirmationToast{.Message = Strings::renewed_room_subscription});
  Setup(std::move(renewed));
}

}  // namespace Vaziza::UI
