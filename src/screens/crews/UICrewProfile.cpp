/*
 * Shows one crew: its flag, description, members and rooms, and the buttons that suit the user's
 * rank. Load fetches profile, members and rooms one after another and writes each into the
 * CrewManager's data. The page doesn't show these results directly: CrewDataUpdatedSignal brings a
 * snapshot to Present, which redraws the parts that differ from the one before. Actions such as
 * joining or leaving go to the manager and then load again, and the loss of the crew closes the
 * page.
 */
#include "screens/crews/UICrewProfile.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/crews.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/crews/CrewCells.h"
#include "screens/crews/CrewRanks.h"
#include "screens/crews/CrewRooms.h"
#include "screens/crews/UICreateCrew.h"
#include "screens/crews/UICrewEvents.h"
#include "screens/crews/UICrewMemberList.h"
#include "screens/inbox/ConversationOpener.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "social/User.h"
#include "social/crews/CrewManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/TextDirection.h"
#include "ui/texts/UIExpandableText.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICrewProfile, UINavigationView)

using fbs::crew::CrewPermission;

namespace {

class MembersProvider final : public UICollectionProvider {
 public:
  explicit MembersProvider(Ref<const CrewMembers> members) : _members(std::move(members)) {}
  void Bind() override { AddCells(int(_members->size())); }
  Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UICrewMemberThumbnailCell>(); }
  void BindCell(UIView& cell, int index) override {
    static_cast<UICrewMemberThumbnailCell&>(cell).BindUser((*_members)[size_t(index)]);
  }

 private:
  const Ref<const CrewMembers> _members;
};

class RoomsProvider final : public UICollectionProvider {
 public:
  // canCreate becomes 1 or 0 and shifts the rooms. With 4 rooms and the right to create there are
  // 5 cells: cell 0 offers a new room and cell 1 shows room 0.
  RoomsProvider(Ref<const CrewData> data, bool canCreate) : _data(std::move(data)), _first(canCreate) {}
  void Bind() override { AddCells(int(_data->Rooms->size()) + _first); }
  Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UICrewRoomCell>(); }
  void BindCell(UIView& cell, int index) override {
    auto& room = static_cast<UICrewRoomCell&>(cell);
    if (index < _first) room.ShowNew(_data->Crew);
    else room.Show((*_data->Rooms)[size_t(index - _first)]);
  }

 private:
  const Ref<const CrewData> _data;
  const int _first;  // room, after the place for a new one
};

}  // namespace

Ref<UICrewProfile> UICrewProfile::Instantiate(Ref<const Crew> crew) {
  auto page = UIView::Instantiate<UICrewProfile>();
  LogInstantiation(*page, {crew->Id});
  // Sets _crew, which the lines below and the listeners rely on.
  page->PresentCrew(std::move(crew));
  // What the manager already knows is shown at once, and null as the former state has every known
  // part drawn. The load that follows brings it up to date.
  if (const auto known = Module::Get<CrewManager>().DataOf(page->_crew->Id)) page->Present(*known, nullptr);
  page->Load();
  return page;
}

bool UICrewProfile::DuplicatesView(const UINavigationView& other) const {
  const auto* page = dynamic_cast<const UICrewProfile*>(&other);
  // Two profiles count as the same page if they show the same crew, even from different Crew
  // objects.
  return page && page->_crew->Id == _crew->Id;
}

void UICrewProfile::Bind() {
  DirectoryHelper::ArrangeByWidth(*this);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  // This button only tells that a request is open, so it can't be pressed.
  _requestedButton->SetEnabled(false);
  _crewEventsButton->SetTooltip(FixDirection(Strings::event_performance, nullptr));
  // Which of these apply is known only with the profile or the rooms, so they stay hidden until
  // PresentProfile and PresentRooms decide.
  for (auto* element : std::initializer_list<VisualElement*>{
           &*_joinCrewButton, &*_requestToJoinCrewButton, &*_requestedButton, &*_crewChatButton, &*_crewSettingsButton,
           &*_pendingApprovalContainer, &*_rooms, &*_moreButton, &*_crewEventsButton}) {
    element->SetDisplay(false);
  }
  _failed = UIFailedCell::Instantiate([this] { Load(true); });
  _failed->SetDisplay(false);
  _crewDescriptionLabel->Parent()->Add(_failed);

  BindPress(*_back, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_joinCrewButton, [this] { Join(); });
  BindPress(*_requestToJoinCrewButton, [this] { Join(); });
  BindPress(*_crewChatButton, [this] {
    // Takes the id and a weak reference, so that opening the chat doesn't keep this page alive.
    RunAsync([id = _crew->Id, there = Weak<UIView>(std::static_pointer_cast<UIView>(Share()))](Ref<AsyncContext>) {
      return ConversationOpener::OpenCrewConversation(id, there);
    });
  });
  BindPress(*_memberCountLabel, [this] { ShowMemberList(false); });
  BindPress(*_pendingApprovalContainer, [this] { ShowMemberList(true); });
  BindPress(*_seeAllRooms, [this] { ScheduleCommand(OpenFullscreen{.View = MakeCrewRoomsPage(_crew->Id)}); });
  // _data and its profile are there by then, because PresentProfile is what makes this button
  // visible.
  BindPress(*_crewSettingsButton, [this] { NavigationController()->Push(UICreateCrew::Instantiate(_data->Profile)); });
  BindPress(*_crewEventsButton, [this] { NavigationController()->Push(UICrewEventPerformance::Instantiate(_crew)); });
  BindPress(*_moreButton, [this] { ShowMore(); });
  _pullToRefresh->OnRefresh = [this] { Load(true); };

  _listening.push_back(Signal::AddListener<Signals::CrewDataUpdatedSignal>([this](auto& signal) {
    // OldData goes along so that Present can tell which parts have changed.
    if (signal.NewData->Crew && signal.NewData->Crew->Id == _crew->Id) Present(*signal.NewData, signal.OldData.get());
  }));
  // The servers have said that the user has another rank.
  _listening.push_back(Signal::AddListener<Signals::UserUpdated>([this](auto& signal) {
    if (signal.User->IsLocal() && Has(signal.Properties, UserProperty::CrewRank)) Load();
  }));
  // The handler doesn't look at what the signal says about rooms, so each one leads to a new load.
  _listening.push_back(Signal::AddListener<Signals::UserRoomsUpdated>([this](auto&) { Load(); }));
  _listening.push_back(Signal::AddListener<Signals::CrewLost>([this](auto& lost) {
    // Who leaves by their own wish stays on the page, which AskAndLeave loads again; AskAndDisband
    // closes it by itself.
    if (!lost.IsOwnWish && lost.Crew->Id == _crew->Id) Close();
  }));
}

void UICrewProfile::OnDispose() {
  UINavigationView::OnDispose();
  _listening.clear();
  // A load that is still running must not go on to a disposed page.
  _loading.Cancel();
}

// With all pages that were opened from here
void UICrewProfile::Close() {
  auto* stack = NavigationController();
  // As the lowest page, or outside a stack, it can't be taken out from under others, so the whole
  // popup closes or one goes back. Otherwise this page and those above it are taken off and
  // disposed of.
  if (!stack || stack->IsBottom(*this)) {
    ClosePopupOrNavigateBack(*this);
  } else {
    for (auto& page : stack->Take(*this)) page->Dispose();
  }
}

// --- What is known of it

static Task<Ref<const std::vector<Ref<ILocationInfo>>>> LoadRooms(std::string crewId) {
  auto rooms = std::make_shared<std::vector<Ref<ILocationInfo>>>();
  const auto worlds = co_await RoomDirectoryManager::GetCrewRoomsAsync(crewId, 0);
  rooms->assign(worlds.Worlds.begin(), worlds.Worlds.end());
  // Older rooms follow only when the worlds are complete, or when there are none. With 20 worlds
  // and more to come, just those 20 are returned; with 3 and no more, the first page of older
  // rooms is added behind them.
  if (!worlds.Worlds.empty() && worlds.HasMore) co_return rooms;
  const auto older = co_await RoomDirectoryManager::GetRoomListAsync(std::nullopt, crewId, 0);
  rooms->insert(rooms->end(), older.Rooms.begin(), older.Rooms.end());
  co_return rooms;
}

// Each part is there as soon as it has come.
void UICrewProfile::Load(bool isAwaited) {
  // While the crew is being disbanded, signals may still ask for a load, which would fetch what is
  // about to be deleted.
  if (!_crew || _isDisbanding) return;
  if (isAwaited && _data) _pullToRefresh->SetRefreshing(true);
  // The flag passed at the end is false only for a load that nobody asked for while there is
  // already something to see.
  _loading.Run(UIFailedCell::Explaining(*_failed, [this, id = _crew->Id](Newest::Turn turn) -> Task<> {
    auto* manager = CrewManager::Instance();
    _failed->SetDisplay(false);
    // Runs when the task ends, also after a failure. If profile and members have come but the
    // rooms haven't, those two stay visible and the failed cell appears as well.
    const auto end = turn.AtEnd([this] {
      _pullToRefresh->SetRefreshing(false);
      _failed->SetDisplay(!_data || !_data->Profile || !_data->Members || !_data->Rooms);
    });
    const auto profile = co_await manager->GetCrewProfile(id);
    // Each part is stored before the next is awaited, so a later failure doesn't lose it. The
    // profile brings a Crew of its own, which replaces the one known so far.
    manager->UpdateCrewData(id, [&](CrewData& data) {
      data.Crew = profile->Crew;
      data.Profile = profile;
    });
    const auto members = std::make_shared<const CrewMembers>(co_await manager->GetCrewMembers(id));
    manager->UpdateCrewData(id, [&](CrewData& data) { data.Members = members; });
    const auto rooms = co_await LoadRooms(id);
    manager->UpdateCrewData(id, [&](CrewData& data) { data.Rooms = rooms; });
  }, isAwaited || !_data));
}

void UICrewProfile::Present(const CrewData& now, const CrewData* before) {
  // Without a snapshot of its own or a former state there is nothing to compare with, so each part
  // that is present gets drawn.
  const bool isFirst = !_data || !before;
  // The methods below read _data, so it is replaced before they are called.
  _data = std::make_shared<const CrewData>(now);
  const bool isOtherProfile = isFirst || now.Profile != before->Profile;
  // Comes before the profile, whose buttons depend on whether _crew is public or full.
  if (now.Crew) PresentCrew(now.Crew);
  if (now.Profile && isOtherProfile) PresentProfile();
  if (now.Members && (isFirst || now.Members != before->Members)) PresentMembers();
  // A new profile also redraws the rooms, since it may grant or take away the right to create one.
  if (now.Rooms && (isOtherProfile || now.Rooms != before->Rooms)) PresentRooms();
}

void UICrewProfile::PresentCrew(Ref<const Crew> crew) {
  if (_crew == crew) return;
  _crew = std::move(crew);
  LoadCrewFlag(*_crewImage, _crew);
  constexpr float GroundStrength = 0.35f;
  // A crew without a flag leaves the band's colour as it is.
  if (_crew->Flag) _band->Style().SetBackgroundColor(_crew->Flag->BaseColor.WithAlpha(GroundStrength));
  _crewNameLabel->SetEmojiPrelocalizedText(_crew->Name);
  _memberCountLabel->SetText(Strings::members_x_of_y, _crew->MembersCount, _crew->MaxMembers);
}

void UICrewProfile::PresentProfile() {
  const auto& profile = *_data->Profile;
  _crewDateLabel->SetText(Strings::created_on_date, LocalizedValue::DayAndMonthAndYear(profile.CreationDate));
  _crewDescriptionLabel->SetDisplay(!profile.Description.empty());
  _crewDescriptionLabel->SetSocialEmojiText(profile.Description);
  _crewDescriptionLabel->EnableTranslation(profile.DescriptionLanguage);
  const auto rank = profile.Rank;
  // An invitation opens a private crew too, while without any rank one can join only a public one.
  // So NONE in a private crew shows the request button instead, and a full crew shows neither.
  const bool mayJoin = rank == CrewRank::Invited || (rank == CrewRank::NONE && _crew->IsPublic);
  _joinCrewButton->SetDisplay(mayJoin && !IsFull(*_crew));
  _requestToJoinCrewButton->SetDisplay(rank == CrewRank::NONE && !_crew->IsPublic && !IsFull(*_crew));
  _requestedButton->SetDisplay(rank == CrewRank::Requested);
  // Relies on the order of CrewRank: whoever is merely invited or has asked must rank below
  // Member.
  _crewChatButton->SetDisplay(rank >= CrewRank::Member);
  _moreButton->SetDisplay(rank >= CrewRank::Member);
  _crewSettingsButton->SetDisplay(Has(profile, CrewPermission::EditInfo));
  _crewEventsButton->SetDisplay(true);
  // Requests are announced only from Admin upwards, and only if there are some.
  const bool isAsked = profile.PendingJoinRequestsCount > 0 && rank >= CrewRank::Admin;
  _pendingApprovalContainer->SetDisplay(isAsked);
  _pendingApprovalLabel->SetText(Strings::num_pending_approval, profile.PendingJoinRequestsCount);
}

void UICrewProfile::PresentMembers() {
  // The count in _crew may lag behind the list: with a count of 4 and 5 loaded members, 5 is
  // shown. This replaces the text that PresentCrew has set.
  _memberCountLabel->SetText(Strings::members_x_of_y, std::max(_crew->MembersCount, int(_data->Members->size())),
                             _crew->MaxMembers);
  _memberCollectionCells->SetProvider(std::make_shared<MembersProvider>(_data->Members));
}

void UICrewProfile::PresentRooms() {
  // Rooms may be known before the profile; until it comes, no place for a new room is offered.
  const bool canCreate = _data->Profile && Has(*_data->Profile, CrewPermission::CreateRoom);
  // An empty section stays visible for those who can create a room, as it holds the cell for that.
  _rooms->SetDisplay(canCreate || !_data->Rooms->empty());
  _seeAllRooms->SetDisplay(!_data->Rooms->empty());
  _roomCollectionCells->SetProvider(std::make_shared<RoomsProvider>(_data, canCreate));
}

// --- What one can do

void UICrewProfile::ShowMemberList(bool pending) {
  // The member list reads Profile and Members without a check, so a tap before they have come does
  // nothing.
  if (!_data || !_data->Profile || !_data->Members || !NavigationController()) return;
  using Page = UICrewMemberList::Page;
  NavigationController()->Push(UICrewMemberList::Instantiate(_data, pending ? Page::Pending : Page::Members));
}

void UICrewProfile::Join() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // Both buttons, to join and to request, end up here with the same call; the load afterwards
    // shows which rank came of it.
    co_await Module::Get<CrewManager>().JoinCrewAsync(_crew);
    Load();
    co_await Async::Delay(300);  // until then the button is still there, and who taps twice doesn't mean it
  });
}

void UICrewProfile::ShowMore() {
  using enum UIActionSheet::ButtonType;
  std::vector<UIActionSheet::Button> buttons{
      {.Icon = "icon-leave", .Title = Strings::leave_crew, .Type = Destructive, .Action = WhileThere(*this, [this] {
         RunAsync([this](Ref<AsyncContext>) { return AskAndLeave(); });
       })}};
  // The profile is there, as the button that leads here is shown by PresentProfile.
  if (Has(*_data->Profile, CrewPermission::Disband)) {
    buttons.push_back(
        {.Icon = "icon-delete", .Title = Strings::disband_crew, .Type = Destructive, .Action = WhileThere(*this, [this] {
           RunAsync([this](Ref<AsyncContext>) { return AskAndDisband(); });
         })});
  }
  ScheduleCommand(OpenPopover{
      .View = UIActionSheet::Instantiate(buttons), .Origin = _moreButton.Get(), .Config = PopupConfig::ActionSheet()});
}

static Task<bool> AskWhether(std::string title, LocalizedString explanation, std::string yes) {
  // Builds a question with a destructive answer and a way out. It isn't a coroutine itself but
  // passes on the task of Confirm, so the texts are moved into the question before anything waits.
  UIGenericMenu::Configuration question{.Title = std::move(title), .Icon = UIGenericMenu::IconType::Destructive};
  question.Content = Engine::Make<UILabel>(explanation);
  question.Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = std::move(yes)},
                      UIGenericMenu::Button::Cancel()};
  return UIGenericMenu::Confirm(std::move(question));
}

Task<> UICrewProfile::AskAndLeave() {
  if (!co_await AskWhether(Strings::leave_crew, Strings::sure_to_leave_your_crew, Strings::leave)) co_return;
  // False means that the user is still in the crew, so a hint follows that can lead to the member
  // list. After true, the load brings the buttons for somebody without a rank.
  if (co_await Module::Get<CrewManager>().LeaveCrew()) {
    Load();
    co_return;
  }
  UIGenericMenu::Configuration hint{.Title = Strings::you_cant_leave_yet, .Icon = UIGenericMenu::IconType::Alert};
  hint.Content = Engine::Make<UILabel>(Strings::only_founder_left);
  hint.Buttons = {{.Type = UIGenericMenu::ButtonType::Primary25, .Text = Strings::go_to_member_list},
                  UIGenericMenu::Button::Cancel()};
  if (co_await UIGenericMenu::Confirm(std::move(hint))) ShowMemberList(false);
}

Task<> UICrewProfile::AskAndDisband() {
  if (!co_await AskWhether(Strings::disband_crew_question, Strings::crew_will_be_permanently_deleted, Strings::disband)) {
    co_return;
  }
  // First the running load is stopped, then the flag keeps signals from starting another during
  // the call.
  _loading.Cancel();
  _isDisbanding = true;
  // Resets the flag on leaving the scope, also if DisbandCrew throws, so the page can load again
  // after a failure.
  const Connection end([this] { _isDisbanding = false; });
  co_await Module::Get<CrewManager>().DisbandCrew();
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
