/*
 * Decides which spin buttons a gacha offers and what they cost. ButtonsFor gathers candidates from
 * tokens and prices, using the inventory to see how many spins the user can pay for, then keeps
 * the most useful few and puts them in display order. A button later tells through GetFreeSpinType
 * and SpinCost how its spin is to be counted.
 */
#include "shop/GachaButton.h"

#include "items/IInventoryManager.h"
#include "shop/Gacha.h"

namespace Vaziza::Shop {

using Buttons = std::vector<GachaButton>;
using fbs::item::CurrencyType;

namespace {

constexpr int MaxSpins = 10, MaxButtons = 3;

GachaButton Paid(const CurrencyCostDescriptor& spinCost, int spins, ItemRarity guaranteed = ItemRarity::None) {
  return {.Spins = spins, .Cost = spinCost.MultipliedBy(spins), .GuaranteedRarity = guaranteed};
}

// Offers one spin, and a second button for as many as the tokens allow: 14 tokens give 1 and 10, a
// single token just the first.
void AddForTokens(Buttons& buttons, const CurrencyCost& token, const IInventoryManager& inventory) {
  const auto currency = FindCurrency(token);
  const int owned = inventory.GetItemCount(ItemKey::Make(token));
  if (!currency || owned < 1) return;
  buttons.push_back(Paid(*currency, 1));
  if (owned > 1) buttons.push_back(Paid(*currency, std::min(owned, MaxSpins)));
}

// The most spins after which a rarity is certain, if one button may buy as many.
const GachaPityReward* FindPity(const Gacha& gacha) {
  const GachaPityReward* best = nullptr;
  for (auto& pity : gacha.PityRewards) {
    if (pity.AwardedAtSpins > 0 && pity.AwardedAtSpins <= MaxSpins &&
        (!best || pity.AwardedAtSpins > best->AwardedAtSpins)) {
      best = &pity;
    }
  }
  return best;
}

void AddForCurrencies(Buttons& buttons, const Gacha& gacha, const IInventoryManager& inventory) {
  const auto* pity = FindPity(gacha);
  for (auto& cost : gacha.Costs) {
    buttons.push_back(Paid(cost, 1));
    // A certain rarity takes the place of the largest affordable purchase, and is offered whether
    // or not the user has enough for it.
    if (pity) {
      buttons.push_back(Paid(cost, static_cast<int>(pity->AwardedAtSpins), pity->Rarity));
    } else if (auto most = GachaButton::MaxAffordableSpinButton(cost, inventory)) {
      buttons.push_back(*std::move(most));
    }
  }
}

// Which buttons are worth a place: the lower, the more.
int Priority(const GachaButton& button) {
  constexpr int high = 0, mid = 1, low = 2;
  if (!button.Cost) return low;
  const auto& cost = button.Cost->Cost;
  switch (cost.Type) {
    case CurrencyType::Gold:
    // The amount is that of the whole button, so ten spins at one gold each rank as mid, while a
    // single one is high.
    case CurrencyType::CustomCurrency: return cost.Amount <= 1 ? high : mid;
    case CurrencyType::Grab:
    case CurrencyType::PromoTokens: return cost.Amount <= 1 ? high : low;
    default: return low;
  }
}

int Order(const GachaButton& button) {
  if (!button.Cost) return 4;
  switch (button.Cost->Cost.Type) {
    case CurrencyType::PromoTokens: return 1;
    case CurrencyType::Grab: return 2;
    case CurrencyType::Gold: return 3;
    default: return 4;
  }
}

}  // namespace

GachaButton::FreeSpinType GachaButton::GetFreeSpinType() const {
  if (Type == ButtonType::Free) return FreeSpinType::GachaFreeSpin;
  if (Type == ButtonType::Ad) return FreeSpinType::AdSpin;
  // Tokens count as free spins although such a button has a Cost, which is why SpinCost returns
  // nothing for them.
  if (Cost && Cost->Cost.Type == CurrencyType::Grab) return FreeSpinType::GachaToken;
  if (Cost && Cost->Cost.Type == CurrencyType::PromoTokens) return FreeSpinType::PromoToken;
  return FreeSpinType::None;
}

std::optional<CurrencyCostDescriptor> GachaButton::SpinCost() const {
  if (!Cost || GetFreeSpinType() != FreeSpinType::None) return std::nullopt;
  auto cost = *Cost;
  // Undoes the multiplication in Paid: 10 spins for 300 give 30. The lower bound of 1 prevents a
  // division by zero.
  cost.Cost.Amount /= std::max(Spins, 1);
  return cost;
}

Buttons GachaButton::ButtonsFor(const Gacha& gacha, const IInventoryManager& inventory) {
  // A film or a free spin stands alone; nothing else is offered beside it.
  if (gacha.AdSpin) return {{.Type = ButtonType::Ad, .AdSpin = gacha.AdSpin}};
  if (gacha.NumFreeSpins > 0) return {{.Type = ButtonType::Free}};
  Buttons buttons;
  if (!gacha.DisableFreeSpins) {
    AddForTokens(buttons, CurrencyCost::OnePromoToken, inventory);
    AddForTokens(buttons, CurrencyCost::OneGrabToken, inventory);
  }
  AddForCurrencies(buttons, gacha, inventory);
  // The first sort chooses, the second arranges, and cutting has to happen between them. With 3
  // promo tokens, 1 grab token and 200 gold at 50 a spin, and no pity, the order is promo 1, grab
  // 1, gold 1, gold 4, promo 3, and the last two go. Being stable, the sort keeps equals as they
  // were added.
  std::ranges::stable_sort(buttons, {}, Priority);
  if (buttons.size() > MaxButtons) buttons.resize(MaxButtons);
  std::ranges::stable_sort(buttons, {}, Order);
  return buttons;
}

Buttons GachaButton::ButtonsFor(const Gacha& gacha) { return ButtonsFor(gacha, Module::Get<IInventoryManager>()); }

std::optional<GachaButton> GachaButton::MaxAffordableSpinButton(const CurrencyCostDescriptor& spinCost,
                                                                const IInventoryManager& inventory) {
  const int price = spinCost.Cost.Amount;
  // With 100 owned, a price of 30 gives 3 spins. A price of 0 gives none instead of dividing by
  // it, and fewer than 2 need no button beside the single spin.
  const int spins = price > 0 ? inventory.GetItemCount(ItemKey::Make(spinCost.Cost)) / price : 0;
  if (spins < 2) return std::nullopt;
  return Paid(spinCost, std::min(spins, MaxSpins));
}

}  // namespace Vaziza::Shop
