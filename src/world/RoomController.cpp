/*
 * Turns two kinds of event into what the rest of the client can use: a tip reaction from the
 * socket becomes a RoomTip signal, and a change in who is speaking becomes a player's status. Both
 * listeners are registered on construction and their connections stay in the controller. Neither
 * captures the controller, so they work from the event alone.
 */
#include "world/RoomController.h"

#include "core/signals/UserSignals.h"
#include "items/GameItem.h"
#include "net/Envelope.h"
#include "rooms/CurrentRoom.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/RoomTip.h"

namespace Vaziza::VirtualWorld {

RoomController::RoomController() {
  using flatbuffers::GetString;
  _tips = Signal::AddListener<ServerMessage<fbs::networking::socket::room::TipReactionEvent>>([](auto& message) {
    const auto& tip = *message.Content;
    // The item is read by reference below, so a tip without one is dropped.
    if (!tip.tip_item()) return;
    Signal::Dispatch(Signals::RoomTip{.Item = GameItem::Read(*tip.tip_item()),
                                      .SenderId = GetString(tip.sender_id()),
                                      .SenderName = GetString(tip.sender_name()),
                                      .ReceiverId = GetString(tip.receiver_id()),
                                      .Message = GetString(tip.message()),
                                      .IsForJar = tip.tip_type() == fbs::inbox::TipType::TipJar});
  });
  _voices = Signal::AddListener<Signals::UserSpeakingChanged>([](auto& signal) {
    auto* player = TryGetPlayer(*signal.User);
    if (!player) return;
    // Voice is taken away only while it is still the current status, so another status set during
    // speech survives its end.
    if (signal.User->IsSpeaking()) player->SetStatus(PlayerStatus::Voice);
    else if (player->Status() == PlayerStatus::Voice) player->SetStatus(PlayerStatus::None);
  });
}

}  // namespace Vaziza::VirtualWorld
