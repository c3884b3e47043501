#pragma once
#include "items/GameItem.h"

// What happens to rewards while they are shown.
namespace Vaziza::Signals {

struct ItemsSwapped {
  std::vector<Ref<const GameItem>> Rewards;  // in place of the others, one for one
};
struct ItemSwapDismissed {};
struct ItemSwapFailed {};
struct ItemSwappingStarted {};  // nothing that shows them may close now
struct ItemSwappingFinished {};
struct GiftExchanged {};
struct GiftSent {
  std::string UserId;  // who gets it
};
struct ContainerHatched {
  Ref<const GameItem> Container, HatchedItem;
};
struct PetRenamed {
  std::string StackId, NewName;
  Ref<const GameItem> RenamedItem;
};
struct PetRenameSkipped {
  Ref<const GameItem> PetItem;
};

}  // namespace Vaziza::Signals
