/*
 * Two views of sets: one offers those that are owned, the other the pieces of a single one to be
 * worn. Both keep a list of items beside a grid, and the two have to change together.
 */
#pragma once
#include "screens/closet/SeenItems.h"
#include "ui/UIView.h"

namespace Vaziza {
class ClothingItem;
class SetItem;
}

namespace Vaziza::UI {

class UIButton;
class UICollection;
class UICollectionCells;
struct Wardrobe;

std::vector<Ref<SetItem>> FindOwnedSets();  // without hidden ones

// The sets that the user owns.
class UIClosetSetsList : public UIView {
  VIEW(UIClosetSetsList)

 public:
  std::function<void(const Ref<SetItem>&)> OnSetSelected;
  void ForgetCallbacks() override;
  void Reset() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Refresh();

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _setsGrid);
  // Cell n shows entry n, so a new order or length here needs new cells too.
  std::vector<Ref<SetItem>> _items;
};

// The pieces of a set: one by one, or all at once.
class UIClosetSetItemSelector : public UIView {
  VIEW(UIClosetSetItemSelector)

 public:
  static Ref<UIClosetSetItemSelector> Instantiate(Ref<Wardrobe> wardrobe, Ref<SetItem> set);

 protected:
  void OnDisplayBegin() override;

 private:
  void Refresh();
  void UpdateWorn();

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _itemGrid);
  BIND(UIButton, _equipAllButton);
  // Given by Instantiate after the view is made. Until then, being displayed starts neither
  // listening nor filling.
  Ref<Wardrobe> _wardrobe;
  Ref<SetItem> _set;
  std::vector<Ref<ClothingItem>> _items;
  SeenItems _seen;
};

}  // namespace Vaziza::UI
