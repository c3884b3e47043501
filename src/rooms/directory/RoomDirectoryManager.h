#pragma once
#include "net/WireReader.h"
#include "rooms/directory/DirectoryRecords.h"

namespace Vaziza {

using fbs::networking::socket::room::RoomDirectoryPlacement;

struct DirectoryQuery {
  RoomDirectoryPlacement Placement = RoomDirectoryPlacement::Travel;
  std::optional<std::string> PlacementId{};
  std::vector<std::string> Filters{};
  std::optional<std::string> SearchQuery{};
};

// Rooms as the older directory lists them.
struct RoomDirectory {
  std::vector<Ref<RoomInfo>> Rooms{};
  std::vector<DirectoryRoomBanner> PublicRooms{};
  std::optional<DirectoryRoomBanner> EventBanner{};
  std::vector<Ref<RoomInfo>> ContinuePlayingRooms{}, FriendsRooms{};
};

// Asks the servers where one could go. What the travel page shows is fetched as soon as somebody has signed in, and
// good for a while.
class RoomDirectoryManager final : public ModuleOf<RoomDirectoryManager> {
  using Text = std::string;
  using OptionalText = std::optional<std::string>;

 public:
  using SearchRoomsResponseV3 = fbs::networking::socket::room::iso::SearchRoomsResponseV3;
  using SearchRoomsResponseV2 = fbs::networking::socket::room::iso::SearchRoomsResponseV2;
  using DirectoryRoomFeature = fbs::room::directory::DirectoryRoomFeature;
  static constexpr std::chrono::seconds GoodFor{90};  // people come and go

  Task<Ref<const DirectoryResponse>> GetDirectoryAsync(DirectoryQuery query, bool forceRefresh = false);
  static Task<DirectorySectionPage> GetDirectorySectionAsync(Text sectionId, OptionalText pageId,
                                                             OptionalText searchQuery, std::vector<Text> filters,
                                                             std::vector<Text> languages);
  // Whether the user is told when the place of the entry opens; the entry remembers it.
  static Task<> SetNotificationAsync(DirectoryEntry entry, bool enable);

  static Task<RoomDirectory> GetRoomDirectoryAsync(int page, std::optional<DirectoryRoomCategory> category = {},
                                                   std::optional<DirectoryRoomFeature> feature = {});
  struct RoomList {
    std::vector<Ref<RoomInfo>> Rooms;
    int32_t TotalRooms;
    bool HasMore;
  };
  static Task<RoomList> GetRoomListAsync(OptionalText userId, OptionalText crewId, int page);
  struct UserRooms {
    std::vector<Ref<WorldInfo>> Worlds;
    bool HasMore;
  };
  static Task<UserRooms> GetUserRoomsAsync(Text userId, int page);
  static Task<UserRooms> GetCrewRoomsAsync(Text crewId, int page);
  static Task<Received<SearchRoomsResponseV3>> SearchRoomsAsync(Text query, int page);
  static Task<Received<SearchRoomsResponseV2>> SearchLegacyRoomsAsync(Text search, int page);
  static Task<std::vector<RoomCategoriesMapping>> GetRoomCategoriesMappingsAsync();

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { Forget(); }

 private:
  struct Kept;

  void Preload();
  void Forget();

  std::shared_ptr<const Kept> _kept;
  Ref<AsyncContext> _preloading;
};

}  // namespace Vaziza
