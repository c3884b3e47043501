/*
 * Asks the server for a user's showcase or changes the local user's, with one request a call and
 * nothing kept in between.
 */
#include "shop/Showcase.h"

#include "items/AskServer.h"
#include "items/GameItem.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

Task<std::vector<Ref<GameItem>>> GetShowcaseAsync(std::string userId) {
  WireBuilder builder;
  auto request = user::CreateGetStorefrontRequest(builder, builder.Text(userId));
  auto answer = co_await AskServer<user::GetStorefrontResponse>(std::move(builder), request);
  co_return GameItem::Read(answer->storefront_listings());
}

Task<> ChangeShowcaseAsync(Ref<const GameItem> item, bool isShown) {
  WireBuilder builder;
  // The item has to be in the buffer before the request that refers to it is begun, for
  // FlatBuffers can't nest one table's building in another's.
  const auto changed = item->Serialize(builder);
  if (isShown) {
    auto request = user::CreateAddStorefrontListingRequest(builder, changed);
    co_await AskServer<user::AddStorefrontListingResponse>(std::move(builder), request);
  } else {
    auto request = user::CreateRemoveStorefrontListingRequest(builder, changed);
    co_await AskServer<user::RemoveStorefrontListingResponse>(std::move(builder), request);
  }
  // Comes after the answer: if the request throws, nobody is told.
  Signal::Dispatch(Signals::ShowcaseChanged());
}

}  // namespace Vaziza
