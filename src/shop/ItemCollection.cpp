#include "shop/ItemCollection.h"

#include "core/Dates.h"
#include "net/WireRead.h"
#include "rooms/WireConversions.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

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
  for (auto badge : Entries(table.badges())) collection.Badges.push_back(fbs::shop::ShopBadge(badge));
  if (auto* color = table.background_color()) collection.BackgroundColor = ToEngine(*color);
  if (table.has_expiration()) collection.ExpirationTime = ToDateTimeRelative(table.expires_in());
  for (auto* cost : Entries(table.wallet_currencies())) collection.WalletCurrencies.push_back(CurrencyCost::Read(cost));
  return collection;
}

}  // namespace Vaziza::Shop
