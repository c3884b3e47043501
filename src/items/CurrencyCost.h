#pragma once

namespace Vaziza {

class WireBuilder;

// So much of a currency: a price, or a reward.
struct CurrencyCost {
  using CurrencyType = fbs::item::CurrencyType;

  CurrencyType Type = CurrencyType::Gold;
  int32_t Amount = 0;
  std::optional<std::string> CustomCurrencyId{};  // of the type CustomCurrency alone

  static const CurrencyCost OneGold, OnePromoToken, OneGrabToken, MinusOneGold;

  static CurrencyCost Read(const fbs::item::CurrencyCost* cost);  // none: 0 gold
  flatbuffers::Offset<fbs::item::CurrencyCost> Serialize(WireBuilder& builder) const;

  std::string CurrencyId() const;  // under which its descriptor is found
  CurrencyCost MultipliedBy(int32_t multiplier) const;
  friend bool operator==(const CurrencyCost&, const CurrencyCost&) = default;
};

inline const CurrencyCost CurrencyCost::OneGold{CurrencyType::Gold, 1};
inline const CurrencyCost CurrencyCost::OnePromoToken{CurrencyType::PromoTokens, 1};
inline const CurrencyCost CurrencyCost::OneGrabToken{CurrencyType::Grab, 1};
inline const CurrencyCost CurrencyCost::MinusOneGold{CurrencyType::Gold, -1};

}  // namespace Vaziza
