#include "screens/places/room/UIMyRooms.h"

#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/places/directory/DirectoryProviders.h"
#include "screens/places/room/UIRoomInfoSlideup.h"
#include "screens/places/room/UIRoomSettings.h"
#include "social/User.h"
#include "ui/commands/PopupCommands.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyRooms, UINavigationView)
VIEW_CLASS(UIRoomSubscriptions, UINavigationView)

class MyRoomsProvider final : public UICollectionSkeletonAsyncProvider<Ref<ILocationInfo>> {
 public:
  MyRoomsProvider(std::string ownerId, bool inWorlds) : _ownerId(std::move(ownerId)), _inWorlds(inWorlds) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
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
  std::string IdOf(const Ref<ILocationInfo>& room) const override {
    const auto* world = dynamic_cast<const WorldInfo*>(room.get());
    return world && world->OwnedRoom ? world->OwnedRoom->Id : room->Id;
  }
  Ref<UIView> AsyncCellForIndex(int) override { return UILocationCell::Instantiate(); }
  void Bind(UIView& cell, int index) override { static_cast<UILocationCell&>(cell).BindLocation(Items()[index]); }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIRoomSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 5; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

  const std::string _ownerId;
  const bool _inWorlds;
};

Ref<UIMyRooms> UIMyRooms::Instantiate(const User& owner, bool inWorlds) {
  auto page = UIView::Instantiate<UIMyRooms>();
  page->_subscriptions->SetDisplay(owner.IsLocal());
  page->_newRoomButton->SetDisplay(owner.IsLocal());
  page->_provider = std::make_shared<MyRoomsProvider>(owner.Id, inWorlds);
  page->_pullToRefresh->RefreshWith(page->_provider);
  page->_cells->SetProvider(page->_provider);
  return page;
}

void UIMyRooms::Bind() {
  NavigationItem().SetTitle(Strings::rooms);
  NavigationItem().SetRight(_newRoomButton.Get());
  BindPress(*_newRoomButton, [] { ScheduleCommand(UICreateRoom::Instantiate()->OpenCommand()); });
  BindPress(*_subscriptions,
            [] { ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UIRoomSubscriptions>()}); });
  const auto refresh = [this](auto&) { _provider->Refresh(); };
  _listening.push_back(Signal::AddListener<Signals::UserRoomsUpdated>(refresh));
  _listening.push_back(Signal::AddListener<Signals::HomeRoomChanged>(refresh));
}

// --- In worlds

void UIRoomSubscriptions::Bind() {
  NavigationItem().SetTitle(Strings::room_subscriptions);
  _listening = Signal::AddListener<Signals::OwnedRoomSubscriptionUpdated>([this](auto&) { LoadData(); });
  LoadData();
}

void UIRoomSubscriptions::LoadData() {
  auto section = std::make_shared<DirectorySection>();
  section->Id = "my_owned_room_subscriptions";
  DirectoryProviderOptions options{.Style = DirectorySectionStyle::DatesEmphasized};
  options.OnTap = [this](auto& place) {
    if (auto room = std::dynamic_pointer_cast<WorldInfo>(place)) ShowOptions(room);
  };
  _cells->SetProvider(std::make_shared<DirectorySectionProvider>(
      std::move(section), DirectorySectionProvider::Choice{.Languages = {}}, std::move(options)));
}

void UIRoomSubscriptions::ShowOptions(const Ref<WorldInfo>& room) {
  UIActionSheet::Configuration menu;
  menu.Categories.emplace_back().Buttons = {
      {.Icon = "icon-info", .Title = Strings::room_info, .Action = [=] { ScheduleCommand(OpenRoomInfoSlideup{room}); }},
      {.Icon = "icon-info",
       .Title = Strings::world_info,
       .Action = [=] { ScheduleCommand(RouteToWorldProfile{.WorldId = room->Id}); }}};
  if (room->OwnedRoom && room->OwnedRoom->WillAutoRenew) {
    menu.Categories.emplace_back().Buttons = {
        {.Icon = "icon-delete",
         .Title = Strings::cancel_subscription,
         .Type = UIActionSheet::ButtonType::Destructive,
         .Action = [this, room] { RunAsync([this, room](Ref<AsyncContext>) { return AskAndCancel(room); }); }}};
  }
  ScheduleCommand(
      OpenPopover{.View = UIActionSheet::Instantiate(menu), .Origin = Share(), .Config = PopupConfig::ActionSheet()});
}

Task<> UIRoomSubscriptions::AskAndCancel(Ref<WorldInfo> room) {
  if (!co_await ConfirmCancelSubscription(*room)) co_return;
  co_await WorldDirectoryManager::Instance()->CancelOwnedRoomAsync(room->OwnedRoom->Id);
  ScheduleCommand(ShowConfirmationToast{.Message = Strings::cancelled_room_subscription});
}

void UIRoomSubscriptions::OnDispose() {
  UINavigationView::OnDispose();
  _listening.Close();
}

}  // namespace Vaziza::UI
