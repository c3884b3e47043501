/*
 * Answers requests about widgets, boosts, things sold in worlds and emoji reactions, with the same
 * fixed content for whichever room or world is asked about. Each handler builds its response in
 * call.out. Boosts and reactions are also pushed as events to the room named in the request, and
 * whatever costs something goes through Exchange before the response is written, so that the
 * wallet in it is already the new one.
 */
#include "loopback/Server.h"

// What is about a room, whichever it is.
namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

void AddRoomAnswers(Server& server) {
  server.Answer([](Call& call, const user::GetVWWidgetsRequest&) {
    constexpr int twoHours = 7200;
    // Sent as the full two hours each time; nothing here counts it down between requests.
    const auto ends = fbs::misc::CreateNullableInt(call.out, twoHours);
    const auto gifts = fbs::home::CreateListWidget(
        call.out, call.Text("gifts"), call.Text("addressables://GoldGiftBox"), call.Text("#FF7A59"),
        call.Text("vaziza://gift"), fbs::home::HomeWidgetPositionType::Right, call.Word("Gifts"), false, ends);
    const auto event = fbs::home::CreateEventWidget(call.out, call.Text("event"), fbs::home::HomeWidgetPositionType::Right);
    // FlatBuffers can't nest one object in another while building, so both widgets are finished
    // before the vector that refers to them.
    const auto widgets = call.out.CreateVector(std::vector{
        fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::ListWidget, gifts.Union()),
        fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::EventWidget, event.Union())});
    return user::CreateGetVWWidgetsResponse(call.out, user::CreateWidgetsConfiguration(call.out, widgets));
  });
  server.Answer([](Call& call, const room::BoostRoomRequest& request) {
    constexpr uint32_t halfAnHour = 1800;
    // Paying comes before the push: should Exchange throw, nobody hears of a boost that wasn't
    // paid for.
    Exchange(*call.account, "boosted a room", {.pays = {{Goods::Type::RoomBoostTokens, request.boost_amount()}}});
    // The event has a builder of its own. Its strings have to be made with told, since an offset
    // from call.out means nothing in another buffer. The captures are references, good only while
    // this handler runs.
    call.server.Push([&](Call& told) {
      told.roomId = GetString(request.room_id());
      return room::CreateRoomBoostedEvent(told.out, told.Text(call.account->id), halfAnHour, request.boost_amount());
    });
    return room::CreateBoostRoomResponse(call.out, halfAnHour, call.Wallet());
  });
  namespace market = fbs::networking::socket::shop::world;
  server.Answer([](Call& call, const market::GetWorldProductRequest& request) {
    // Both ids are echoed as they came; the product itself is the same for any of them. Its price
    // of 250 has to agree with the check and the payment in the purchase below.
    const auto world = call.Text(GetString(request.world_id())), id = call.Text(GetString(request.product_id()));
    const auto picture = call.Text(call.server.Address("/content/rooms/housewarming-small.webp"));
    const auto product = fbs::world::CreateWorldProduct(call.out, world, call.Text("Corner Café"), id,
                                                        call.Text("Disco cherries"),
                                                        call.Text("They spin when you sing."), 250, picture);
    return market::CreateGetWorldProductResponse(call.out, product);
  });
  server.Answer([](Call& call, const market::BuyWorldProductRequest& request) {
    // Compared before anything is paid: an offer of 249 is refused and the wallet stays as it is.
    // The product's id plays no part.
    if (request.price() != 250) throw Refusal{"That is not the price"};
    Exchange(*call.account, "bought something in a world", {.pays = {{Goods::Type::Gold, 250}}});
    return market::CreateBuyWorldProductResponse(call.out, call.Wallet());
  });
  server.Answer([](Call& call, const room::SendEmojiReactionRequest& request) {
    call.server.Push([&](Call& told) {
      told.roomId = GetString(request.room_id());
      // The event names who reacts, then to whom. GetString turns an absent field into an empty
      // string, so a request without a reaction's id still makes an event.
      return room::CreateSentReactionEvent(told.out, told.Text(call.account->id), told.Text(GetString(request.user_id())),
                                           room::ReactionType::Custom, told.Text(GetString(request.reaction_id())));
    });
    return room::CreateSendEmojiReactionResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
