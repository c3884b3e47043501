/*
 * Holds the pages that change a room or make a new one, and a popup that explains rooms in a
 * world. Instantiate prepares _roomProfile and binds the form to it, changes in the form switch
 * the save button, and Save awaits the SaveAsync of the page before closing it. Where _world is
 * set, the room belongs to that world and goes through other requests than a room of its own.
 */
#include "screens/places/room/UIRoomSettings.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RoomEvents.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/signals/RoomSignals.h"
#include "engine/text/TextBreaks.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/places/room.h"
#include "net/InBackground.h"
#include "rooms/IRoomDesignerManager.h"
#include "rooms/LoadingInfo.h"
#include "rooms/RoomProfileManager.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/places/Settings.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/room/UIRoomBasicSettings.h"
#include "social/CrewRecords.h"
#include "social/User.h"
#include "ui/pages/UnsavedChanges.h"
#include "ui/popups/UIHint.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomSettings, UINavigationView)
VIEW_CLASS(UICreateRoom, UINavigationView)
VIEW_CLASS(UICreateOwnedRoomInfo, UIView)

// --- What both have in common

AppCommand RoomSettingsPage::OpenCommand() {
  return OpenFullscreen{.View = std::static_pointer_cast<UIView>(Share()),
                        .NavControllerStyle = PopupNavControllerStyle::Default};
}

void RoomSettingsPage::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { CloseWithoutAsking(*this); });
  BindPress(*_saveButton, [this] { Save(); });
  // Off until UpdateButton says otherwise. Pages that may save unchanged values set
  // _canSaveUnchanged after this has run and must then call UpdateButton themselves.
  _saveButton->SetEnabled(false);
  _basicSettings->OnChange = [this] {
    // This is never set back, so an edit that is undone by hand still counts as a change.
    _isChanged = true;
    UpdateButton();
    AskAboutChanges(*this, true, _canSaveUnchanged ? nullptr : _saveButton.Get());  // to make a new one may cost gold
  };
  DirectoryHelper::ArrangeByWidth(*this);
  // The picture's place depends on the class place--wide, so it is looked at again whenever the
  // size changes.
  RegisterCallback<Engine::GeometryChangedEvent>([this] { PlacePicture(); }).Keep();
}

// Beside the form it stays where it is while one scrolls; above it goes along.
void RoomSettingsPage::PlacePicture() {
  const Ref<Engine::VisualElement> picture = Q({}, "room-picture");
  Engine::VisualElement& around = ClassListContains("place--wide") ? *this : static_cast<Engine::VisualElement&>(*_basicSettings);
  // Moves the picture only when it has the wrong parent. Inserting it each time would touch the
  // layout from within a handler for layout changes.
  if (picture->Parent() != &around) around.Insert(0, picture);
}

void RoomSettingsPage::UpdateButton() {
  // A valid new room can be saved untouched, a room that is there only after a change, and an
  // invalid form never.
  _saveButton->SetEnabled((_canSaveUnchanged || _isChanged) && _basicSettings->IsValid());
}

void RoomSettingsPage::Save() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The page closes only after this has returned. If saving throws, it stays open with what was
    // entered.
    co_await SaveAsync();
    CloseWithoutAsking(*this);
  });
}

// --- A room that is there

// The page works on a copy: what is given up must not show elsewhere.
Ref<UIRoomSettings> UIRoomSettings::Instantiate(const RoomProfile& room) {
  auto page = UIView::Instantiate<UIRoomSettings>();
  page->_roomProfile = std::make_shared<RoomProfile>(room);
  // Copying the profile copies just the pointer to its RoomInfo, so without this line edits to the
  // name or language would reach the room shown elsewhere.
  page->_roomProfile->RoomInfo = std::make_shared<RoomInfo>(*room.RoomInfo);
  page->_basicSettings->BindRoomProfile(page->_roomProfile, {.Spectators = true, .Privileges = true});
  return page;
}

Ref<UIRoomSettings> UIRoomSettings::Instantiate(const Ref<WorldProfile>& ownedRoom) {
  auto page = UIView::Instantiate<UIRoomSettings>();
  page->_world = ownedRoom->Copy();
  // The form edits a RoomProfile, so one is made from the copied world's info; SaveAsync later
  // carries its values over into the settings of the owned room.
  page->_roomProfile = std::make_shared<RoomProfile>(*page->_world->Info);
  page->_basicSettings->BindRoomProfile(page->_roomProfile, {.Privileges = true}, page->_world);
  return page;
}

Task<> UIRoomSettings::SaveAsync() {
  // The upload comes first because the request needs its file keys. If it fails, no settings are
  // sent.
  const auto picture = co_await _basicSettings->UploadPictureAsync();
  auto& rooms = *RoomProfileManager::Instance();
  if (!_world) {
    co_await rooms.SendRoomSettingsAsync(RoomSettings(*_roomProfile, picture.Thumbnail, picture.Image));
    co_return;
  }
  const auto& room = *_roomProfile->RoomInfo;
  // Starts from the room's present settings, so whatever is not assigned below goes back as it
  // was.
  auto settings = RoomProfileManager::OwnedRoomSettings::Of(*_world->Info->OwnedRoom);
  settings.Title = room.Name;
  settings.Language = room.Language;
  settings.Description = _roomProfile->RoomDescription;
  // An empty key means that none was chosen, and the present one is kept rather than cleared.
  if (!room.SubcategoryKey.empty()) settings.SubcategoryKey = room.SubcategoryKey;
  settings.MaxUsers = room.MaxCount;
  settings.Access = _roomProfile->OwnedRoomAccess;
  settings.Requires18Plus = room.Requires18Plus;
  settings.ThumbnailFileKey = picture.Thumbnail;
  settings.ImageFileKey = picture.Image;
  co_await rooms.SendOwnedRoomSettingsAsync(std::move(settings));
}

// --- A new one

Ref<UICreateRoom> UICreateRoom::Instantiate(Ref<const Crew> crew) {
  auto page = UIView::Instantiate<UICreateRoom>();
  // Takes the first layout as the default, so the list of layouts must not be empty here.
  page->_roomProfile = RoomProfile::New(Module::Get<RoomProfileManager>().Layouts().front());
  auto& room = *page->_roomProfile->RoomInfo;
  room.OwnerCrew = std::move(crew);
  // The crew has to be set before this, since the suggested name is built from the room's owner.
  room.Name = Strings::name_of_new_room.Format(room.OwnerName());
  room.Language = Settings::SelectedContentLanguages.empty() ? "en" : Settings::SelectedContentLanguages.front();
  page->_hint->SetDisplay(false);
  page->_price->SetDisplay(false);
  page->_basicSettings->BindRoomProfile(page->_roomProfile, {.Layout = true, .Spectators = true});
  page->_canSaveUnchanged = true;
  page->UpdateButton();
  return page;
}

Ref<UICreateRoom> UICreateRoom::InstantiateForOwnedRoom(const Ref<WorldProfile>& world) {
  constexpr size_t LongestName = 40;
  const auto& name = world->Info->WorldName;
  const auto characters = Engine::FindBreaks(name, Engine::TextUnit::Character);
  auto page = UIView::Instantiate<UICreateRoom>();
  page->_world = world;
  page->_roomProfile = RoomProfile::New("");
  auto& room = *page->_roomProfile->RoomInfo;
  // Cuts at a character break instead of a byte count, so no letter is split. With 41 breaks the
  // name ends at the fortieth, characters[39]; with 40 it is kept whole.
  room.Name = characters.size() > LongestName ? name.substr(0, characters[LongestName - 1]) : name;
  room.Requires18Plus = world->Info->Requires18Plus;
  room.Language = "en";
  // A limit of 0 means there is none to apply. A limit of 10 lowers a MaxCount of 25 to 10, but a
  // limit of 50 leaves it at 25.
  if (world->OwnedRoomPlayerLimit > 0) room.MaxCount = std::min(room.MaxCount, world->OwnedRoomPlayerLimit);
  const int price = world->OwnedRoomPrice;
  page->_price->SetDisplay(price > 0);
  page->_createRoomPrice->SetCurrency({.Amount = price});
  // For a room that costs nothing, the wallet, the price and the hint are all left out.
  if (price > 0) {
    const auto wallet = UIWallet::Instantiate(WalletConfig::Gold());
    wallet->AddToClassList("ink");
    wallet->AddToClassList("wallet");
    wallet->AddToClassList("room-picture__wallet");
    page->Q({}, "room-picture")->Add(wallet);
  }
  page->_hint->SetDisplay(price > 0);
  page->_hint->SetText(Strings::create_paid_owned_room_hint.Format(price, world->OwnedRoomLimit));
  // Opened without getStarted, so the button in that popup just closes it and the user is back on
  // this page.
  page->_hint->SetLink(Strings::learn_more, [] {
    ScheduleCommand(OpenPopup{.View = UICreateOwnedRoomInfo::Instantiate(), .Config = PopupConfig::ActionSheet()});
  });
  page->_basicSettings->BindRoomProfile(page->_roomProfile, {}, world);
  page->_canSaveUnchanged = true;
  page->UpdateButton();
  return page;
}

Task<> UICreateRoom::SaveAsync() {
  if (_world) co_return co_await CreateOwnedRoomAsync();
  const auto picture = co_await _basicSettings->UploadPictureAsync();
  const auto address = co_await Module::Get<IRoomDesignerManager>().CreateRoomAsync(*_roomProfile, picture.Thumbnail,
                                                                                    picture.Image);
  Analytics::Log(Analytics::CreatedRoom());
  // Dispatched after the room has been made, so that whoever reloads the user's rooms in response
  // can find it.
  Signal::Dispatch(Signals::UserRoomsUpdated());
  ScheduleCommand(RouteToRoom{.Address = std::make_shared<RoomAddress>(address),
                              .LoadingInfo = std::make_shared<LoadingInfo>(LoadingInfo::Of(*_roomProfile->RoomInfo)),
                              .AccessPolicy = _roomProfile->RoomInfo->AccessPolicy});
}

Task<> UICreateRoom::CreateOwnedRoomAsync() {
  const auto picture = co_await _basicSettings->UploadPictureAsync();
  const auto& room = *_roomProfile->RoomInfo;
  // The price sent comes from the same field as the price shown on the page. If no access was
  // chosen, the room is open to all.
  const auto created = co_await Module::Get<WorldDirectoryManager>().CreateOwnedRoomAsync(
      {.WorldId = _world->Info->Id,
       .Title = room.Name,
       .Language = room.Language,
       .Description = _roomProfile->RoomDescription,
       .MaxUsers = room.MaxCount,
       .Access = _roomProfile->OwnedRoomAccess.value_or(OwnedRoomAccess{.All = true}),
       .Price = _world->OwnedRoomPrice,
       .Requires18Plus = room.Requires18Plus,
       .ThumbnailFileKey = picture.Thumbnail,
       .ImageFileKey = picture.Image});
  // What it is for can only be said of a room that is there. Whatever becomes of that: the room is paid, and a page that
  // stayed open would offer another one.
  if (!room.SubcategoryKey.empty()) {
    auto settings = RoomProfileManager::OwnedRoomSettings::Of(*created->OwnedRoom);
    settings.SubcategoryKey = room.SubcategoryKey;
    // Not awaited, so entering the room does not wait for it. It captures copies and not the page,
    // which closes in the meantime.
    Async::Run([settings, owner = User::Local()] {
      return KeepAsking("UICreateRoom.CreateOwnedRoom", [&]() -> Task<> {
        // Checked within the repeated function, so that a later try sends nothing once another
        // user is signed in.
        if (User::Local() == owner) co_await Module::Get<RoomProfileManager>().SendOwnedRoomSettingsAsync(settings);
      });
    });
  }
  ScheduleCommand(RouteToRoom{.Address = std::make_shared<RoomAddress>(created->Address)});
}

Ref<UICreateOwnedRoomInfo> UICreateOwnedRoomInfo::Instantiate(std::function<void()> getStarted) {
  auto view = UIView::Instantiate<UICreateOwnedRoomInfo>();
  // Captures a plain pointer because the button belongs to the view; a Ref in its callback would
  // keep the view alive through itself.
  BindPress(*view->_getStartedButton, [self = view.get(), getStarted = std::move(getStarted)] {
    if (getStarted) getStarted();
    ClosePopupOrNavigateBack(*self);
  });
  return view;
}

void UICreateOwnedRoomInfo::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Set when the popup is shown, not when its button is pressed, so closing it another way also
  // counts as having seen it.
  Settings::RoomSubscriptionInfoShown.Set(true);
}

}  // namespace Vaziza::UI
