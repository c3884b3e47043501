#pragma once
#include "items/PetLook.h"
#include "screens/closet/SeenItems.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UICollection;
class UICollectionCells;
class UICollectionProvider;

// Dresses a pet in what it has, and in what its owner would bind to it.
class UIClosetPetInventory : public UIView {
  VIEW(UIClosetPetInventory)

 public:
  static Ref<UIClosetPetInventory> Instantiate(const Ref<PetItem>& pet);

  std::function<void(const PetLook&)> OnLookChanged;
  std::function<void()> OnTouched, OnSaved;
  std::function<void(int count)> OnBound;
  void ForgetCallbacks() override;

  const PetLook& Look() const { return *_look; }
  bool AskToBind(std::function<void()> onLeave = nullptr);  // false: nothing that is tried on would be bound
  void Revert();                                            // whoever leaves drops what was not saved

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  Ref<UICollectionProvider> MakeProvider(const PetLook::Pieces& (PetLook::*pieces)() const);
  void Fill();
  void Refresh();
  void ShowInfo(const PetLook::Piece& piece) const;
  void Press(const PetLook::Piece& piece);
  void Save();
  void SaveNow();

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _petInventoryItemCells);
  BIND(UICollectionCells, _eligibleItemCells);
  BIND(VisualElement, _gradient);
  BIND(UIButton, _savePetLookButton);
  std::unique_ptr<PetLook> _look;
  SeenItems _seen;
  Connection _changes;
};

}  // namespace Vaziza::UI
