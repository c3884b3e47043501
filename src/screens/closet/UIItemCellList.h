#pragma once
#include "items/ClothingType.h"
#include "screens/closet/SeenItems.h"
#include "ui/UIView.h"

namespace Vaziza {
class ClothingItem;
}

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UICollectionLayout;
class UIItemCell;
struct Wardrobe;

Ref<UICollectionLayout> MakeClosetLayout();  // more to a line on wide pages, none larger
// What a cell does in the closet: a tap puts the piece on or takes it off, a long press tells more of it.
void BindToWardrobe(UIItemCell& cell, const Ref<ClothingItem>& item, const Ref<Wardrobe>& wardrobe);

// The clothes of one kind that there are, as the closet's filter leaves them.
class UIItemCellList : public UIView {
  VIEW(UIItemCellList)

 public:
  static Ref<UIItemCellList> Instantiate(Ref<Wardrobe> wardrobe, ClothingGroupType group);
  void Reset() override;

 protected:
  void OnDisplayBegin() override;

 private:
  void UpdateContent();
  void UpdateItems();
  void UpdateWorn();

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _itemGrid);
  Ref<Wardrobe> _wardrobe;
  ClothingGroupType _group = ClothingGroupType::All;
  std::vector<Ref<ClothingItem>> _items, _shown;  // of this page; those that the filter leaves
  SeenItems _seen;
};

}  // namespace Vaziza::UI
