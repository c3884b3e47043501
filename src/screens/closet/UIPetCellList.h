/*
 * Declares a pet's cell and the list that binds such cells from its own vector of pets.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class PetItem;
}

namespace Vaziza::UI {

class UIButton;
class UICollection;
class UICollectionCells;
struct Wardrobe;

class UIPetCell : public UIView {
  VIEW(UIPetCell)

 public:
  void BindPet(const Ref<PetItem>& pet, const Ref<Wardrobe>& wardrobe);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _name);
  BIND(VisualElement, _nft);
};

// The user's pets. One walks along, and can be dressed.
class UIPetCellList : public UIView {
  VIEW(UIPetCellList)

 public:
  static Ref<UIPetCellList> Instantiate(Ref<Wardrobe> wardrobe);
  void Reset() override;

 protected:
  void OnDisplayBegin() override;

 private:
  // Gathers the pets again and then calls UpdateWorn, which alone is enough when only the worn pet
  // changes.
  void UpdatePets();
  void UpdateWorn();
  Ref<PetItem> WornPet() const;

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _petGrid);
  BIND(UIButton, _editPetLookButton);
  Ref<Wardrobe> _wardrobe;
  // Hidden pets and those the filter drops are already gone; a cell's index is a place in here.
  std::vector<Ref<PetItem>> _pets;
};

}  // namespace Vaziza::UI
