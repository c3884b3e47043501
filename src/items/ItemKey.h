#pragma once
#include "items/CurrencyCost.h"
#include "items/ItemTypes.h"

namespace Vaziza {

struct ItemMetaData;

// Which stack of the inventory. Two items with equal keys are of the same one.
struct ItemKey {
  std::string Id{};  // of its descriptor
  std::optional<ItemType> Type{};
  std::string StackId{};  // of one pet, or one of a numbered edition
  bool IsAccountBound = false;
  std::string SetId{}, TokenId{}, ContractId{};

  // The one place where keys are made, wherever the item comes from.
  static ItemKey Make(std::optional<ItemType> type, std::string id, bool isAccountBound, const ItemMetaData* metadata,
                      std::string petStackId = {});
  static ItemKey Make(const CurrencyCost& cost);

  std::string ToString() const;  // "@Gold (Currency)": bound to the account
  friend bool operator==(const ItemKey&, const ItemKey&) = default;
};

}  // namespace Vaziza

template <>
struct std::hash<Vaziza::ItemKey> {
  size_t operator()(const Vaziza::ItemKey& key) const noexcept;
};
