#include "loopback/Server.h"

// What the shop service tells.
namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;

void AddShopAnswers(Server& server) {
  server.Answer([](Call& call, const shop::GetActiveGrabsItemsRequest&) {
    return shop::CreateGetActiveGrabsItemsResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
