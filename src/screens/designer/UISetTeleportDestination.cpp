/*
 * Lets the user choose where a teleporter leads, in two pages: a list of rooms, then the
 * teleporters found in the chosen one. Each page gives its list a provider that fetches the items,
 * makes a cell for each and hands a pressed item to a callback. A pressed room pushes the second
 * page. A pressed teleporter becomes a room id and an entity id, which go back through the
 * callback the first page was given, after which the second page closes.
 */
#include "screens/designer/UISetTeleportDestination.h"

#include "commands/Toasts.h"
#include "items/AskServer.h"
#include "l10n/strings/screens/designer.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "social/Crew.h"
#include "social/User.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "world2d/Room2D.h"

namespace Vaziza::UI {

VIEW_CLASS(UISetTeleportDestinationRoom, UINavigationView)
VIEW_CLASS(UISetTeleportDestination, UINavigationView)
VIEW_CLASS(UISetTeleportDestinationRoomCell, UIView)
VIEW_CLASS(UISetTeleportDestinationCell, UIView)

using fbs::furniture::FurnitureEntity;
namespace service = fbs::networking::socket::room::iso;

namespace {

// Shared by both lists: T is the item and Cell the view whose Show displays it. Subclasses add the
// fetching and the id of an item.
template <class T, class Cell>
class PlacesProvider : public UICollectionAsyncProvider<T> {
 public:
  explicit PlacesProvider(std::function<void(const T&)> onPress) : _onPress(std::move(onPress)) {}

 private:
  Ref<UIView> AsyncCellForIndex(int index) override {
    auto cell = UIView::Instantiate<Cell>();
    // The handler holds its own copy of the item, not the index, so a press still reports the same
    // place if the list has changed since.
    BindPress(*cell, [this, place = this->Items()[size_t(index)]] { _onPress(place); });
    return cell;
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider<T>::BindCell(cell, index);
    // The cast relies on AsyncCellForIndex making a Cell for every index.
    static_cast<Cell&>(cell).Show(*this->Items()[size_t(index)]);
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }
  const std::function<void(const T&)> _onPress;
};

class OwnRoomsProvider final : public PlacesProvider<Ref<RoomInfo>, UISetTeleportDestinationRoomCell> {
  using PlacesProvider::PlacesProvider;
  Task<Result> FetchPageAsync(PageRequest page) override {
    const auto& user = User::Local();
    // Without a crew the request carries no crew id at all, rather than an empty one.
    const auto crew = user->Crew ? std::optional(user->Crew->Id) : std::nullopt;
    auto rooms = co_await RoomDirectoryManager::GetRoomListAsync(user->Id, crew, page.Index);
    co_return PrefetchResult(std::move(rooms.Rooms), rooms.HasMore);
  }
  std::string IdOf(const Ref<RoomInfo>& room) const override { return room->Id; }
};

class TeleportsProvider final : public PlacesProvider<Received<FurnitureEntity>, UISetTeleportDestinationCell> {
 public:
  TeleportsProvider(std::string roomId, std::function<void(const Received<FurnitureEntity>&)> onPress)
      : PlacesProvider(std::move(onPress)), _roomId(std::move(roomId)) {}

 private:
  // The page asked for is ignored: one answer brings the whole list, and the false below says that
  // no page follows.
  Task<Result> FetchPageAsync(PageRequest) override {
    WireBuilder builder;
    const auto request = service::CreateGetRoomTeleportsRequest(builder, builder.Text(_roomId));
    const auto answer = co_await AskServer<service::GetRoomTeleportsResponse>(std::move(builder), request);
    std::vector<Received<FurnitureEntity>> teleports;
    // A FlatBuffers table is a view into the buffer it arrived in, so each teleporter is stored
    // together with its answer.
    for (auto* teleport : Entries(answer->teleports())) teleports.emplace_back(answer, teleport);
    co_return PrefetchResult(std::move(teleports), false);
  }
  std::string IdOf(const Received<FurnitureEntity>& teleport) const override { return flatbuffers::GetString(teleport->id()); }
  const std::string _roomId;
};

}  // namespace

Ref<UISetTeleportDestinationRoom> UISetTeleportDestinationRoom::Instantiate(OnDestinationSet onDestinationSet) {
  auto page = UIView::Instantiate<UISetTeleportDestinationRoom>();
  page->_onDestinationSet = std::move(onDestinationSet);
  page->NavigationItem().SetTitle(Strings::teleport);
  // The page's own list gets this provider, so the callback takes a plain pointer: a Ref here
  // would make the page hold itself.
  page->_rooms->SetProvider(std::make_shared<OwnRoomsProvider>([view = page.get()](auto& room) { view->OpenRoom(*room); }));
  return page;
}

void UISetTeleportDestinationRoom::OpenRoom(const RoomInfo& room) {
  auto* controller = NavigationController();
  if (!controller) return;
  // The callback is copied into the second page, which therefore does not reach back into this one
  // when a teleporter is chosen. The toast comes after the destination has been handed over.
  controller->Push(UISetTeleportDestination::Instantiate(room, [onDestinationSet = _onDestinationSet](auto destination) {
    onDestinationSet(std::move(destination));
    ScheduleCommand(ShowConfirmationToast{Strings::teleporter_destination});
  }));
}

Ref<UISetTeleportDestination> UISetTeleportDestination::Instantiate(
    const RoomInfo& room, UISetTeleportDestinationRoom::OnDestinationSet onDestinationSet) {
  auto page = UIView::Instantiate<UISetTeleportDestination>();
  page->NavigationItem().SetTitle(room.Name);
  auto choose = [view = page.get(), roomId = room.Id, onDestinationSet](const Received<FurnitureEntity>& teleport) {
    // The destination is reported before the page closes, while the view and everything this
    // handler captured are still in use.
    onDestinationSet({.RoomId = roomId, .EntityId = flatbuffers::GetString(teleport->id())});
    ClosePopupOrNavigateBack(*view);
  };
  page->_teleports->SetProvider(std::make_shared<TeleportsProvider>(room.Id, std::move(choose)));
  return page;
}

void UISetTeleportDestinationRoomCell::Show(const RoomInfo& room) {
  const auto picture = room.LocationThumbnailUrl();
  // A room without a thumbnail address gets the default icon instead of a load from an empty one.
  if (picture.empty()) _location->SetAddressable("DefaultRoomIcon");
  else _location->Load(picture, {.resizeMode = ImageResizeMode::ScaleToFill});
  _name->SetEmojiPrelocalizedText(room.Name);
  _owner->SetPluralText(Strings::x_people_here, room.ActiveUsersCount);
  _home->SetDisplay(room.IsHome);
}

void UISetTeleportDestinationCell::Show(const FurnitureEntity& teleport) {
  const auto* place = teleport.position();
  _details->SetPrelocalizedText(place ? fmt::format("{}, {}, {}", place->x(), place->y(), place->z()) : std::string());
  // The position is shown at once, while name and image wait for the descriptor. The id is copied
  // into a string first, because the wait may outlast the reference to the teleporter.
  RunAsync(
      [this, id = flatbuffers::GetString(teleport.descriptor_id())](auto) -> Task<> {
        const auto descriptor = co_await LoadDescriptor<FurnitureDescriptor>(id);
        // The cell may have been disposed of during the wait, and its labels must not be touched
        // then.
        if (IsDisposed()) co_return;
        _name->SetPrelocalizedText(descriptor->Name);
        _image->Load(std::make_shared<FurnitureImageProvider>(id));
      },
      {.modal = false, .disable = false});
}

}  // namespace Vaziza::UI
