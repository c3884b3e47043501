/*
 * Converts amounts of currency from and to the wire, finds the id of their descriptor and
 * multiplies them.
 */
#include "items/CurrencyCost.h"

#include "net/WireBuilder.h"

namespace Vaziza {

CurrencyCost CurrencyCost::Read(const fbs::item::CurrencyCost* cost) {
  if (!cost) return {};
  std::optional<std::string> customId;
  if (cost->custom_currency_id()) customId = cost->custom_currency_id()->str();
  return {cost->type(), cost->amount(), std::move(customId)};
}

flatbuffers::Offset<fbs::item::CurrencyCost> CurrencyCost::Serialize(WireBuilder& builder) const {
  auto customId = builder.Text(CustomCurrencyId);
  return fbs::item::CreateCurrencyCost(builder, Amount, Type, customId);
}

std::string CurrencyCost::CurrencyId() const {
  // An empty id counts as none. The enum name used instead is the id that CurrencyDescriptor's
  // constructor gives.
  if (CustomCurrencyId && !CustomCurrencyId->empty()) return *CustomCurrencyId;
  return fbs::item::EnumNameCurrencyType(Type);
}

CurrencyCost CurrencyCost::MultipliedBy(int32_t multiplier) const {
  // As double, 2000000000 times 3 is 6000000000; as int32_t it would overflow before Saturate saw
  // it.
  return {Type, Saturate<int32_t>(double(Amount) * multiplier), CustomCurrencyId};
}

}  // namespace Vaziza
