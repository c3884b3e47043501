#include "loopback/Server.h"

// What is about a room, whichever it is.
namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using flatbuffers::GetString;

void AddRoomAnswers(Server& server) {
  server.Answer([](Call& call, const room::BoostRoomRequest& request) {
    constexpr uint32_t halfAnHour = 1800;
    Exchange(*call.account, "boosted a room", {.pays = {{Goods::Type::RoomBoostTokens, request.boost_amount()}}});
    call.server.Push([&](Call& told) {
      told.roomId = GetString(request.room_id());
      return room::CreateRoomBoostedEvent(told.out, told.Text(call.account->id), halfAnHour, request.boost_amount());
    });
    return room::CreateBoostRoomResponse(call.out, halfAnHour, call.Wallet());
  });
  namespace market = fbs::networking::socket::shop::world;
  server.Answer([](Call& call, const market::GetWorldProductRequest& request) {
    const auto world = call.Text(GetString(request.world_id())), id = call.Text(GetString(request.product_id()));
    const auto picture = call.Text(call.server.Address("/content/rooms/housewarming-small.webp"));
    const auto product = fbs::world::CreateWorldProduct(call.out, world, call.Text("Corner Café"), id,
                                                        call.Text("Disco cherries"),
                                                        call.Text("They spin when you sing."), 250, picture);
    return market::CreateGetWorldProductResponse(call.out, product);
  });
  server.Answer([](Call& call, const market::BuyWorldProductRequest& request) {
    if (request.price() != 250) throw Refusal{"That is not the price"};
    Exchange(*call.account, "bought something in a world", {.pays = {{Goods::Type::Gold, 250}}});
    return market::CreateBuyWorldProductResponse(call.out, call.Wallet());
  });
  server.Answer([](Call& call, const room::SendEmojiReactionRequest& request) {
    call.server.Push([&](Call& told) {
      told.roomId = GetString(request.room_id());
      return room::CreateSentReactionEvent(told.out, told.Text(call.account->id), told.Text(GetString(request.user_id())),
                                           room::ReactionType::Custom, told.Text(GetString(request.reaction_id())));
    });
    return room::CreateSendEmojiReactionResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
