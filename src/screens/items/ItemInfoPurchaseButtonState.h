#pragma once
#include "items/ItemInfoConfiguration.h"

namespace Vaziza::UI {

// What the button says that buys an item, and whether it does.
struct ItemInfoPurchaseButtonState {
  std::string Title{};
  std::optional<CurrencyCost> Cost{};
  bool Enabled = false;
  bool EnableQuantityPicker = false;

  // For something that the shop sells. The last purchase is that of an offer with few copies, on this device; it makes
  // room for others for a moment.
  static ItemInfoPurchaseButtonState Of(const ItemInfoConfiguration& about, int32_t amount, Clock::Utc now,
                                        std::optional<Clock::Utc> lastPurchase);
  static int32_t MaxAmount(const ItemInfoConfiguration& about);  // that can be bought at once
  friend bool operator==(const ItemInfoPurchaseButtonState&, const ItemInfoPurchaseButtonState&) = default;
};

}  // namespace Vaziza::UI
