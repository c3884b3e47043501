#pragma once
#include "items/GameItem.h"

// What happens to rewards while they are shown.
namespace Vaziza::Signals {

struct ItemsSwapped {
  std::vector<Ref<const GameItem>> Rewards;  // in place of the others, one for one
};
struct ItemSwapDismissed {};
struct ItemSwapFailed {};
struct GiftExchanged {};
struct ContainerHatched {
  Ref<const GameItem> Container, HatchedItem;
};
struct PetRenamed {
  Ref<const GameItem> Pet;
};
struct PetRenameSkipped {
  Ref<const GameItem> Pet;
};

}  // namespace Vaziza::Signals
