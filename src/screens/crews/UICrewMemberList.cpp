/*
 * Shows the members of a crew and, to those who may invite, a second tab with join requests and
 * sent invites. The pages read from shared snapshots of CrewData and take a new one when
 * CrewDataUpdatedSignal brings it for their crew. A change of rank, a removal or an answer is
 * first awaited on the CrewManager and then written to its local data through UpdateCrewData.
 * There the changed parts are replaced by new objects and not edited in place, because listeners
 * compare pointers to see what is new.
 */
#include "screens/crews/UICrewMemberList.h"

#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/crews.h"
#include "screens/crews/CrewCells.h"
#include "screens/crews/CrewRanks.h"
#include "screens/crews/UIInviteToCrew.h"
#include "social/User.h"
#include "social/crews/CrewManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/pages/UIBadgedTab.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICrewMemberList, UINavigationView)
VIEW_CLASS(UICrewMembers, UIView)
VIEW_CLASS(UICrewPending, UIView)

// --- Both pages

Ref<UICrewMemberList> UICrewMemberList::Instantiate(Ref<const CrewData> data, Page initialPage) {
  auto page = UIView::Instantiate<UICrewMemberList>();
  // Has to come before the pages are added: ViewForPage reads _data. It also moves data away, so
  // the rank below is read from page->_data.
  page->Present(std::move(data));
  const bool mayInvite = CanInvite(page->_data->Profile->Rank);
  page->_tabPageView->SetProvider(page.get());
  page->_tabPageView->PerformUpdates([&] { page->_tabPageView->AddPages(mayInvite ? 2 : 1); });
  // Without the right to invite there is only page 0, so a wish for Pending (1) is turned into 0.
  page->_tabPageView->SetPage(mayInvite ? int(initialPage) : 0, false);
  return page;
}

void UICrewMemberList::Bind() {
  // Present sets the badge on this tab, so it must exist before the first snapshot is shown.
  _pendingTab = UIBadgedTab::Instantiate(Strings::pending, 0);
  NavigationItem().SetTitle(Strings::members);
  NavigationItem().SetRight(_subtitle.Get());
  _listening = Signal::AddListener<Signals::CrewDataUpdatedSignal>([this](auto& signal) {
    // The signal comes for other crews too, and its data may lack the Crew, so both are checked
    // before the id is compared.
    if (signal.NewData->Crew && signal.NewData->Crew->Id == _data->Crew->Id) Present(signal.NewData);
  });
}

void UICrewMemberList::OnDispose() {
  UINavigationView::OnDispose();
  // The listener holds a raw pointer to this page, so it must not stay connected after disposal.
  _listening.Close();
}

// Who may not invite any more, or may from now on, sees other pages.
void UICrewMemberList::Present(Ref<const CrewData> data) {
  // Asked before _data is replaced: on the first call there are no pages yet, and Instantiate adds
  // them afterwards. Crew, Members and Profile are read below without a check, so data must have
  // all three.
  const bool hasPages = _data != nullptr;
  _data = std::move(data);
  _subtitle->SetText(Strings::num_out_of, _data->Members->size(), _data->Crew->MaxMembers);
  // The badge is unsigned: without the lower bound, a count of -1 would become 4294967295.
  _pendingTab->SetBadgeCount(uint32_t(std::max(0, _data->Profile->PendingJoinRequestsCount)));
  const int count = CanInvite(_data->Profile->Rank) ? 2 : 1;
  // With the same number of pages, the subtitle and badge are all that changes here. The members
  // page has its own listener, so its list needs no help from this one.
  if (!hasPages || _tabPageView->PageView().PageCount() == count) return;
  if (count == 2) _pendingTab = UIBadgedTab::Instantiate(Strings::pending, uint32_t(_data->Profile->PendingJoinRequestsCount));
  // The pages are taken out and added in one update, and ViewForPage then builds them from the new
  // _data.
  _tabPageView->PerformUpdates([&] {
    _tabPageView->RemoveAllPages();
    _tabPageView->AddPages(count);
  });
}

Ref<UIView> UICrewMemberList::ViewForPage(int index) {
  // The values of Page double as page indices, so Members has to stay 0 and Pending 1.
  if (Page(index) == Page::Pending) return UICrewPending::Instantiate(_data->Crew);
  return UICrewMembers::Instantiate(_data);
}

Ref<Engine::VisualElement> UICrewMemberList::TabForPage(int index) {
  // The kept tab is returned, not a fresh one, so that Present can change its badge later.
  if (Page(index) == Page::Pending) return _pendingTab;
  return UIBadgedTab::Instantiate(Strings::members, 0);
}

// --- Members

namespace {

// Lines for one fixed snapshot. It doesn't follow changes: UICrewMembers sets a new provider for
// each snapshot that it presents.
class MemberLinesProvider final : public UICollectionProvider {
 public:
  using OnMore = std::function<void(const CrewMember& member, const Ref<Engine::VisualElement>& origin)>;
  MemberLinesProvider(Ref<const CrewData> data, OnMore onMore) : _data(std::move(data)), _onMore(std::move(onMore)) {}
  void Bind() override { AddCells(int(_data->Members->size())); }
  Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UICrewMemberListCell>(); }
  void BindCell(UIView& cell, int index) override {
    auto& line = static_cast<UICrewMemberListCell&>(cell);
    const auto& member = (*_data->Members)[size_t(index)];
    line.BindUser(member, !_data->Profile->Permissions.empty());
    // The cell stores this closure, so a strong reference to the cell in it would be a cycle. If
    // the cell has gone, there is no origin for the menu and nothing happens.
    line.OnMorePress = [this, member, origin = Weak<Engine::VisualElement>(cell.Share())] {
      if (const auto there = origin.lock()) _onMore(member, there);
    };
  }

 private:
  const Ref<const CrewData> _data;
  const OnMore _onMore;
};

}  // namespace

Ref<UICrewMembers> UICrewMembers::Instantiate(Ref<const CrewData> data) {
  auto page = UIView::Instantiate<UICrewMembers>();
  page->Present(std::move(data));
  return page;
}

void UICrewMembers::Bind() {
  _listening = Signal::AddListener<Signals::CrewDataUpdatedSignal>([this](auto& signal) {
    const auto& now = *signal.NewData;
    if (!now.Crew || now.Crew->Id != _data->Crew->Id) return;
    // Parts are replaced as whole objects, so an equal pointer means an unchanged part. An update
    // of the rooms alone, for instance, doesn't rebuild the list.
    if (now.Members != _data->Members || now.Profile != _data->Profile) Present(signal.NewData);
  });
}

void UICrewMembers::Present(Ref<const CrewData> data) {
  _data = std::move(data);
  _memberCells->SetProvider(std::make_shared<MemberLinesProvider>(
      _data, [this](auto& member, auto& origin) { ShowActions(member, origin); }));
}

void UICrewMembers::ShowActions(const CrewMember& member, const Ref<VisualElement>& origin) {
  // What is offered depends on both sides: the profile with one's own rights, and the rank of the
  // member who was tapped.
  const auto actions = CrewMemberActions::Of(*_data->Profile, member.Rank);
  UIActionSheet::Configuration menu{.CustomView = UIActionSheetPerson::Instantiate(member.User)};
  std::vector<UIActionSheet::Button> buttons;
  // Adds a line for a change of rank, or nothing if there is no rank to go to. The action copies
  // the member, as the reference needn't last until somebody taps.
  const auto add = [&](std::string icon, LocalizedString title, std::optional<CrewRank> rank) {
    if (!rank) return;
    buttons.push_back({.Icon = std::move(icon),
                       .Title = title.Format(NameOf(*rank)),
                       .Action = WhileThere(*this, [this, member, rank = *rank] { ChangeRank(member, rank); })});
  };
  add("icon-promote", Strings::promote_to_rank, actions.Promotion);
  add("icon-demote", Strings::demote_to_rank, actions.Demotion);
  using enum UIActionSheet::ButtonType;
  if (actions.CanKickOut) {
    buttons.push_back({.Icon = "icon-remove",
                       .Title = Strings::remove_from_crew,
                       .Type = Destructive,
                       .Action = WhileThere(*this, [this, member] {
                         RunAsync([this, member](Ref<AsyncContext>) { return AskAndKickOut(member); });
                       })});
  }
  // Without any of these actions the category is left out, so the menu doesn't begin with an empty
  // one.
  if (!buttons.empty()) menu.Categories.push_back({std::move(buttons)});
  // This action uses only the user and not the page, so it needs no WhileThere.
  menu.Categories.push_back({{{.Icon = "icon-report", .Title = Strings::report, .Type = Destructive, .Action = [user = member.User] {
                                 ScheduleCommand(ReportUser{user});
                               }}}});
  ScheduleCommand(
      OpenPopover{.View = UIActionSheet::Instantiate(menu), .Origin = origin, .Config = PopupConfig::ActionSheet()});
}

// Whoever leads stands first, also after a change.
static void Put(CrewData& data, const Ref<User>& user, CrewRank rank) {
  // Works on a copy, as the list is const and shared with older snapshots. No list counts as an
  // empty one.
  auto members = data.Members ? *data.Members : CrewMembers();
  const auto before = std::ssize(members);
  const auto known = std::ranges::find(members, user->Id, [](auto& member) { return member.User->Id; });
  // NONE takes a known member out, and another rank replaces the old one. Somebody new is added
  // with their rank, while somebody unknown with NONE changes nothing.
  if (known != members.end() && rank == CrewRank::NONE) members.erase(known);
  else if (known != members.end()) known->Rank = rank;
  else if (rank != CrewRank::NONE) members.push_back({user, rank});
  // The sort is stable, so equals keep their order. Ranks 5, 3, 3 with the last raised to 5 become
  // 5, 5, 3, and the one raised stands behind the one who had 5 before.
  std::ranges::stable_sort(members, std::greater(), &CrewMember::Rank);
  data.Members = std::make_shared<const CrewMembers>(std::move(members));
  // A mere change of rank leaves the number of members alone, so the Crew object stays the same
  // for those who compare pointers.
  if (!data.Crew || std::ssize(*data.Members) == before) return;
  auto crew = std::make_shared<Vaziza::Crew>(*data.Crew);
  // Adds the difference instead of the list's size, so a count that didn't match the list isn't
  // overwritten: 30 becomes 31 after one has joined and 29 after one has left.
  crew->MembersCount += int(std::ssize(*data.Members) - before);
  data.Crew = std::move(crew);
}

// Sets a rank on the server side first and then in the local data; NONE removes the member. If the
// first call throws, the local data stay as they were. Id and user come by value, because the
// coroutine needs them after it has been suspended.
static Task<> SetRank(CrewManager& manager, std::string crewId, Ref<User> user, CrewRank rank) {
  co_await manager.ChangeCrewMemberRank(user->Id, rank);
  manager.UpdateCrewData(crewId, [&](CrewData& data) { Put(data, user, rank); });
}

void UICrewMembers::ChangeRank(const CrewMember& member, CrewRank rank) {
  // Everything that SetRank needs is read here, before it starts, so it doesn't touch the page
  // while it waits.
  RunAsync([this, user = member.User, rank](Ref<AsyncContext>) {
    return SetRank(*CrewManager::Instance(), _data->Crew->Id, user, rank);
  });
}

// The member comes by value, as the question may stay open longer than the caller's object lives.
// A refusal ends the task with nothing changed.
Task<> UICrewMembers::AskAndKickOut(CrewMember member) {
  UIGenericMenu::Configuration question{.Title = Strings::kick_out_user.Format(member.User->Name), .User = member.User};
  question.Content = Engine::Make<UILabel>(Strings::sure_to_kick_out_member);
  question.Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::kick_out},
                      UIGenericMenu::Button::Cancel()};
  if (co_await UIGenericMenu::Confirm(std::move(question))) {
    co_await SetRank(*CrewManager::Instance(), _data->Crew->Id, member.User, CrewRank::NONE);
  }
}

// --- Those who wait

class PendingProvider final : public UICollectionAsyncProvider<Ref<User>> {
 public:
  using Fetch = std::function<Task<Result>(PageRequest page)>;
  using Act = std::function<void(const Ref<User>& user)>;
  // Serves both lists. Where accept is null, as for sent invites, cells get an empty function in
  // its place.
  PendingProvider(Fetch fetch, Act cancel, Act accept)
      : _fetch(std::move(fetch)), _cancel(std::move(cancel)), _accept(std::move(accept)) {}
  void SetAnswered(const User& user) {
    const int index = IndexOf(user.Id);
    // The line may have gone since the tap, for instance through a refresh.
    if (index < 0) return;
    _answered.insert(user.Id);
    // The user stays the same; the update is there to have the line bound again. BindCell then
    // finds the id in _answered and disables the cell, so the id has to be inserted first.
    UpdateItem(index, [](auto same) { return same; });
  }
  void RemoveAnswered() {
    // The set is emptied first and the loop runs over what it held, so removals can't disturb the
    // iteration.
    for (auto& id : std::exchange(_answered, {})) RemoveItem(id);
  }

 private:
  // Both fetch functions are coroutine lambdas whose captures live in _fetch, so this provider has
  // to outlive the task.
  Task<Result> FetchPageAsync(PageRequest page) override { return _fetch(std::move(page)); }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UICrewPendingCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    const auto& user = Items()[size_t(index)];
    std::function<void()> accept;
    if (_accept) accept = [act = _accept, user] { act(user); };
    static_cast<UICrewPendingCell&>(cell).BindUser(user, [act = _cancel, user] { act(user); }, std::move(accept));
    // Set in both directions, since a recycled cell may have been disabled for somebody else.
    cell.SetEnabled(!_answered.contains(user->Id));
  }

  const Fetch _fetch;
  const Act _cancel, _accept;
  std::set<std::string> _answered;  // by the user's id
};

Ref<UICrewPending> UICrewPending::Instantiate(Ref<const Crew> crew) {
  auto page = UIView::Instantiate<UICrewPending>();
  page->_crew = std::move(crew);
  // Requests are paged by index and come with HasMore, whereas invites go on after the id of the
  // last user. The actions hold the page as a raw pointer, because the page owns both providers.
  page->_requests = std::make_shared<PendingProvider>(
      [manager = CrewManager::Instance()](auto request) -> Task<PendingProvider::Result> {
        auto users = co_await manager->GetJoinRequests(request.Index);
        co_return PrefetchResult(std::move(users.Users), users.HasMore);
      },
      [self = page.get()](auto& user) { self->Answer(user, false); },
      [self = page.get()](auto& user) { self->Answer(user, true); });
  page->_invites = std::make_shared<PendingProvider>(
      [manager = CrewManager::Instance(), id = page->_crew->Id](auto request) -> Task<PendingProvider::Result> {
        co_return PrefetchResult(co_await manager->GetInvitedUsers(id, request.Last ? request.Last->Id : ""));
      },
      [self = page.get()](auto& user) { self->Cancel(user); }, nullptr);
  page->_requestCells->SetProvider(page->_requests);
  page->_sentInviteCells->SetProvider(page->_invites);
  return page;
}

void UICrewPending::Bind() {
  _pendingPullToRefresh->OnRefresh = [this] { Refresh(); };
  BindPress(*_createInvite, [this] {
    // This view is just a tab, so the navigation stack is found through the page around it.
    if (auto* page = GetFirstAncestor<UINavigationView>()) page->NavigationController()->Push(UIInviteToCrew::Instantiate(_crew));
  });
}

// Somebody may have been invited since, or has come.
void UICrewPending::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& signal) {
    if (signal.User->IsLocal() && Has(signal.Properties, UserProperty::CrewRank)) RefreshLists();
  });
  // The first display only sets the flag, as the lists have just got their providers. Each later
  // one refreshes both.
  if (std::exchange(_wasShown, true)) RefreshLists();
}

void UICrewPending::RefreshLists() {
  _requests->Refresh();
  _invites->Refresh();
}

void UICrewPending::Refresh() {
  _loading.Run([this, manager = CrewManager::Instance(), id = _crew->Id](Newest::Turn turn) -> Task<> {
    _pendingPullToRefresh->SetRefreshing(true);
    // Kept until the coroutine ends, so the spinner also stops if the profile can't be fetched.
    const auto end = turn.AtEnd([this] { _pendingPullToRefresh->SetRefreshing(false); });
    RefreshLists();
    // The lists don't bring the number of open requests with them; it is part of the profile.
    const auto profile = co_await manager->GetCrewProfile(id);
    manager->UpdateCrewData(id, [&](CrewData& data) { data.Profile = profile; });
  });
}

// The next line would take the place of this one, and whoever taps quickly meet somebody else: all lines stay where they
// are until no more answers come. A tap that is late finds nothing yet.
void UICrewPending::TakeOut(PendingProvider& list, const User& user) {
  // The answer was awaited, and the page may have been disposed of meanwhile.
  if (IsDisposed()) return;
  list.SetAnswered(user);
  // Each answer replaces the timer of the one before: after answers at 0 and 1 second, both lines
  // leave at 2.5 seconds. The timer is shared, so both lists are cleared.
  _leaving = Schedule([this] {
    _requests->RemoveAnswered();
    _invites->RemoveAnswered();
    // The lines have just moved up, so a task that merely waits keeps the page busy for a moment.
    // If another task is running, it is busy already.
    if (!IsRunningAsync()) RunAsync([](Ref<AsyncContext>) { return Async::Delay(300); });
  }, {.delay = 1.5});
}

void UICrewPending::Answer(const Ref<User>& user, bool accepts) {
  RunAsync([this, user, accepts](Ref<AsyncContext>) -> Task<> {
    // Yes makes the user a Member and no gives them NONE. If this throws, neither the count nor
    // the line changes.
    co_await Module::Get<CrewManager>().ChangeCrewMemberRank(user->Id, accepts ? CrewRank::Member : CrewRank::NONE);
    Module::Get<CrewManager>().UpdateCrewData(_crew->Id, [&](CrewData& data) {
      if (accepts) Put(data, user, CrewRank::Member);
      if (!data.Profile) return;
      auto profile = std::make_shared<CrewProfile>(*data.Profile);
      // One request fewer, whatever the answer: 3 becomes 2, while 0 stays 0. The profile is
      // copied first, as others may share the old one.
      profile->PendingJoinRequestsCount = std::max(0, profile->PendingJoinRequestsCount - 1);
      data.Profile = profile;
    });
    TakeOut(*_requests, *user);
  });
}

void UICrewPending::Cancel(const Ref<User>& user) {
  RunAsync([this, user](Ref<AsyncContext>) -> Task<> {
    // Sent invites aren't part of the count of join requests, so no crew data need changing here.
    co_await Module::Get<CrewManager>().CancelCrewInvite(user->Id, _crew->Id);
    TakeOut(*_invites, *user);
  });
}

}  // namespace Vaziza::UI
