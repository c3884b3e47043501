#pragma once
#include "rooms/directory/WorldProfile.h"

// What a user has made, for others to see.
namespace Vaziza {

class GameItem;
class RoomInfo;

struct UserDesignedItems {
  std::vector<Ref<GameItem>> Items;
  bool HasMore;
};

struct UserCreations {
  UserDesignedItems DesignedItems;
  struct {
    std::vector<Ref<RoomInfo>> Rooms;
    bool HasMore;
  } CreatedRooms;
  std::optional<WorldSection> CreatedWorlds, ManagedRooms;
};

Task<UserCreations> FetchUserCreationsAsync(std::string userId);
Task<UserDesignedItems> FetchAllUserDesignedItemsAsync(int page, std::string userId);

}  // namespace Vaziza
