/*
 * Answers what clients ask of the shop when they buy one item, sell some, or take an offer from a
 * collection. Each handler turns the request into goods, lets Exchange move them between the shop
 * and the account, and then writes the answer with the wallet as it stands afterwards. Offers pass
 * further checks of time, stock and personal limit first, and their counters change only once
 * Exchange has returned.
 */
#include "loopback/server/Pin.h"
#include "loopback/town/Shop.h"

// Buying and selling for what the game has.
namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;
using flatbuffers::GetString;

void Shop::AnswerPurchases() {
  _server.Answer([this](Call& call, const shop::BuyItemRequest& request) {
    const auto& item = *request.item();
    call.ObeyWord(GetString(item.id()));
    const Goods bought(item);
    // Exchange comes before the answer is written, so the wallet sent back already lacks the
    // price, and an exception here leaves no answer claiming success.
    Exchange(*call.account, "bought it", {.pays = {PriceOf(item)}, .gets = {bought}});
    return shop::CreateBuyItemResponse(call.out, _belongings.Write(call, bought), call.Wallet());
  });
  _server.Answer([this](Call& call, const shop::SellItemsRequest& request) {
    if (request.items()->size() == 0) {  // somebody asks what they have
      call.lasts = false;
      return shop::CreateSellItemsResponse(call.out, call.Wallet());
    }
    RequirePin(call);
    Deal deal;
    for (auto* item : *request.items()) {
      const auto& sold = deal.pays.emplace_back(*item);
      const Json::json_pointer price("/descriptor_metadata/shop_attributes/sell_price");
      const auto& known = _belongings.ItemOf(sold.id);
      // Something without a sell price is still handed over, but adds nothing to what the seller
      // gets.
      if (known.contains(price)) deal.gets.push_back(Goods(known.at(price)).Times(sold.amount));
    }
    Exchange(*call.account, "sold it", deal);
    return shop::CreateSellItemsResponse(call.out, call.Wallet());
  });
  _server.Answer([this](Call& call, const shop::BuyItemCollectionOfferRequestV2& request) {
    using enum shop::BuyItemCollectionOfferCodeType;
    const auto id = GetString(request.item_collection_id());
    auto& collection = Collection(id);
    const size_t sectionIndex = request.section_index(), offerIndex = request.offer_index();
    const int amount = std::max<int>(request.amount(), 1);
    // Both indexes are checked before they are used, because [] on a mutable JSON array grows it
    // with nulls when the index is past the end.
    if (sectionIndex >= collection["sections"].size() ||
        offerIndex >= collection["sections"][sectionIndex]["offers"].size()) {
      throw Refusal{"There is no such offer"};
    }
    const auto current = Now(collection, *call.account);
    // The const [] needs the key to exist, so Now has to supply expires_in whenever has_expiration
    // is true.
    if (current.value("has_expiration", false) && current["expires_in"] == 0) {
      return shop::CreateBuyItemCollectionOfferResponseV2(call.out, TimeExpired);
    }
    if (current.value("starts_in", 0) > 0) throw Refusal{"That has not begun yet"};
    auto& offer = collection["sections"][sectionIndex]["offers"][offerIndex];
    const bool isLimited = offer.contains("limited_stock_total") && !offer.value("unlimited_stock", false);
    const int left = offer.value("limited_stock_remaining", 0);
    if (isLimited && left < amount) return shop::CreateBuyItemCollectionOfferResponseV2(call.out, SoldOut);
    // A reference to the running count, so that adding to it further down is what records the
    // purchase.
    auto& bought = BoughtToday(*call.account, id, sectionIndex, offerIndex);
    if (const auto limit = offer.find("max_purchasable_configuration"); limit != offer.end()) {
      // With 3 purchases allowed and 2 made, an amount of 1 passes and an amount of 2 is refused,
      // as 4 is more than 3.
      if (bought + amount > limit->value("purchases_remaining", 0)) throw Refusal{"You have bought all that you may"};
    }

    const auto& rewards = offer["rewards"];
    Deal deal;
    const Json::json_pointer own("/0/descriptor_metadata/shop_attributes/cost");
    // The offer's own cost goes first, then the cost of its first reward. With neither the price
    // is null, and the deal asks for nothing.
    const auto price = offer.contains("cost") ? offer["cost"] : rewards.contains(own) ? rewards.at(own) : Json();
    if (price.is_object()) deal.pays.push_back(Goods(price).Times(amount));
    for (auto& goods : GoodsOf(rewards)) deal.gets.push_back(goods.Times(amount));
    Exchange(*call.account, "bought it in " + id, deal);
    bought += amount;
    if (isLimited) {
      offer["limited_stock_remaining"] = left - amount;
      // The total covers the whole collection, and offers without a stock count add 0. Offers with
      // 4 and 6 left give 10, which goes both into the links of the shop pages and into the event.
      uint32_t total = 0;
      for (auto& section : collection["sections"]) {
        for (auto& each : section["offers"]) total += each.value("limited_stock_remaining", 0u);
      }
      for (auto& entry : _shop["pages"]) {
        auto& page = entry["fbs.shop.ShopPage"];
        if (!page.contains("links")) continue;
        for (auto& link : page["links"]) {
          if (link.contains("stock") && link["link_id"] == id) link["stock"] = total;
        }
      }
      _server.Push([&](Call& other) {
        return shop::CreateItemCollectionStockUpdateEvent(other.out, other.Text(id), uint16_t(sectionIndex),
                                                          uint16_t(offerIndex), uint32_t(left - amount), total);
      });
    }
    const auto items = _belongings.Write(call, deal.gets);
    const auto success = shop::CreateBuyItemCollectionOfferSuccessResponse(call.out, items, call.Wallet());
    return shop::CreateBuyItemCollectionOfferResponseV2(call.out, Success, success);
  });
}

}  // namespace Vaziza::Loopback
