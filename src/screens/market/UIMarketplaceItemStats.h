#pragma once
#include "items/ShopAttributes.h"
#include "shop/market/MarketplaceRecords.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICurrency;
class UILabel;

// How many sell an item, and for how much.
class UIMarketplaceItemStats : public UIView {
  VIEW(UIMarketplaceItemStats)

 public:
  void BindItem(Shop::MarketplaceItem item, std::function<void()> onEnd = nullptr);  // asks; it may also fail
  void BindMetadata(ListingMetadata metadata);
  const std::optional<ListingMetadata>& Metadata() const { return _metadata; }  // none: not known yet

 protected:
  void OnDispose() override { _listening.Close(); }

 private:
  BIND(UILabel, _numOfListingsLabel);
  BIND(UICurrency, _floorPrice);
  BIND(UICurrency, _averagePrice);
  std::optional<ListingMetadata> _metadata;
  Connection _listening;
};

}  // namespace Vaziza::UI
