#pragma once
#include "core/Changes.h"

namespace Vaziza {

class GameItem;

// Opens what holds other items, or gives it away.
class ContainerManager final : public ModuleOf<ContainerManager> {
 public:
  struct Opened {
    std::vector<Ref<GameItem>> Rewards;
    std::vector<std::string> PromptSellItemIds;  // of rewards that the user may want to sell at once
  };
  Task<Opened> UseContainerAsync(Ref<const GameItem> container, std::optional<std::string> giftToUserId = {});

 private:
  Changes _changes;
};

}  // namespace Vaziza
