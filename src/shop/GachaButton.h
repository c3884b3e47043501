#pragma once
#include "items/CurrencyDescriptor.h"
#include "shop/ShopPageLink.h"

namespace Vaziza {

class IInventoryManager;

namespace Shop {

class Gacha;

// One way to spin: how often, and for what.
struct GachaButton {
  enum class ButtonType { Free, Ad, Paid };
  using FreeSpinType = fbs::networking::socket::shop::FreeSpinType;

  int32_t Spins = 1;
  std::optional<CurrencyCostDescriptor> Cost{};  // of all these spins; none: nothing
  ButtonType Type = ButtonType::Paid;
  std::optional<GachaAdSpin> AdSpin{};                                  // what films still pay for
  fbs::item::ItemRarity GuaranteedRarity = fbs::item::ItemRarity::None;  // that these spins bring

  Shop::GachaButton::FreeSpinType GetFreeSpinType() const;
  std::optional<CurrencyCostDescriptor> SpinCost() const;  // of one; none for what counts as free

  // Three at most, as the user can pay now.
  static std::vector<GachaButton> ButtonsFor(const Gacha& gacha, const IInventoryManager& inventory);
  static std::vector<GachaButton> ButtonsFor(const Gacha& gacha);
  // As many spins as the user can pay, up to ten; none for less than two.
  static std::optional<GachaButton> MaxAffordableSpinButton(const CurrencyCostDescriptor& spinCost,
                                                            const IInventoryManager& inventory);
};

}  // namespace Shop

}  // namespace Vaziza
