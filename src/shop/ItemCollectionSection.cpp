/*
 * Turns sections and their offers from the wire into objects, and works out what is shown for
 * them. Where an offer has no title or cost of its own, its first reward supplies it.
 * CollectionOfferItem::Of then gives each offer its place, by which it can be found again in the
 * collection.
 */
#include "shop/ItemCollectionSection.h"

#include "core/Dates.h"
#include "items/GameItemExtensions.h"
#include "items/ShopAttributes.h"
#include "l10n/strings/shop.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

// An unknown period gives an empty note instead of a wrong one.
std::string MaxPurchasableConfiguration::FormattedNoteString() const {
  using enum fbs::shop::MaxPurchasePeriod;
  switch (Period) {
    case Day: return Strings::shop_limit_note_days.Format(PurchasesRemaining, MaxPurchasablePerPeriod);
    case Month: return Strings::shop_limit_note_months.Format(PurchasesRemaining, MaxPurchasablePerPeriod);
    case Lifetime: return Strings::shop_limit_note_lifetime.Format(PurchasesRemaining, MaxPurchasablePerPeriod);
    default: return "";
  }
}

Ref<ItemCollectionSectionOffer> ItemCollectionSectionOffer::Read(const fbs::shop::ItemCollectionSectionOffer& table) {
  auto offer = std::make_shared<ItemCollectionSectionOffer>();
  offer->Title = GetString(table.title());
  offer->Description = GetString(table.description());
  if (table.cost()) offer->Cost = CurrencyCost::Read(table.cost());
  offer->PctOff = table.pct_off();
  offer->ImageUrl = GetString(table.image_url());
  offer->LargeImageUrl = GetString(table.large_image_url());
  for (auto& item : GameItem::Read(table.rewards())) offer->Rewards.push_back(std::move(item));
  offer->LimitedStockRemaining = table.limited_stock_remaining();
  offer->LimitedStockTotal = table.limited_stock_total();
  offer->IsUnlimitedStock = table.unlimited_stock();
  // Without this table Limit stays empty, which CanPurchaseMore takes as no limit, whereas
  // PurchasesRemaining returns 0. The values follow the order of the fields in
  // MaxPurchasableConfiguration.
  if (auto* limit = table.max_purchasable_configuration()) {
    offer->Limit = {limit->max_purchasable_per_period(), limit->max_purchasable_period(), limit->purchases_remaining(),
                    FromUnixSeconds(limit->resets_at())};
  }
  return offer;
}

std::string ItemCollectionSectionOffer::DisplayName() const {
  // Also keeps front() from an empty list: with neither title nor rewards the name is empty.
  if (!Title.empty() || Rewards.empty()) return Title;
  const auto& item = *Rewards.front();
  // The flag is true for 5 of an item without rarity, but false for a single one or for 5 of an
  // item that has a rarity.
  return item.DisplayName(item.Amount > 1 && item.Rarity == ItemRarity::None);
}

std::optional<CurrencyCost> ItemCollectionSectionOffer::Price() const {
  // An own cost wins over that of the first reward. Without either there is no price, which is not
  // the same as a price of zero.
  if (Cost || Rewards.empty()) return Cost;
  const auto attributes = GetShopAttributes(*Rewards.front());
  return attributes ? attributes->Cost : std::nullopt;
}

ItemCollectionSection ItemCollectionSection::Read(const fbs::shop::ItemCollectionSection& table) {
  ItemCollectionSection section{.Title = GetString(table.title()),
                                .Description = GetString(table.description()),
                                .IconUrl = GetString(table.icon_url()),
                                .ForCrew = table.for_crew()};
  for (auto* offer : Entries(table.offers())) section.Offers.push_back(ItemCollectionSectionOffer::Read(*offer));
  return section;
}

// A section for the crew has a hint in any case, even with a title or without a description.
std::optional<Hint> ItemCollectionSection::Hint() const {
  if (ForCrew) {
    return Shop::Hint{.Text = Strings::help_your_crew_by_sending_event_item,
                      .PrelocalizedText = Description,
                      .IconClass = std::string(Shop::Hint::UssIconCrewHeart),
                      .IconUrl = IconUrl};
  }
  if (Description.empty() || !Title.empty()) return std::nullopt;  // a title stands alone
  return Shop::Hint{
      .PrelocalizedText = Description, .IconClass = std::string(Shop::Hint::UssIconHint), .IconUrl = IconUrl};
}

// The index is the size of the list before the offer is added, so it equals the position in
// section.Offers and fits FindOffer. Limited stock needs both a sale of that type and an offer
// that is not unlimited; otherwise a remaining stock of 0 does not count as sold out.
std::vector<CollectionOfferItem> CollectionOfferItem::Of(const ItemCollectionSection& section, int32_t sectionIndex,
                                                         fbs::shop::LimitedSaleType saleType) {
  const bool isLimited = saleType == fbs::shop::LimitedSaleType::LimitedStockItem;
  std::vector<CollectionOfferItem> items;
  for (auto& offer : section.Offers) {
    items.push_back({offer, sectionIndex, static_cast<int32_t>(items.size()), isLimited && !offer->IsUnlimitedStock});
  }
  return items;
}

}  // namespace Vaziza::Shop
