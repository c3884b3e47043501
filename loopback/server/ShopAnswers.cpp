/*
 * Registers the server's replies to two shop requests: active grabs are answered with a response
 * that holds nothing, and support details are put together from the caller's account and a few
 * fixed values.
 */
#include "loopback/server/Server.h"

// What the shop service tells.
namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;

void AddShopAnswers(Server& server) {
  server.Answer([](Call& call, const shop::GetActiveGrabsItemsRequest&) {
    return shop::CreateGetActiveGrabsItemsResponse(call.out);
  });
  server.Answer([](Call& call, const shop::GetUserSupportDetailsRequest&) {
    const auto status = call.Status(*call.account);
    // FlatBuffers can't write a string or another table while a table is open, so the status comes
    // before this builder and the strings after Finish.
    fbs::user::ProfileBuilder profile(call.out);
    profile.add_user_status(status);
    const auto written = profile.Finish();
    const auto email = call.Text(call.account->email), birthday = call.Text("1998-04-12"), product = call.Text("plus");
    const auto subscription = fbs::shop::CreateSubscription(call.out, product, fbs::shop::SubscriptionStatus::Active);
    return shop::CreateGetUserSupportDetailsResponse(
        call.out, fbs::shop::CreateUserSupportDetails(call.out, written, email, birthday, 0, 1, false, subscription));
  });
}

}  // namespace Vaziza::Loopback
