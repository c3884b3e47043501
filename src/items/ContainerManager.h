/*
 * Opens containers or gives them away: _gifts joins repeated attempts at the same gift, and each
 * request takes its turn in _spending.
 */
#pragma once
#include "items/IContainers.h"
#include "items/Spending.h"

namespace Vaziza {

class ContainerManager final : public ModuleOf<ContainerManager, IContainers> {
 public:
  Task<Opened> UseContainerAsync(Ref<const GameItem> container, std::optional<std::string> giftToUserId) override;

 private:
  Task<Opened> Use(Ref<const GameItem> container, std::optional<std::string> giftToUserId);

  Changes _gifts;  // on their way
  Spending _spending;
};

}  // namespace Vaziza
