#pragma once
#include "shop/ItemCollectionSection.h"

namespace Vaziza::Shop {

// Offers that belong together, on a page of their own.
struct ItemCollection {
  std::string Id{}, Title{}, Explanation{};
  std::string BannerImageUrl{}, PrimaryImageUrl{}, SecondaryImageUrl{};
  std::vector<fbs::shop::ShopBadge> Badges{};
  std::optional<Color> BackgroundColor{};
  std::vector<ItemCollectionSection> Sections{};
  Clock::Utc StartTime{};
  std::optional<Clock::Utc> ExpirationTime{};
  fbs::shop::LimitedSaleType SaleType = fbs::shop::LimitedSaleType::None;
  std::vector<CurrencyCost> WalletCurrencies{};  // whose balances its page shows, if not the usual ones

  static ItemCollection Read(const fbs::shop::ItemCollection& table);
};

}  // namespace Vaziza::Shop
