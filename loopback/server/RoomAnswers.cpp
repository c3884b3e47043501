/*
 * Answers boosts and emoji reactions in a room. Both handlers push an event that carries the place
 * in roomId and names the account that acted, and then write the answer to that account alone.
 */
#include "loopback/server/Server.h"

// What is about a room, whichever it is.
namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using flatbuffers::GetString;

// Of a world there may be several, and each hears only what is about itself.
static std::string PlaceOf(const auto& request) {
  return GetString(request.instance_id() ? request.instance_id() : request.room_id());
}

void AddRoomAnswers(Server& server) {
  server.Answer([](Call& call, const room::BoostRoomRequest& request) {
    // The payment comes before the push and before call.Wallet() in the answer, so both follow
    // what has been paid.
    Exchange(*call.account, "boosted a room", {.pays = {{Goods::Type::RoomBoostTokens, request.boost_amount()}}});
    call.server.Push([&](Call& told) {
      told.roomId = PlaceOf(request);
      return room::CreateRoomBoostedEvent(told.out, told.Text(call.account->id), BoostSeconds, request.boost_amount());
    });
    return room::CreateBoostRoomResponse(call.out, BoostSeconds, call.Wallet());
  });
  server.Answer([](Call& call, const room::SendEmojiReactionRequest& request) {
    call.server.Push([&](Call& told) {
      told.roomId = GetString(request.room_id());
      // What is absent from the request becomes an empty text, as GetString turns null into one.
      return room::CreateSentReactionEvent(told.out, told.Text(call.account->id), told.Text(GetString(request.user_id())),
                                           room::ReactionType::Custom, told.Text(GetString(request.reaction_id())));
    });
    return room::CreateSendEmojiReactionResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
