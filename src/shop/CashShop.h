#pragma once
#include "shop/IapItem.h"
#include "shop/PaymentCard.h"
#include "shop/ShopPageLink.h"

namespace Vaziza {

class ContainerItem;

namespace Shop {

// Currency, or what is worth some, for another currency.
struct CashShopItem {
  Ref<const GameItem> Item;
  CurrencyCost Cost;
  std::string IconUrl;

  static CashShopItem Read(const fbs::shop::CashShopItem& table);
};

struct CashShopPageSection {
  std::string Title;
  std::vector<Ref<ShopPageLink>> Pages;
};

// What can be had for money. What can't be read is left out.
struct CashShop {
  std::vector<Ref<const IapItem>> IapItems{}, SubscriptionItems{};
  std::vector<Ref<IAPSaleV2>> IapSales{};
  std::vector<CashShopItem> BubbleOffers{}, GoldBarOffers{};
  std::vector<CashShopPageSection> ShopSections{};
  Ref<Shop::PaymentCard> PaymentCard{};  // may be none

  static Ref<const CashShop> Read(const fbs::shop::CashShop& table);
  Ref<const IapItem> Find(std::string_view productId) const;  // also among the plans, and the card; none: not here
};

// One page of what can be given to somebody.
struct GiftPage {
  std::vector<Ref<ShopPageLink>> Links;
  std::vector<Ref<ContainerItem>> Items{};
  bool HasMore = false;

  static GiftPage Read(const fbs::networking::socket::shop::GetGiftPageResponse& response);
};

}  // namespace Shop

}  // namespace Vaziza
