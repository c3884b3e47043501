#include "world3d/ManagedRoomHandler.h"

#include "core/signals/RoomSignals.h"
#include "engine/scene/ComponentClass.h"
#include "rooms/RoomAddress.h"

namespace Vaziza {

COMPONENT_CLASS(ManagedRoomHandler);

void ManagedRoomHandler::TeleportToRoom(int roomType, const std::string& id, const Text& codeName,
                                        const std::string& displayName, const Text& instanceId, const Text& destinationId) {
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress{
      .Value = codeName.value_or(id), .Type = codeName ? RoomAddressType::CodeName : RoomAddressType::RoomId,
      .RoomType = fbs::room::RoomType(roomType), .Name = displayName, .InstanceId = instanceId,
      .DestinationId = destinationId, .RawRoomId = id})});
}

}  // namespace Vaziza
