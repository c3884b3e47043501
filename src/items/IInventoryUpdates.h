#pragma once
#include "items/CurrencyCost.h"

namespace Vaziza {

class GameItem;

// What answers of the servers mean for the things that the user owns.
class IInventoryUpdates {
 public:
  virtual ~IInventoryUpdates() = default;
  virtual void UpdateWallet(const fbs::user::Wallet& wallet) = 0;
  virtual void Add(const CurrencyCost& amount) = 0;  // below 0: it was spent
  virtual void AddItems(const std::vector<Ref<GameItem>>& items) = 0;
  virtual void RemoveItem(const GameItem& item) = 0;  // all of that stack
};

// With what an answer says, if it says anything.
inline void UpdateWallet(const fbs::user::Wallet* wallet) {
  if (auto* inventory = Module::TryGet<IInventoryUpdates>(); inventory && wallet) inventory->UpdateWallet(*wallet);
}

}  // namespace Vaziza
