#pragma once
#include "core/Module.h"
#include "items/Spending.h"
#include "rooms/directory/WorldProfile.h"

namespace Vaziza {

// What is sold in worlds.
class IWorldProductManager {
 public:
  virtual ~IWorldProductManager() = default;
  virtual Task<std::optional<WorldProduct>> GetWorldProductAsync(std::string worldId, std::string productId) = 0;
  // Whether it was bought. Who can't pay is led to where there is more of that currency.
  virtual Task<bool> BuyWorldProductAsync(PurchasingWorldProduct product, CurrencyCost cost) = 0;
};

class WorldProductManager final : public ModuleOf<WorldProductManager, IWorldProductManager> {
 public:
  Task<std::optional<WorldProduct>> GetWorldProductAsync(std::string worldId, std::string productId) override;
  Task<bool> BuyWorldProductAsync(PurchasingWorldProduct product, CurrencyCost cost) override;

 private:
  Spending _spending;
};

}  // namespace Vaziza
