#pragma once
#include "screens/cash/UICashShopSaleCell.h"

namespace Vaziza::UI {

// One sale over whatever there is. It closes when something has been bought.
class UICashShopSalePopup : public UIView {
  VIEW(UICashShopSalePopup)

 public:
  static Ref<UICashShopSalePopup> Instantiate(const Ref<Shop::IAPSaleV2>& sale,
                                              std::optional<ShopTracking::IapSaleSource> source,
                                              UICashShopSingleSale::Drop drop = nullptr);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(VisualElement, _content);
  BIND(VisualElement, _closeButton);
};

}  // namespace Vaziza::UI
