#pragma once
#include "shop/IAPSaleV2.h"
#include "shop/ShopBadge.h"

namespace Vaziza::Shop {

// Spins that a film pays for, so many in each period.
struct GachaAdSpin {
  Clock::Utc RenewsAt{};
  uint32_t SpinsRenewalPeriod = 0;  // seconds
  uint32_t UsedSpinsInPeriod = 0, MaxSpinsInPeriod = 0;

  static std::optional<GachaAdSpin> Read(const fbs::shop::GachaAdSpin* table);  // none for none
};

// What leads to a gacha, a collection or a sale. Cells, sheets and pages share it: its badges, its stock and the notice
// change in place.
struct ShopPageLink {
  std::string LinkId{}, Title{}, DeepLinkUrl{};
  fbs::shop::ShopPageLinkCategory Category{};
  fbs::shop::ShopPageLinkStyle Style{};
  std::string BannerUrl{}, BigBannerUrl{}, SmallBannerUrl{};
  std::optional<Color> BackgroundColor{};
  Clock::Utc StartsAt{};
  std::optional<Clock::Utc> ExpiresAt{};
  bool TimerEmphasis = false;
  std::vector<ShopBadge> Badges{};
  std::optional<CurrencyCost> Cost{};
  uint32_t NumFree = 0;
  std::optional<Shop::GachaAdSpin> GachaAdSpin{};
  fbs::shop::LimitedSaleType SaleType{};
  uint32_t Stock = 0;
  Ref<IAPSaleV2> Sale{};
  bool IsNotificationSet = false;  // the user wants to hear when it starts

  static Ref<ShopPageLink> Read(const fbs::shop::ShopPageLink& table);
  static std::vector<Ref<ShopPageLink>> Read(
      const flatbuffers::Vector<flatbuffers::Offset<fbs::shop::ShopPageLink>>* tables);

  bool HasStarted() const { return Clock::Current().UtcNow() >= StartsAt; }
  bool HasEnded() const { return ExpiresAt && Clock::Current().UtcNow() >= *ExpiresAt; }
  bool IsActive() const { return HasStarted() && !HasEnded(); }
  bool HasBadge(ShopBadge badge) const { return Shop::HasBadge(Badges, badge); }
  void RemoveBadge(ShopBadge badge) { std::erase(Badges, badge); }

  std::optional<std::string> ContentId() const;  // what it leads to; none: its link doesn't say
  std::string AnalyticsContentId() const { return ContentId().value_or("unknown"); }
  std::string_view AnalyticsContentType() const;
};

}  // namespace Vaziza::Shop
