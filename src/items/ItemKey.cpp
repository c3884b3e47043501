/*
 * Builds, prints and hashes the identity by which items are put into stacks. Make() brings its
 * sources into one form first, so that keys of the same stack compare equal wherever they come
 * from; the hash covers the same fields as the comparison.
 */
#include "items/ItemKey.h"

#include "items/ItemMetaData.h"

namespace Vaziza {

ItemKey ItemKey::Make(std::optional<ItemType> type, std::string id, bool isAccountBound, const ItemMetaData* metadata,
                      std::string petStackId) {
  ItemKey key{.Id = std::move(id), .Type = type, .StackId = std::move(petStackId), .IsAccountBound = isAccountBound};
  if (type == ItemType::Currency) {  // the program's own can't be traded, all others can
    // Overrides the argument: "Gold" is bound whatever the caller passed, while an id that is no
    // currency's name is not.
    key.IsAccountBound = std::ranges::any_of(fbs::item::EnumValuesCurrencyType(), [&](CurrencyType currency) {
      return currency != CurrencyType::CustomCurrency && key.Id == fbs::item::EnumNameCurrencyType(currency);
    });
  }
  if (!metadata) return key;
  // The pet's own stack id goes first; that of a numbered edition only fills the gap.
  if (key.StackId.empty()) key.StackId = metadata->StackId();
  key.SetId = metadata->SetId();
  if (metadata->NFTData) {
    key.TokenId = metadata->NFTData->TokenId;
    key.ContractId = metadata->NFTData->Contract.value_or("");
  }
  return key;
}

ItemKey ItemKey::Make(const CurrencyCost& cost) {
  return Make(ItemType::Currency, cost.CurrencyId(), false, nullptr);
}

std::string ItemKey::ToString() const {
  // Set, token and contract are left out, so different keys may print the same. An unbound "a" in
  // stack "b" without a type gives "a-b ()".
  return fmt::format("{}{}{}{} ({})", IsAccountBound ? "@" : "", Id, StackId.empty() ? "" : "-", StackId,
                     Type ? NameOf(*Type) : "");
}

}  // namespace Vaziza

size_t std::hash<Vaziza::ItemKey>::operator()(const Vaziza::ItemKey& key) const noexcept {
  // No type counts as -1, to keep it apart from the real ones.
  size_t hash = key.IsAccountBound * 37 + static_cast<size_t>(key.Type.value_or(Vaziza::ItemType(-1)));
  for (auto* text : {&key.Id, &key.StackId, &key.SetId, &key.TokenId, &key.ContractId}) {
    hash = hash * 0x9E3779B97F4A7C15 ^ std::hash<std::string>()(*text);
  }
  return hash;
}
