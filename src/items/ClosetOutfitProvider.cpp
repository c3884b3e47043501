/*
 * Edits the pet of an outfit through undoable steps. Selecting an item decides what goes on and
 * what comes off, wraps both in a command and hands it to the undo stack; the command calls back
 * into Change, which builds a new pet and puts it into the outfit. Open or closed, the pet
 * inventory decides which steps count for undo.
 */
#include "items/ClosetOutfitProvider.h"

#include "avatar/CharacterInventoryItem.h"
#include "avatar/Pet.h"
#include "items/IInventoryManager.h"
#include "shop/ShopSignals.h"

namespace Vaziza {

// Turns round each time it is applied.
class PetOutfitUndoCommand final : public Design::UndoCommand {
 public:
  PetOutfitUndoCommand(ClosetOutfitProvider& provider, Ref<CharacterInventoryItem> on, Ref<CharacterInventoryItem> off)
      : _provider(provider), _on(std::move(on)), _off(std::move(off)) {}

 protected:
  void Apply() override {
    _provider.Change(_on, _off);
    // After a hat was put on, _on is null and _off is the hat, so the next call takes it off and
    // the one after that puts it on again.
    std::swap(_on, _off);
  }

 private:
  ClosetOutfitProvider& _provider;
  Ref<CharacterInventoryItem> _on, _off;
};

ClosetOutfitProvider::ClosetOutfitProvider(const Outfit& outfit) : _outfit(outfit) {
  const auto* inventory = Pet() ? Module::TryGet<IInventoryManager>() : nullptr;
  if (!inventory) return;
  const auto items = inventory->Items();
  for (auto& item : *items) {
    const auto* pet = dynamic_cast<const PetItem*>(item.get());
    if (pet && pet->Id() == Pet()->Id) SetPetEntity(pet->ToEntity());
  }
}

void ClosetOutfitProvider::SetPetEntity(const Ref<const PetEntity>& pet) {
  if (!pet || !pet->Info || !Pet()) return;
  // Only Info comes from the given pet; descriptor, metadata and binding stay those of the outfit.
  _outfit = _outfit.WithPet(std::make_shared<PetEntity>(Pet()->DescriptorId, pet->Info, Pet()->Metadata,
                                                        Pet()->IsAccountBound));
}

bool ClosetOutfitProvider::IsUsingPetItem(const CharacterInventoryItem& item) const {
  return Pet() && Pet()->Info && Pet()->Info->IsEquipped(item);
}

void ClosetOutfitProvider::SelectPetInventoryItem(Ref<CharacterInventoryItem> item) {
  if (!Pet() || !Pet()->Info) return;
  Ref<CharacterInventoryItem> off;
  // Selecting a worn item moves it to off and leaves on null. A new nametag instead brings the
  // worn one along as off, so one undo restores both.
  if (IsUsingPetItem(*item)) off = std::exchange(item, nullptr);
  else if (item->IsNametag()) off = Pet()->Info->EquippedNametag();
  _steps.Do(std::make_unique<PetOutfitUndoCommand>(*this, std::move(item), std::move(off)));
  UndoRedoChanged.Send();
}

void ClosetOutfitProvider::Change(const Ref<CharacterInventoryItem>& on, const Ref<CharacterInventoryItem>& off) {
  // Info may be shared with the pet of the inventory, so the change is made on a copy. Callers
  // must have checked that there is a pet with Info.
  auto info = std::make_shared<PetInfo>(*Pet()->Info);
  if (on) info->EquipItem(*on);
  if (off) info->UnequipItem(*off);
  // Sent while _outfit still holds the previous pet; listeners that need the new one wait for
  // PetOutfitUpdated.
  Signal::Dispatch(Signals::PetChangedItems{on, off});
  _outfit = _outfit.WithPet(std::make_shared<PetEntity>(Pet()->DescriptorId, std::move(info), Pet()->Metadata,
                                                        Pet()->IsAccountBound));
  PetOutfitUpdated.Send();
}

void ClosetOutfitProvider::SetPetInventoryOpen(bool isOpen) {
  _isPetInventoryOpen = isOpen;
  // Each loop stops at the first step of another kind, so steps made outside the pet inventory
  // survive.
  if (!isOpen) {
    while (dynamic_cast<PetOutfitUndoCommand*>(_steps.RedoTop())) _steps.RemoveTopRedo();
    while (dynamic_cast<PetOutfitUndoCommand*>(_steps.UndoTop())) _steps.RemoveTopUndo();
  }
  UndoRedoChanged.Send();
}

bool ClosetOutfitProvider::HasUndo() const {
  return _isPetInventoryOpen ? dynamic_cast<PetOutfitUndoCommand*>(_steps.UndoTop()) != nullptr : !_steps.IsEmpty();
}

void ClosetOutfitProvider::Undo() {
  if (HasUndo()) _steps.Undo();
  UndoRedoChanged.Send();
}

void ClosetOutfitProvider::UndoAll() {
  while (HasUndo()) Undo();
}

}  // namespace Vaziza
