#pragma once
#include "rooms/IRoomFactory.h"

namespace Vaziza {

class ISession;
class RoomManager;

namespace VirtualWorld {

// Connects to isometric rooms.
class RoomManager2D final : public ModuleOf<RoomManager2D>, public IRoomFactory {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  Task<Engine::Handle<Room>> InstantiateRoom(RoomEntry entry) override;
  static void Leave(const std::string& roomId);  // tells the servers

 private:
  struct Entrance;
  Task<> Enter(RoomEntry entry, Ref<Entrance> entrance, Ref<AsyncContext> visitor);

  INJECT(ISession, _session);
  int _entrances = 0;
};

}  // namespace VirtualWorld

}  // namespace Vaziza
