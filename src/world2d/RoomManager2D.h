#pragma once
#include "rooms/IRoomFactory.h"

namespace Vaziza {

class ISession;

namespace VirtualWorld {

// Connects to isometric rooms.
class RoomManager2D final : public ModuleOf<RoomManager2D>, public IRoomFactory {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  Task<Engine::Handle<Room>> InstantiateRoom(RoomEntry entry) override;
  void GiveUp() override;
  std::vector<Connection> FollowPeople(std::function<void()> onCountChanged) override;

 private:
  std::optional<std::string> _entering;  // the id of the room that is loading, as soon as it is known
  INJECT(ISession, _session);
};

}  // namespace VirtualWorld

}  // namespace Vaziza
