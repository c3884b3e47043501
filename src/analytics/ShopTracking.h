#pragma once
#include "base/EnumNames.h"

namespace Vaziza::ShopTracking {

// Where a sale was opened.
enum class IapSaleSource { Other, AutoPopup, HUDHead, SalesTab, DeepLink, Push, ItemModal };
ENUM_NAMES(IapSaleSource, Other, AutoPopup, HUDHead, SalesTab, DeepLink, Push, ItemModal)

// The drop that led somewhere: what is bought there is put down to it.
struct DropAnalyticsData {
  std::string DropId, DeepLinkUrl, ContentId, DropTitle;
};

}  // namespace Vaziza::ShopTracking
