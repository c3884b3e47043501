/*
 * Asks the server for the closet's categories, items and prices, and buys what is in the cart.
 * Each request is written into a builder of its own, which is then moved into AskServer, so
 * nothing can be added afterwards. Only a purchase has effects beyond its answer: it runs through
 * _spending, and what was bought is handed to TakeIn together with the new wallet.
 */
#include "shop/ClosetShop.h"

#include "items/AskServer.h"
#include "items/InventoryManager.h"
#include "net/WireRead.h"
#include "shop/Rewards.h"

namespace Vaziza::Shop {

MODULE_CLASS(ClosetShop)

namespace closet = fbs::networking::socket::shop::closet;

Task<std::vector<Ref<const ClosetCategory>>> ClosetShop::GetClosetShopCategoriesAsync() {
  WireBuilder builder;
  const auto request = closet::CreateGetClosetShopCategoriesRequest(builder);
  const auto answer = co_await AskServer<closet::GetClosetShopCategoriesResponse>(std::move(builder), request);
  co_return ReadAll<const ClosetCategory>(answer->categories());
}

Task<ClosetShopItemsResponse> ClosetShop::GetClosetShopItemsAsync(ClosetShopQuery query) {
  WireBuilder builder;
  // An empty filter becomes offset 0, which leaves its field out of the request.
  auto write = [&](const std::string& text) { return text.empty() ? 0 : builder.Text(text); };
  // Texts, lists and prices are all written before the request, since FlatBuffers doesn't allow
  // one to be built inside another.
  const auto category = write(query.CategoryId), subcategory = write(query.SubcategoryId), text = write(query.Text),
             page = write(query.PageId);
  std::vector<fbs::item::ColorTag> tags;
  for (auto color : query.Colors) {
    // A colour without a tag is dropped: of three colours with one such, two are sent. If none has
    // a tag, the list goes out empty.
    if (const auto tag = FilterTypes::ToColorTag(color)) tags.push_back(*tag);
  }
  const auto rarities = builder->CreateVector(query.Rarities);
  const auto colors = builder->CreateVector(tags);
  const auto lowest = query.MinPrice ? query.MinPrice->Serialize(builder) : 0;
  const auto highest = query.MaxPrice ? query.MaxPrice->Serialize(builder) : 0;
  const auto request =
      closet::CreateGetClosetShopItemsRequest(builder, category, subcategory, text, page, rarities, query.Currency,
                                              colors, query.Gender, lowest, highest, query.SortBy);
  const auto answer = co_await AskServer<closet::GetClosetShopItemsResponse>(std::move(builder), request);
  co_return {ReadAll(answer->items(), ClosetItem::Read), flatbuffers::GetString(answer->last_page())};
}

Task<std::vector<ClosetItem>> ClosetShop::GetCartPricesAsync(std::vector<Ref<const GameItem>> items) {
  WireBuilder builder;
  const auto request = closet::CreateGetCartPricesRequest(builder, GameItem::Serialize(items, builder));
  const auto answer = co_await AskServer<closet::GetCartPricesResponse>(std::move(builder), request);
  co_return ReadAll(answer->items(), ClosetItem::Read);
}

Task<BuyClosetCartResponse> ClosetShop::PurchaseCartAsync(std::vector<ClosetItem> cart) {
  // One key for whatever the cart holds, so two different carts count as the same spending. The
  // cart moves into the lambda, as the task needs it after this call has returned.
  return _spending.Once("cart", [cart = std::move(cart)]() -> Task<BuyClosetCartResponse> {
    WireBuilder builder;
    std::vector<flatbuffers::Offset<fbs::shop::ClosetShopItem>> wanted;
    for (auto& item : cart) {
      // What has no price, has no amount left or is won in a grab stays behind. This also keeps
      // Serialize from throwing for want of a price.
      if (item.IsAvailable()) wanted.push_back(item.Serialize(builder));
    }
    const auto request = closet::CreateBuyClosetCartRequest(builder, builder->CreateVector(wanted));
    const auto answer = co_await AskServer<closet::BuyClosetCartResponse>(std::move(builder), request);
    const auto* success = answer->success();
    const auto* error = answer->error();
    BuyClosetCartResponse result{
        answer->result(), ReadAll(success ? success->cart() : error ? error->updated_cart() : nullptr, ClosetItem::Read)};
    if (result.Result == closet::BuyClosetCartResult::Success) {
      Rewards bought;
      // Each entry counts as one piece, whatever amount the answer gives: an item with amount 5 is
      // taken in once.
      for (auto& item : result.Cart) bought.push_back(item.Item->WithAmount(1));
      // The result alone decides that the purchase went through, so the success table is still
      // checked before its wallet is used.
      TakeIn(bought, {}, success ? success->wallet() : nullptr);
    }
    co_return result;
  });
}

}  // namespace Vaziza::Shop
