/*
 * Passes on what the screens and the server have to tell a room. Showing and hiding the world
 * become the room's focus events, while a boost from the server is added to the room, announced
 * and put into the chat. The room is held by reference and has to outlive this.
 */
#include "world3d/WorldController.h"

#include "core/signals/RoomSignals.h"
#include "l10n/strings/world3d.h"
#include "net/ISession.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomBoost.h"
#include "social/User.h"
#include "world/ChatEvent.h"
#include "world3d/WorldRoom.h"

namespace Vaziza {

using fbs::networking::socket::room::RoomBoostedEvent;

WorldController::WorldController(WorldRoom& room) : _room(room) {
  _listening = Signal::AddListener<ServerMessage<RoomBoostedEvent>>([this](auto& message) { OnRoomBoosted(*message.Content); });
}

void WorldController::OnShowWorld() { _room.FocusGained.SendToAll(); }
void WorldController::OnHideWorld() { _room.FocusLost.SendToAll(); }

void WorldController::OnRoomBoosted(const RoomBoostedEvent& event) {
  const auto boost = std::make_shared<RoomBoost>(RoomBoost::Read(event));
  _room.AddBoost(boost);
  Signal::Dispatch(Signals::RoomBoosted{boost});
  // The chat line needs a player it comes from: a boost by somebody who isn't found here still
  // counts for the room, but no line appears.
  const auto player = _room.Client().FindPlayer(User::Find(boost->UserId).get());
  if (!player) return;
  Signal::Dispatch(VirtualWorld::ChatEvent{
      .From = player.get(), .FromName = player->Name(), .FromBadge = NameBadgeOf(*player->User()),
      .Type = VirtualWorld::ChatMessageType::RoomBoost,
      .Message = Strings::user_boosted_room_message_times.Format(boost->Amount), .ReceivedAt = Clock::Current().UtcNow()});
}

}  // namespace Vaziza
