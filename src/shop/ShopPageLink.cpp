/*
 * Reads the links shown on shop pages from their wire tables and tells what a link leads to. Time
 * spans from the server become points in time during reading, and optional parts are set only if
 * the table has them. The content's id isn't stored but parsed out of the deep link, and its kind
 * follows from the category.
 */
#include "shop/ShopPageLink.h"

#include "commands/DeepLink.h"
#include "core/Dates.h"
#include "net/WireRead.h"
#include "rooms/WireConversions.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

std::optional<GachaAdSpin> GachaAdSpin::Read(const fbs::shop::GachaAdSpin* table) {
  if (!table) return std::nullopt;
  // Saturate narrows the wire's value to the int that the conversion takes, so a span too long for
  // it doesn't wrap around.
  return GachaAdSpin{ToDateTimeRelative(Saturate<int>(table->next_renewal_period_in())), table->spins_renewal_period(), table->used_spins_in_period(),
                     table->max_spins_in_period()};
}

Ref<ShopPageLink> ShopPageLink::Read(const fbs::shop::ShopPageLink& table) {
  auto link = std::make_shared<ShopPageLink>();
  link->LinkId = GetString(table.link_id());
  link->Title = GetString(table.title());
  link->DeepLinkUrl = GetString(table.deep_link_url());
  link->Category = table.category();
  link->Style = table.style();
  link->BannerUrl = GetString(table.banner_url());
  link->BigBannerUrl = GetString(table.big_banner_url());
  link->SmallBannerUrl = GetString(table.small_banner_url());
  if (auto* color = table.background_color()) link->BackgroundColor = ToEngine(*color);
  link->StartsAt = ToDateTimeRelative(table.starts_in());
  // A flag of its own tells whether the link expires, so a span of 0 can still mean expiring now.
  if (table.has_expiration()) link->ExpiresAt = ToDateTimeRelative(table.expires_in());
  link->TimerEmphasis = table.timer_emphasis();
  link->Badges = ReadBadges(table.badges());
  if (table.cost()) link->Cost = CurrencyCost::Read(table.cost());
  link->NumFree = table.num_free();
  link->GachaAdSpin = Shop::GachaAdSpin::Read(table.ad_spin());
  link->SaleType = table.sale_type();
  link->Stock = table.stock();
  if (table.sale()) link->Sale = IAPSaleV2::Read(*table.sale());
  link->IsNotificationSet = table.is_notification_set();
  return link;
}

std::vector<Ref<ShopPageLink>> ShopPageLink::Read(
    const flatbuffers::Vector<flatbuffers::Offset<fbs::shop::ShopPageLink>>* tables) {
  return ReadAll(tables, [](const fbs::shop::ShopPageLink& table) { return Read(table); });
}

// A deep link whose query holds id=abc gives "abc". One that can't be parsed, or has no id, gives
// nullopt, so callers have to allow for links without content.
std::optional<std::string> ShopPageLink::ContentId() const {
  const auto link = DeepLinkParser::Parse(DeepLinkUrl);
  if (!link) return std::nullopt;
  const auto id = link->Query.find("id");
  return id == link->Query.end() ? std::nullopt : std::optional(id->second);
}

std::string_view ShopPageLink::AnalyticsContentType() const {
  switch (Category) {
    case fbs::shop::ShopPageLinkCategory::Gacha: return "gacha";
    case fbs::shop::ShopPageLinkCategory::ItemCollection: return "ic";
    case fbs::shop::ShopPageLinkCategory::IAPSale: return "iap";
    default: return "unsupported";
  }
}

}  // namespace Vaziza::Shop
