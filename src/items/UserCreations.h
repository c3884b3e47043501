#pragma once
#include "rooms/directory/WorldProfile.h"

namespace Vaziza {

class GameItem;
class RoomInfo;

// What a user has made, and what of others they look after: the first page of each. Answers without items or rooms are
// none.
struct UserDesignedItems {
  std::vector<Ref<GameItem>> Items;
  bool HasMore = false;

  static UserDesignedItems Read(const fbs::networking::socket::user::UserDesignedItems& table);
  static UserDesignedItems Read(const fbs::networking::socket::user::GetCreatedItemsResponse& response);  // more
};

struct UserRooms {
  std::vector<Ref<RoomInfo>> Rooms;
  bool HasMore = false;
};

struct UserCreations {
  UserDesignedItems DesignedItems;
  UserRooms CreatedRooms;
  std::optional<WorldSection> CreatedWorlds, ManagedRooms;

  static UserCreations Read(const fbs::networking::socket::user::GetUserCreationsResponse& response);
};

}  // namespace Vaziza
