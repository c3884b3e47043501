#pragma once
#include "ui/UIView.h"

namespace Vaziza::Shop {
class Gacha;
}

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UILabel;

// What may be in a box, one beside the other, and how much of it the user has. A press anywhere shows all of it.
class UIBlindboxGachaRewards : public UIView {
  VIEW(UIBlindboxGachaRewards)

 public:
  void Setup(const Ref<const Shop::Gacha>& gacha, std::function<void()> onPress);

 private:
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  BIND(UILabel, _collectedCountLabel);
  BIND(VisualElement, _newItemsBadge);
  BIND(UILabel, _newItemsBadgeText);
};

}  // namespace Vaziza::UI
