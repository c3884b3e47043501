/*
 * Shows a user's rooms on one page and, on another, the rooms rented in worlds, with a way to
 * cancel their subscriptions. MyRoomsProvider feeds the first page from one of two directory
 * calls, settled when it is made, and offers the owner's menu and the button for a new room only
 * to the local user. Both pages listen for changes from Bind on, displayed or not. The first then
 * refreshes the provider it has, while the second builds a new one. Cancelling leads from an
 * action sheet through a question to the server.
 */
#include "screens/places/room/UIMyRooms.h"

#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/places/room.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/places/directory/DirectoryProviders.h"
#include "screens/places/room/UIRoomInfoSlideup.h"
#include "screens/places/room/UIRoomSettings.h"
#include "screens/profile/UserObjectMenu.h"
#include "social/User.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyRooms, UINavigationView)
VIEW_CLASS(UIRoomSubscriptions, UINavigationView)

static void CreateRoom() { ScheduleCommand(UICreateRoom::Instantiate()->OpenCommand()); }

class MyRoomsProvider final : public UICollectionSkeletonAsyncProvider<Ref<ILocationInfo>> {
 public:
  // Takes what it needs from the user right away and keeps no reference to them.
  MyRoomsProvider(const User& owner, bool inWorlds)
      : _ownerId(owner.Id), _areOwn(owner.IsLocal()), _inWorlds(inWorlds) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    // The two calls answer with lists of different types, so the rooms are copied into one vector
    // of the common base.
    auto result = [](auto& rooms, bool hasMore) {
      return PrefetchResult(std::vector<Ref<ILocationInfo>>(rooms.begin(), rooms.end()), hasMore);
    };
    if (_inWorlds) {
      const auto rooms = co_await RoomDirectoryManager::GetUserRoomsAsync(_ownerId, page.Index);
      co_return result(rooms.Worlds, rooms.HasMore);
    }
    const auto rooms = co_await RoomDirectoryManager::GetRoomListAsync(_ownerId, std::nullopt, page.Index);
    co_return result(rooms.Rooms, rooms.HasMore);
  }
  std::string IdOf(const Ref<ILocationInfo>& room) const override { return IdOfPlace(*room); }
  Ref<UIView> AsyncCellForIndex(int) override { return UILocationCell::Instantiate(); }
  void Bind(UIView& cell, int index) override {
    UILocationCell::Options options;
    if (_areOwn) {
      // The handler is handed to the very cell it refers to, so it holds that cell weakly.
      options.OnLongTap = [this, origin = Weak<Engine::VisualElement>(cell.Share())](auto& place) {
        const auto self = std::static_pointer_cast<MyRoomsProvider>(shared_from_this());
        // The callback holds the provider, since the menu may answer after the list is gone. It
        // keeps the id and not the index, because rooms may have moved by then.
        OpenOwnerPlaceMenu(place, origin.lock(), [self, id = IdOfPlace(*place)] { self->ShowPinned(id); });
      };
    }
    static_cast<UILocationCell&>(cell).BindLocation(Items()[index], std::move(options));
  }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIRoomSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 5; }
  Ref<UIView> EmptyCell() override {
    auto empty = UIEmptyState::Instantiate(Strings::nothing_here_yet);
    // Who looks at somebody else's empty list gets no button to create a room.
    if (!_areOwn) return empty;
    auto button = Engine::Make<UIButton>(Strings::create_a_room);
    button->AddToClassList("button-primary");
    BindPress(*button, CreateRoom);
    empty->Add(button);
    return empty;
  }

  // What is pinned stands first.
  void ShowPinned(const std::string& id) {
    const int index = IndexOf(id);
    // The room may have left the list while the menu was open.
    if (index < 0) return;
    // Unpinned, it stays where it is. The item itself is handed back unchanged; the update is
    // there for its cell.
    if (!Items()[index]->IsPinned) return UpdateItem(index, [](auto same) { return same; });
    MoveItem(index, 0);
    // The provider doesn't know the page that shows it, so it asks for the scrolling by signal;
    // UIMyRooms listens for that.
    Signal::Dispatch(Signals::ScrollToBeginning());
  }

  const std::string _ownerId;
  const bool _areOwn, _inWorlds;
};

Ref<UIMyRooms> UIMyRooms::Instantiate(const User& owner, bool inWorlds) {
  auto page = UIView::Instantiate<UIMyRooms>();
  // Subscriptions and new rooms are offered only on one's own page.
  page->_subscriptions->SetDisplay(owner.IsLocal());
  page->_newRoomButton->SetDisplay(owner.IsLocal());
  page->_provider = std::make_shared<MyRoomsProvider>(owner, inWorlds);
  page->_pullToRefresh->RefreshWith(page->_provider);
  page->_cells->SetProvider(page->_provider);
  return page;
}

void UIMyRooms::Bind() {
  NavigationItem().SetTitle(Strings::rooms);
  NavigationItem().SetRight(_newRoomButton.Get());
  BindPress(*_newRoomButton, CreateRoom);
  BindPress(*_subscriptions,
            [] { ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UIRoomSubscriptions>()}); });
  // The provider is looked up when a signal comes, not now: Instantiate sets it only once the view
  // has been made.
  const auto refresh = [this](auto&) { _provider->Refresh(); };
  _listening.push_back(Signal::AddListener<Signals::UserRoomsUpdated>(refresh));
  _listening.push_back(Signal::AddListener<Signals::HomeRoomChanged>(refresh));
}

void UIMyRooms::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // The signal doesn't say which list is meant, so a page listens only while it is displayed;
  // otherwise those in the background would scroll too.
  ListenWhileDisplayed<Signals::ScrollToBeginning>([this](auto&) { _cells->Collection()->ScrollToBeginning(); });
}

// --- In worlds

void UIRoomSubscriptions::Bind() {
  NavigationItem().SetTitle(Strings::room_subscriptions);
  // AskAndCancel doesn't load the list again itself. That happens when one of these signals comes.
  _listening.push_back(Signal::AddListener<Signals::OwnedRoomSubscriptionUpdated>([this](auto&) { LoadData(); }));
  _listening.push_back(Signal::AddListener<Signals::UserRoomsUpdated>([this](auto&) { LoadData(); }));
  LoadData();
}

void UIRoomSubscriptions::LoadData() {
  // The section is made here with nothing but its id, and the provider is replaced as a whole, so
  // each load begins from the first page.
  auto section = std::make_shared<DirectorySection>();
  section->Id = WorldDirectoryManager::RentedRooms;
  DirectoryProviderOptions options{.Style = DirectorySectionStyle::DatesEmphasized,
                                   .NothingThere = Strings::rooms_in_worlds_empty};
  options.OnTap = [this](auto& place) {
    // A place that isn't a WorldInfo has no options, so a tap on it does nothing.
    if (auto room = std::dynamic_pointer_cast<WorldInfo>(place)) ShowOptions(room);
  };
  _cells->SetProvider(std::make_shared<DirectorySectionProvider>(
      std::move(section), DirectorySectionProvider::Choice{.Languages = {}}, std::move(options)));
}

void UIRoomSubscriptions::ShowOptions(const Ref<WorldInfo>& room) {
  UIActionSheet::Configuration menu;
  // These two actions need only the room, which they hold themselves, so they work without the
  // page.
  menu.Categories.emplace_back().Buttons = {
      {.Icon = "icon-info", .Title = Strings::room_info, .Action = [=] { ScheduleCommand(OpenRoomInfoSlideup{room}); }},
      {.Icon = "icon-info",
       .Title = Strings::world_info,
       .Action = [=] { ScheduleCommand(RouteToWorldProfile{.WorldId = room->Id}); }}};
  // The owned room may be missing, so that is checked before its renewal is. Without a renewal to
  // stop, the sheet has just the first group.
  if (room->OwnedRoom && room->OwnedRoom->WillAutoRenew) {
    // This action runs on the page, which may be gone while the sheet is still open, hence
    // WhileThere.
    menu.Categories.emplace_back().Buttons = {
        {.Icon = "icon-delete",
         .Title = Strings::cancel_subscription,
         .Type = UIActionSheet::ButtonType::Destructive,
         .Action = WhileThere(*this, [this, room] {
           RunAsync([this, room](Ref<AsyncContext>) { return AskAndCancel(room); });
         })}};
  }
  ScheduleCommand(
      OpenPopover{.View = UIActionSheet::Instantiate(menu), .Origin = Share(), .Config = PopupConfig::ActionSheet()});
}

// The room is taken by value: the coroutine goes on after its caller has returned, so a reference
// might no longer hold.
Task<> UIRoomSubscriptions::AskAndCancel(Ref<WorldInfo> room) {
  if (!co_await ConfirmCancelSubscription(*room)) co_return;
  co_await Module::Get<WorldDirectoryManager>().CancelOwnedRoomAsync(room->OwnedRoom->Id);
  // Reached only when the server call has come back without throwing, so the toast doesn't
  // announce a cancellation that failed.
  ScheduleCommand(ShowConfirmationToast{.Message = Strings::cancelled_room_subscription});
}

void UIRoomSubscriptions::OnDispose() {
  UINavigationView::OnDispose();
  // The listeners hold a bare pointer to this page, so their connections are given up with it.
  _listening.clear();
}

}  // namespace Vaziza::UI
