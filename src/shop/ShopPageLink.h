#pragma once
#include "shop/IAPSaleV2.h"

namespace Vaziza::Shop {

// Spins that a film pays for. So many in each period; the seconds are those of the moment when the servers told.
struct GachaAdSpin {
  uint32_t NextRenewalPeriodIn = 0, SpinsRenewalPeriod = 0;
  uint32_t UsedSpinsInPeriod = 0, MaxSpinsInPeriod = 0;

  static std::optional<GachaAdSpin> Read(const fbs::shop::GachaAdSpin* table);  // none for none
};

// What leads to a gacha, a collection or a sale.
struct ShopPageLink {
  std::string LinkId{}, Title{}, DeepLinkUrl{};
  fbs::shop::ShopPageLinkCategory Category{};
  fbs::shop::ShopPageLinkStyle Style{};
  std::string BannerUrl{}, BigBannerUrl{}, SmallBannerUrl{};
  std::optional<Color> BackgroundColor{};
  Clock::Utc StartsAt{};
  std::optional<Clock::Utc> ExpiresAt{};
  bool TimerEmphasis = false;
  std::vector<fbs::shop::ShopBadge> Badges{};
  std::optional<CurrencyCost> Cost{};
  uint32_t NumFree = 0;
  std::optional<Shop::GachaAdSpin> GachaAdSpin{};
  fbs::shop::LimitedSaleType SaleType{};
  uint32_t Stock = 0;
  Ref<IAPSaleV2> Sale{};
  bool IsNotificationSet = false;  // the user wants to hear when it starts

  static Ref<ShopPageLink> Read(const fbs::shop::ShopPageLink& table);
};

}  // namespace Vaziza::Shop
