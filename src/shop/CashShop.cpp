/*
 * Turns the shop's wire tables into the client's own types, and finds a product among what is sold
 * for money. Offers for other currencies are read apart from it, so they are there even when the
 * table has no in-app purchases.
 */
#include "shop/CashShop.h"

#include "items/Container.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

CashShopItem CashShopItem::Read(const fbs::shop::CashShopItem& table) {
  // Item and cost are required, while a missing icon becomes an empty text.
  return {GameItem::Read(Needed(table.item())), CurrencyCost::Read(&Needed(table.cost())),
          GetString(table.icon_url())};
}

Ref<const CashShop> CashShop::Read(const fbs::shop::CashShop& table) {
  auto shop = std::make_shared<CashShop>();
  if (auto* iaps = table.iaps()) {
    // Purchases and subscriptions share one table type; the flag tells IapItem which it is.
    shop->IapItems = ReadAll(iaps->iaps(), [](const fbs::shop::IAP& iap) { return IapItem::Read(iap, false); });
    shop->SubscriptionItems =
        ReadAll(iaps->subscriptions(), [](const fbs::shop::IAP& iap) { return IapItem::Read(iap, true); });
    shop->IapSales = ReadAll(iaps->iap_sales_v2(), IAPSaleV2::Read);
    auto cards = ReadAll(iaps->payment_cards(), PaymentCard::Read);
    // The list may hold several cards, but only the first is kept.
    if (!cards.empty()) shop->PaymentCard = std::move(cards.front());
  }
  shop->BubbleOffers = ReadAll(table.bubble_offers(), CashShopItem::Read);
  shop->GoldBarOffers = ReadAll(table.gold_bars(), CashShopItem::Read);
  shop->ShopSections = ReadAll(table.custom_pages(), [](const fbs::shop::CashShopPageSection& section) {
    return CashShopPageSection{GetString(section.title()), ShopPageLink::Read(section.pages())};
  });
  return shop;
}

Ref<const IapItem> CashShop::Find(std::string_view productId) const {
  for (auto* items : {&IapItems, &SubscriptionItems}) {
    for (auto& item : *items) {
      if (item->ProductId == productId) return item;
    }
  }
  // The card comes last and goes by its StoreId; it is turned into an IapItem so that callers can
  // treat it like the others.
  return PaymentCard && PaymentCard->StoreId == productId ? IapItem::Of(*PaymentCard) : nullptr;
}

GiftPage GiftPage::Read(const fbs::networking::socket::shop::GetGiftPageResponse& response) {
  GiftPage page{.Links = ShopPageLink::Read(response.links()), .HasMore = response.has_more()};
  // Each entry reads as a list of its own: one with two stacks and one with a single stack give
  // three items.
  for (auto& stacks : ReadAll(response.items(), ContainerItem::Read)) {
    std::ranges::move(stacks, std::back_inserter(page.Items));
  }
  return page;
}

}  // namespace Vaziza::Shop
