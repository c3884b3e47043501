#pragma once
#include "items/GameItem.h"

namespace Vaziza::Shop {

// What somebody gets, in the order in which it is shown.
using Rewards = std::vector<Ref<const GameItem>>;

Rewards ReadRewards(const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>* tables);
Rewards Join(std::initializer_list<const Rewards*> parts);  // none is empty
bool HasSimilar(const Rewards& rewards, const GameItem& reward);  // as much of the same type

}  // namespace Vaziza::Shop
