/*
 * Converts the marketplace's wire tables into the records that the manager returns. Fields that a
 * record cannot do without go through Needed, while missing optional ones become null, nullopt or
 * a default. Listings are shared and constant, so changing one means making a copy; items and
 * gachas are plain values.
 */
#include "shop/market/MarketplaceRecords.h"

#include "net/WireRead.h"
#include "rooms/WireConversions.h"
#include "social/User.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

static Clock::Utc ToTime(int64_t seconds) { return Clock::Utc(std::chrono::seconds(seconds)); }

std::optional<CurrencyCost> FirstGoldPrice(std::span<const CurrencyCost> prices) {
  // Other currencies are skipped and the order decides, not the amount: of 300 gold followed by
  // 200 gold, 300 is returned.
  const auto found = std::ranges::find(prices, CurrencyCost::CurrencyType::Gold, &CurrencyCost::Type);
  return found == prices.end() ? std::nullopt : std::optional(*found);
}

MarketplaceItem MarketplaceItem::Read(const fbs::shop::MarketplaceItem& table) {
  auto item = Of(GameItem::Read(Needed(table.item())), table.is_nfi());
  std::vector<CurrencyCost> prices;
  for (auto* price : Entries(table.floor_prices())) prices.push_back(CurrencyCost::Read(price));
  item.FloorPrice = FirstGoldPrice(prices);
  return item;
}

MarketplaceItem MarketplaceItem::Of(const Ref<const GameItem>& item, bool isNFI) {
  if (!isNFI) return {.Item = item};
  // The item is shared and constant, so the mark goes on a copy, and item must not be null here.
  // The metadata is replaced as a whole, which drops what belonged to a single numbered copy.
  auto edition = std::make_shared<GameItem>(*item);
  edition->Metadata = std::make_shared<ItemMetaData>(ItemMetaData{.IsNFITemplate = true});
  return {.Item = std::move(edition), .IsNFI = true};
}

Ref<const MarketplaceListing> MarketplaceListing::Read(const fbs::shop::Listing& table) {
  return std::make_shared<MarketplaceListing>(
      MarketplaceListing{.Id = GetString(table.id()),
                         .Price = CurrencyCost::Read(table.price()),
                         .Item = table.item() ? GameItem::Read(*table.item()) : nullptr,
                         .Seller = table.seller() ? User::Get(*table.seller()) : nullptr,
                         .CreatedAt = ToTime(table.created_at()),
                         .ExpiresAt = ToTime(table.expires_at())});
}

Ref<const MyListing> MyListing::Read(const fbs::shop::MyListing& table) {
  // The time is a nullable object on the wire, so a null pointer tells "not sold" apart from a
  // time of 0.
  const auto* soldAt = table.sold_at();
  return std::make_shared<MyListing>(MyListing{.Id = GetString(table.id()),
                                               .Price = CurrencyCost::Read(table.price()),
                                               .Item = GameItem::Read(Needed(table.item())),
                                               .Status = table.status(),
                                               .SoldAt = soldAt ? std::optional(ToTime(soldAt->value())) : std::nullopt,
                                               .ExpiresAt = ToTime(table.expires_at())});
}

Ref<const MyListing> MyListing::WithStatus(MyListingStatus status) const {
  // Whoever holds the old record keeps seeing the old status. The copy shares the same Item.
  auto changed = std::make_shared<MyListing>(*this);
  changed->Status = status;
  return changed;
}

void MyListingsClaimingInfo::Collected(const CurrencyCost& earned) {
  // The count is unsigned, and lowering it at 0 would wrap around to 4'294'967'295.
  if (UncollectedListingsCount > 0) --UncollectedListingsCount;
  // Stops at zero: 500 less 200 leaves 300, but 100 less 200 leaves 0. Only amounts are compared,
  // so earned has to be in the currency of the sum.
  UncollectedSum.Amount = std::max(UncollectedSum.Amount - earned.Amount, 0);
}

MarketplaceGacha MarketplaceGacha::Read(const fbs::shop::MarketplaceGacha& table) {
  const auto* color = table.background_color();
  return {.Id = GetString(table.id()),
          .Title = GetString(table.title()),
          .PrimaryImageUrl = GetString(table.primary_image_url()),
          .SecondaryImageUrl = GetString(table.secondary_image_url()),
          .BannerImageUrl = GetString(table.banner_image_url()),
          .BackgroundColor = color ? ToEngine(*color) : Color{}};
}

}  // namespace Vaziza::Shop
