/*
 * Turns the marketplace part of a server answer into price limits and a tax rate, and answers two
 * questions from them: which limits hold for a rarity, and what a seller keeps of a price. Read
 * fills the object once and hands it out as const, so the references that ConstraintsFor returns
 * last as long as the configuration does.
 */
#include "shop/MarketplaceConfiguration.h"

#include "items/ItemTypes.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

ListingPriceConstraints ListingPriceConstraints::Read(const fbs::shop::hud_head::ListingPriceConstraints* table) {
  ListingPriceConstraints constraints;
  // Without a table both lists stay empty. A rarity listed without constraints thus gets empty
  // lists, and they still take precedence over the default ones.
  if (!table) return constraints;
  for (auto* price : Entries(table->min_prices())) constraints.MinPrices.push_back(CurrencyCost::Read(price));
  for (auto* price : Entries(table->max_prices())) constraints.MaxPrices.push_back(CurrencyCost::Read(price));
  return constraints;
}

Ref<const MarketplaceConfiguration> MarketplaceConfiguration::Read(
    const fbs::shop::hud_head::MarketplaceHudFeatureV2& table) {
  auto configuration = std::make_shared<MarketplaceConfiguration>();
  configuration->TaxPercentage = table.tax_pct();
  configuration->PriceConstraints = ListingPriceConstraints::Read(table.default_price_constraints());
  for (auto* rarity : Entries(table.rarity_price_constraints())) {
    configuration->RarityPriceConstraints.push_back(
        {ReadRarity(rarity->rarity()), ListingPriceConstraints::Read(rarity->constraints())});
  }
  return configuration;
}

// The first entry for the rarity wins, otherwise the default limits hold.
const ListingPriceConstraints& MarketplaceConfiguration::ConstraintsFor(fbs::item::ItemRarity rarity) const {
  const auto own = std::ranges::find(RarityPriceConstraints, rarity, &RarityListingPriceConstraints::Rarity);
  return own == RarityPriceConstraints.end() ? PriceConstraints : own->Constraints;
}

// As the servers reckon: of 75, less 16 %, there are 62 left. Above the limit they can't tell single coins apart.
int32_t MarketplaceConfiguration::AfterTax(int32_t price) const {
  // Up to 2^24 a float holds each whole number exactly. Beyond it the sum is done in 64 bits, as
  // price times 100 would overflow an int32_t.
  constexpr int32_t limit = 1 << 24;
  if (price > limit) return static_cast<int32_t>(int64_t(price) * (100 - TaxPercentage) / 100);
  return static_cast<int32_t>(std::floor((100 - static_cast<float>(TaxPercentage)) / 100 * static_cast<float>(price)));
}

}  // namespace Vaziza::Shop
