#pragma once
#include "items/GameItem.h"

namespace Vaziza {

// What can be done at once with items that the user has won.
class IItemShop {
 public:
  virtual ~IItemShop() = default;
  virtual std::optional<CurrencyCost> GetRecyclePrice(const GameItem& item) const = 0;
  // Gives the currency; none if it failed.
  virtual Task<Ref<const GameItem>> RecycleAsync(Ref<const GameItem> item) = 0;
  virtual std::optional<std::string> GiftingUserId() const = 0;  // for whom the user is shopping, if for somebody
  virtual void SetGiftingUserId(std::optional<std::string>) {}    // while they choose a gift
  virtual Task<Ref<const GameItem>> FindOwnedContainerAsync(Ref<const GameItem> item) = 0;  // of that gift; may be none
};

}  // namespace Vaziza
