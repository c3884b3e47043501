/*
 * Makes the page that lists all rooms of a crew, drawn from two sources one after the other. The
 * provider reads worlds until there are no more and then the older rooms, and the cursor tells
 * which of the two a request is for. An empty cursor means worlds, and a number is the page of
 * older rooms to fetch.
 */
#include "screens/crews/CrewRooms.h"

#include "l10n/strings/screens/crews.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/DirectoryProviders.h"
#include "screens/places/directory/UILocationCell.h"
#include "screens/people/UIUserList.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

namespace {

// The servers list those in worlds first, and then the rooms of the older kind, page by page each.
class CrewRoomsProvider final : public UICollectionSkeletonAsyncProvider<Ref<ILocationInfo>> {
 public:
  explicit CrewRoomsProvider(std::string crewId) : _crewId(std::move(crewId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    std::vector<Ref<ILocationInfo>> rooms;
    int older = page.Cursor.empty() ? 0 : std::stoi(page.Cursor);  // page of theirs
    if (page.Cursor.empty()) {
      const auto worlds = co_await RoomDirectoryManager::GetCrewRoomsAsync(_crewId, page.Index);
      rooms.assign(worlds.Worlds.begin(), worlds.Worlds.end());
      // No cursor is given here, so the next request is for worlds again.
      if (worlds.HasMore) co_return PrefetchResult(std::move(rooms), true);
    }
    // The last page of worlds also brings the first older rooms. Such a request asks for older
    // page 0 and leaves the cursor "1"; the next one skips the worlds, asks for page 1 and leaves
    // "2".
    const auto list = co_await RoomDirectoryManager::GetRoomListAsync(std::nullopt, _crewId, older);
    rooms.insert(rooms.end(), list.Rooms.begin(), list.Rooms.end());
    co_return PrefetchResult(std::move(rooms), list.HasMore, std::to_string(older + 1));
  }
  std::string IdOf(const Ref<ILocationInfo>& room) const override { return IdOfPlace(*room); }
  Ref<UIView> AsyncCellForIndex(int) override { return UILocationCell::Instantiate(); }
  // The cast relies on AsyncCellForIndex making nothing but UILocationCell.
  void Bind(UIView& cell, int index) override { static_cast<UILocationCell&>(cell).BindLocation(Items()[size_t(index)]); }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIRoomSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 5; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

  const std::string _crewId;
};

}  // namespace

Ref<UINavigationView> MakeCrewRoomsPage(const std::string& crewId) {
  return UIUserList::Instantiate(Strings::rooms, std::make_shared<CrewRoomsProvider>(crewId));
}

}  // namespace Vaziza::UI
