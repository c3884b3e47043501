#pragma once
#include "items/CurrencyCost.h"

namespace Vaziza::Shop {

// The lowest and the highest that may be asked, in each currency.
struct ListingPriceConstraints {
  std::vector<CurrencyCost> MinPrices{}, MaxPrices{};

  static ListingPriceConstraints Read(const fbs::shop::hud_head::ListingPriceConstraints* table);
};

struct RarityListingPriceConstraints {
  fbs::item::ItemRarity Rarity{};
  ListingPriceConstraints Constraints{};
};

// What holds for whoever sells to others.
struct MarketplaceConfiguration {
  int32_t TaxPercentage = 0;
  ListingPriceConstraints PriceConstraints{};
  std::vector<RarityListingPriceConstraints> RarityPriceConstraints{};

  static Ref<const MarketplaceConfiguration> Read(const fbs::shop::hud_head::MarketplaceHudFeatureV2& table);
  const ListingPriceConstraints& ConstraintsFor(fbs::item::ItemRarity rarity) const;
  int32_t AfterTax(int32_t price) const;  // what is left for who sells
};

}  // namespace Vaziza::Shop
