#pragma once
#include "analytics/AnalyticsEvent.h"

namespace Vaziza::ShopTracking {

// Where a sale was opened.
enum class IapSaleSource { Other, AutoPopup, HUDHead, SalesTab, DeepLink, Push, ItemModal };
ENUM_NAMES(IapSaleSource, Other, AutoPopup, HUDHead, SalesTab, DeepLink, Push, ItemModal)

// As the servers count it.
constexpr fbs::networking::socket::shop::IAPSaleImpressionSource ToIAPSaleImpressionSource(IapSaleSource source) {
  using enum fbs::networking::socket::shop::IAPSaleImpressionSource;
  switch (source) {
    case IapSaleSource::AutoPopup: return AutoPopup;
    case IapSaleSource::HUDHead: return HudHead;
    case IapSaleSource::SalesTab: return CashShop;
    case IapSaleSource::DeepLink: return DeepLink;
    case IapSaleSource::Push: return Push;
    default: return NONE;
  }
}

// The drop that led somewhere: what is bought there is put down to it.
struct DropAnalyticsData {
  std::string DropId, DeepLinkUrl, ContentId, DropTitle;

  Analytics::Properties GetProperties() const { return {{"drop_id", DropId}, {"drop_title", DropTitle}}; }
};

// The sale that led to a purchase.
struct SaleAnalyticsData {
  std::string SaleId, IAPId;
  std::vector<std::string> Rulesets, RuleNames;
  IapSaleSource Source = IapSaleSource::Other;
};

}  // namespace Vaziza::ShopTracking
