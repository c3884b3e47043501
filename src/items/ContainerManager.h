#pragma once
#include "items/IContainers.h"
#include "items/Spending.h"

namespace Vaziza {

class ContainerManager final : public ModuleOf<ContainerManager, IContainers> {
 public:
  Task<Opened> UseContainerAsync(Ref<const GameItem> container, std::optional<std::string> giftToUserId) override;

 private:
  Spending _spending;
};

}  // namespace Vaziza
