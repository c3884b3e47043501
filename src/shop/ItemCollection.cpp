/*
 * Builds a collection from its wire table and answers questions about its offers, its stock and
 * the hint on its page. The offers are shared, so stock that changes in place shows up in the next
 * call.
 */
#include "shop/ItemCollection.h"

#include "core/Dates.h"
#include "l10n/strings/shop.h"
#include "net/WireRead.h"
#include "rooms/WireConversions.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

// The wire gives start and end relative to the present, so they are turned into points in time on
// reading. Without has_expiration the end stays empty.
ItemCollection ItemCollection::Read(const fbs::shop::ItemCollection& table) {
  ItemCollection collection{.Id = GetString(table.id()),
                            .Title = GetString(table.title()),
                            .Explanation = GetString(table.explanation()),
                            .BannerImageUrl = GetString(table.banner_image_url()),
                            .PrimaryImageUrl = GetString(table.primary_image_url()),
                            .SecondaryImageUrl = GetString(table.secondary_image_url()),
                            .Sections = ReadAll(table.sections(), ItemCollectionSection::Read),
                            .StartTime = ToDateTimeRelative(table.starts_in()),
                            .SaleType = table.limited_sale()};
  collection.Badges = ReadBadges(table.badges());
  if (auto* color = table.background_color()) collection.BackgroundColor = ToEngine(*color);
  if (table.has_expiration()) collection.ExpirationTime = ToDateTimeRelative(table.expires_in());
  for (auto* cost : Entries(table.wallet_currencies())) collection.WalletCurrencies.push_back(CurrencyCost::Read(cost));
  return collection;
}

// The section index is checked first, since the offer index can only be compared within an
// existing section.
Ref<ItemCollectionSectionOffer> ItemCollection::FindOffer(size_t sectionIndex, size_t offerIndex) const {
  if (sectionIndex >= Sections.size() || offerIndex >= Sections[sectionIndex].Offers.size()) return nullptr;
  return Sections[sectionIndex].Offers[offerIndex];
}

// Offers with 3 and 7 left and one without limit give 10. The sum is 64 bits wide, as each offer
// may hold a full 32-bit count.
int64_t ItemCollection::CalculatedLimitedStock() const {
  int64_t left = 0;
  for (auto& section : Sections) {
    for (auto& offer : section.Offers) left += offer->IsUnlimitedStock ? 0 : offer->LimitedStockRemaining;
  }
  return left;
}

// A limited sale gets a hint even without an explanation; any other collection needs one. Only
// limited stock changes the icon.
std::optional<Hint> ItemCollection::Hint() const {
  using enum fbs::shop::LimitedSaleType;
  Shop::Hint hint{.PrelocalizedText = Explanation, .IconClass = std::string(Shop::Hint::UssIconHint)};
  if (SaleType == LimitedTimeItem) {
    hint.Text = Strings::limited_time_sale_explanation;
  } else if (SaleType == LimitedStockItem) {
    hint.Text = Strings::limited_stock_sale_explanation;
    hint.IconClass = Shop::Hint::UssIconFire;
  } else if (Explanation.empty()) {
    return std::nullopt;
  }
  return hint;
}

}  // namespace Vaziza::Shop
