#pragma once
#include "shop/ItemCollectionSection.h"
#include "shop/ShopBadge.h"

namespace Vaziza::Shop {

// Offers that belong together, on a page of their own.
struct ItemCollection {
  std::string Id{}, Title{}, Explanation{};
  std::string BannerImageUrl{}, PrimaryImageUrl{}, SecondaryImageUrl{};
  std::vector<ShopBadge> Badges{};
  std::optional<Color> BackgroundColor{};
  std::vector<ItemCollectionSection> Sections{};
  Clock::Utc StartTime{};
  std::optional<Clock::Utc> ExpirationTime{};
  fbs::shop::LimitedSaleType SaleType = fbs::shop::LimitedSaleType::None;
  std::vector<CurrencyCost> WalletCurrencies{};  // whose balances its page shows, if not the usual ones

  static ItemCollection Read(const fbs::shop::ItemCollection& table);

  bool HasBadge(ShopBadge badge) const { return Shop::HasBadge(Badges, badge); }
  const ItemCollectionSection* FirstSection() const { return Sections.empty() ? nullptr : &Sections.front(); }
  Ref<ItemCollectionSectionOffer> FindOffer(size_t sectionIndex, size_t offerIndex) const;  // none: there is none
  int64_t CalculatedLimitedStock() const;  // all that is left of what is not without end
  std::optional<Shop::Hint> Hint() const;
};

}  // namespace Vaziza::Shop
