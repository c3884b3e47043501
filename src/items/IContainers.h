#pragma once

namespace Vaziza {

class GameItem;

// Opens what holds other items, or gives it away.
class IContainers {
 public:
  struct Opened {
    std::vector<Ref<const GameItem>> Rewards;
    std::vector<std::string> PromptSellItemIds;  // of rewards that the user may want to sell at once
  };

  virtual ~IContainers() = default;
  // The container leaves the inventory, what was in it takes its place.
  virtual Task<Opened> UseContainerAsync(Ref<const GameItem> container,
                                         std::optional<std::string> giftToUserId = {}) = 0;
};

}  // namespace Vaziza
