#pragma once
#include "engine/scene/Node.h"

namespace Vaziza {

// Leads from a world into other rooms, and from one of its scenes into another.
class ManagedRoomHandler final : public Engine::Component {
 public:
  using Text = std::optional<std::string>;
  // Without a code name the room is found by its id. Without an instance it may be any.
  void TeleportToRoom(int roomType, const std::string& id, const Text& codeName, const std::string& displayName,
                      const Text& instanceId, const Text& destinationId);
};

}  // namespace Vaziza
