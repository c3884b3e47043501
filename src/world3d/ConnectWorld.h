#pragma once
#include "net/WireReader.h"
#include "rooms/IRoomFactory.h"

namespace Vaziza {

// Where a world is, and which instance of it the user comes into.
struct WorldConnectResult {
  std::string ManifestUrl, RealmUrl;       // of its manifest, and of its own server's socket
  std::optional<std::string> OwnedRoomId;  // none: nobody rents it
  int PlayerLimit = 100;
  RoomAddress Address;
  Received<fbs::world::WorldInstance> Instance;  // may be none
};

Task<WorldConnectResult> ConnectWorld(RoomEntry entry);  // asks the servers to let the user in

}  // namespace Vaziza
