#pragma once
#include "items/Item.h"

namespace Vaziza {

struct CurrencyDescriptor final : ItemDescriptor {
  CurrencyDescriptor() = default;
  explicit CurrencyDescriptor(CurrencyType type);  // one of the program's own; throws for CustomCurrency
  static Ref<const CurrencyDescriptor> Read(const fbs::item::CustomCurrencyDescriptor& table);
  ItemDescriptorType Type() const override { return ItemDescriptorType::Currency; }

  Vaziza::GameItemType GameItemType = Vaziza::GameItemType::CustomCurrency;
  std::string Description, PackUrl;
  std::string BlindBoxId;  // of the gacha that it spins, if it is for one
  std::optional<Clock::Utc> ExpiresAt;
  bool IsBlindBoxSpin() const { return !BlindBoxId.empty(); }
};

// What somebody has of a currency: the count is the balance.
class CurrencyItem final : public ItemOf<CurrencyDescriptor> {
 public:
  explicit CurrencyItem(Ref<const CurrencyDescriptor> descriptor, int32_t count = 0)
      : ItemOf(std::move(descriptor), {.Count = count}) {}
  ItemType Type() const override { return ItemType::Currency; }
  Vaziza::GameItemType GameItemType() const { return Descriptor()->GameItemType; }
  bool IsCustomCurrency() const { return GameItemType() == Vaziza::GameItemType::CustomCurrency; }
};

// A price as users read it.
struct CurrencyCostDescriptor {
  CurrencyCost Cost;
  Ref<const CurrencyDescriptor> Descriptor;

  static CurrencyCostDescriptor Of(const GameItem& item);  // throws unless it is a known currency
  CurrencyCostDescriptor MultipliedBy(int32_t multiplier) const { return {Cost.MultipliedBy(multiplier), Descriptor}; }
  std::string DisplayName(bool showAmount) const;  // "5 gold", "gold"
  std::string NotEnoughString() const;
  std::string DoYouWantToBuyMoreString() const;
};

std::optional<CurrencyCostDescriptor> FindCurrency(const CurrencyCost& cost);  // if its descriptor is here
Task<std::vector<CurrencyCostDescriptor>> LoadCurrencies(std::vector<CurrencyCost> costs);  // without unknown ones
Task<CurrencyCostDescriptor> LoadCurrency(CurrencyCost cost);                               // throws for an unknown one

}  // namespace Vaziza
