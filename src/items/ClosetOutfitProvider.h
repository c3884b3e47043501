#pragma once
#include "avatar/Outfit.h"
#include "core/UndoStack.h"

namespace Vaziza {

class CharacterInventoryItem;

// The outfit that is edited during one visit to the closet. What its pet puts on and takes off can be undone; the pet
// of the inventory stays as it is.
class ClosetOutfitProvider {
 public:
  explicit ClosetOutfitProvider(const Outfit& outfit);

  Event<> PetOutfitUpdated, UndoRedoChanged;

  const Ref<const PetEntity>& Pet() const { return _outfit.Pet(); }
  void SetPetEntity(const Ref<const PetEntity>& pet);  // the same one, as it is now
  bool IsUsingPetItem(const CharacterInventoryItem& item) const;
  void SelectPetInventoryItem(Ref<CharacterInventoryItem> item);  // on or off; only one nametag is worn
  bool IsPetInventoryOpen() const { return _isPetInventoryOpen; }
  void SetPetInventoryOpen(bool isOpen);  // once it is closed its steps are forgotten

  bool HasUndo() const;  // while the inventory of the pet is open only its steps count
  void Undo();
  void UndoAll();

 private:
  friend class PetOutfitUndoCommand;
  void Change(const Ref<CharacterInventoryItem>& on, const Ref<CharacterInventoryItem>& off);

  Outfit _outfit;
  Design::UndoStack _steps;
  bool _isPetInventoryOpen = false;
};

}  // namespace Vaziza
