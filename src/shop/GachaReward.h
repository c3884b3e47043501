#pragma once
#include "items/GameItem.h"

namespace Vaziza::Shop {

// What a gacha may give, or has given.
struct GachaReward {
  Ref<const GameItem> Item;
  bool IsFeatured = false;
  bool IsWished = false;  // the user hopes for it
  bool IsWon = false;     // the user has it already
};

}  // namespace Vaziza::Shop
