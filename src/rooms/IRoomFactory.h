#pragma once
#include "engine/Handle.h"
#include "rooms/RoomAddress.h"

namespace Vaziza {

namespace VirtualWorld {
class Room;
}

// How the user comes into a room.
struct RoomEntry {
  RoomAddress Address;
  std::string DeepLink{}, InviteId{}, Password{};
  bool IsAdminOverride = false;
};

// Connects to rooms of some kinds and builds them. Registers itself with the RoomManager.
class IRoomFactory {
 public:
  virtual ~IRoomFactory() = default;
  virtual Task<Engine::Handle<VirtualWorld::Room>> InstantiateRoom(RoomEntry entry) = 0;
  virtual void GiveUp() {}  // the user has turned back: the servers may have let them in already
  // Lets people come and go in the room, which may not be there yet, and tells when their number has changed.
  virtual std::vector<Connection> FollowPeople(std::function<void()> /*onCountChanged*/) { return {}; }
};

}  // namespace Vaziza
