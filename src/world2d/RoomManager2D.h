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

 private:
  INJECT(ISession, _session);
};

}  // namespace VirtualWorld

}  // namespace Vaziza
