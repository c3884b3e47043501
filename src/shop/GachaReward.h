#pragma once
#include "items/GameItem.h"

namespace Vaziza::Shop {

// What a gacha may give, or has given.
struct GachaReward {
  Ref<const GameItem> Item;
  bool IsFeatured = false;
  bool IsWished = false;  // the user hopes for it
  bool IsWon = false;     // the user has it already

  void SetIsWon(bool isWon) {  // also on the item, for those who see nothing else
    IsWon = isWon;
    auto item = std::make_shared<GameItem>(*Item);
    item->IsWon = isWon;
    Item = std::move(item);
  }
};

}  // namespace Vaziza::Shop
