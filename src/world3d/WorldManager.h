#pragma once
#include "rooms/IRoomFactory.h"

namespace Vaziza {

class WorldInfo;

// Leads into worlds, and shares the way there.
class WorldManager final : public ModuleOf<WorldManager>, public IRoomFactory {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  Task<Engine::Handle<VirtualWorld::Room>> InstantiateRoom(RoomEntry entry) override;
  std::vector<Connection> FollowPeople(std::function<void()> onCountChanged) override;

  // To the instance where the user is, if it is that world.
  static std::string GetWorldLink(const std::string& worldId, const std::string& ownedRoomId = {},
                                  const std::string& inviteId = {});
  static Task<> ShareWorld(Ref<const WorldInfo> world, Rect source);  // the button's place; the system may begin there

  std::optional<std::string> SentUserTo;  // by a world in which they touched nothing: where they are on their way to

 private:
  Event<> _countsChanged;
};

}  // namespace Vaziza
