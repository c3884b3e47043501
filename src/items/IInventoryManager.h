#pragma once
#include "items/CurrencyCost.h"

namespace Vaziza {

class GameItem;

namespace Signals {

struct InventoryUpdated {
  bool Initial = false;  // it has just been loaded
};

}  // namespace Signals

// What the user owns.
class IInventoryManager {
 public:
  virtual ~IInventoryManager() = default;
  virtual int32_t GetItemCount(CurrencyCost::CurrencyType type, const std::string& customCurrencyId) const = 0;
  virtual int32_t GetItemCount(const GameItem& item) const = 0;
};

}  // namespace Vaziza
