#pragma once
#include "items/IContainers.h"
#include "net/Changes.h"

namespace Vaziza {

class ContainerManager final : public ModuleOf<ContainerManager, IContainers> {
 public:
  Task<Opened> UseContainerAsync(Ref<const GameItem> container, std::optional<std::string> giftToUserId) override;

 private:
  Changes _changes;
};

}  // namespace Vaziza
