#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UILabel;

// What is in a set; or, for one piece of a set, the others.
class UIItemInfoSetContents : public UIView {
  VIEW(UIItemInfoSetContents)

 public:
  void SetUp(const ItemInfoConfiguration& about);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _titleLabel);
  BIND(VisualElement, _seeAllButton);
  BIND(UICollectionCells, _cells);
  Ref<const GameItem> _parentSetItem;
  std::vector<ItemKey> _shown;
};

}  // namespace Vaziza::UI
