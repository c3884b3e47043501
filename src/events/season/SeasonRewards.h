#pragma once
#include "items/GameItem.h"

// The rewards of many tiers, as one list.
namespace Vaziza {

using GameItemList = std::vector<Ref<const GameItem>>;

// Equal ones are one, with all that there is of them.
GameItemList GroupedBasicRewards(const GameItemList& rewards);
// The same, with money first, then what can be opened, worn and placed; of each kind gold and what is rare first.
GameItemList GroupedRewards(const GameItemList& rewards);

}  // namespace Vaziza
