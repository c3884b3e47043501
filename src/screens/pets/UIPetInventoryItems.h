#pragma once
#include "avatar/Pet.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class GameItem;
}

namespace Vaziza::UI {

class UICollectionCells;
class UIImage;

// What a pet wears, on the page about it. Whose pet it is can dress it from there.
class UIPetInventoryItems : public UIView {
  VIEW(UIPetInventoryItems)

 public:
  void SetUp(const GameItem& pet);  // or something else: then there is nothing
  bool HasPet() const { return _pet != nullptr; }

 protected:
  void Bind() override;

 private:
  static constexpr size_t MostItems = 12;

  BIND(VisualElement, _editLookButton);
  BIND(VisualElement, _seeAllButton);
  BIND(UILabel, _noneLabel);
  BIND(VisualElement, _strip);
  BIND(UICollectionCells, _itemGrid);
  Ref<PetItem> _pet;  // of the user, if they have it
};

// All that a pet has.
class UIPetInventoryDetailedView : public UINavigationView {
  VIEW(UIPetInventoryDetailedView)

 public:
  static Ref<UIPetInventoryDetailedView> Instantiate(const Ref<PetItem>& pet);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _name);
  BIND(UIImage, _typeImage);
  BIND(UILabel, _subName);
  BIND(UICollectionCells, _wearingItemCells);
  BIND(UICollectionCells, _notWearingItemCells);
};

}  // namespace Vaziza::UI
