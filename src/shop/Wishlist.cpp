/*
 * Reads a user's wishlist page by page and puts single items on it or takes them off, with nothing
 * kept between calls. To get the next page, pass the LastId of the previous one.
 */
#include "shop/Wishlist.h"

#include "items/AskServer.h"
#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza {

namespace shop = fbs::networking::socket::shop;

Task<WishlistPage> GetWishlistAsync(std::string userId, std::optional<std::string> lastId) {
  WireBuilder builder;
  // These have to be finished before the request builder starts its table, since FlatBuffers
  // forbids nesting.
  const auto user = builder.Text(userId), last = builder.Text(lastId);
  const auto rarities = builder->CreateVector(std::vector<fbs::item::ItemRarity>());
  shop::GetWishListRequestBuilder request(builder);
  request.add_user_id(user);
  request.add_rarity(rarities);
  request.add_last_item_id(last);
  const auto finished = request.Finish();
  auto answer = co_await AskServer<shop::GetWishListResponse>(std::move(builder), finished);
  WishlistPage page{.HasMore = answer->has_more()};
  for (auto* wished : Entries(answer->items())) {
    // A wish without an item is dropped and doesn't move LastId, so a page can come out empty
    // although HasMore is true.
    if (!wished->item()) continue;
    page.Items.push_back(GameItem::Read(*wished->item()));
    page.LastId = flatbuffers::GetString(wished->id());
  }
  co_return page;
}

Task<> ChangeWishlistAsync(Ref<const GameItem> item, bool isWished) {
  WireBuilder builder;
  // The flag of the request means removal, hence the negation.
  auto request = shop::CreateSetWishListItemRequest(builder, item->Serialize(builder), !isWished);
  co_await AskServer<shop::SetWishListItemResponse>(std::move(builder), request);
}

}  // namespace Vaziza
