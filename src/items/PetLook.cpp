/*
 * Keeps the pet as it was last saved beside a copy that Toggle changes, and works out what to save
 * by comparing the two. Update replaces both sides and can carry the open changes over to the
 * newer pet. SaveAsync relies on that between its two requests.
 */
#include "items/PetLook.h"

#include "avatar/CharacterInventoryItem.h"
#include "items/InventoryManager.h"

namespace Vaziza {

PetLook::PetLook(Ref<PetItem> pet) { Update(std::move(pet), false); }

Ref<const PetEntity> PetLook::Entity() const {
  // The info is copied, as Toggle changes _info in place and would change the entity with it.
  return std::make_shared<PetEntity>(_saved->DescriptorId(), std::make_shared<PetInfo>(*_info), _saved->Metadata(),
                                     _saved->IsAccountBound());
}

PetLook::Pieces PetLook::Known(const std::function<bool(const CharacterInventoryItem&)>& condition) const {
  Pieces found;
  for (auto* pieces : {&_own, &_eligible}) {
    for (auto& piece : *pieces) {
      if (condition(*piece)) found.push_back(piece);
    }
  }
  return found;
}

PetLook::Pieces PetLook::ToPutOn() const {
  return Known([this](auto& piece) { return IsWorn(piece) && !_savedInfo->IsEquipped(piece); });
}

PetLook::Pieces PetLook::ToTakeOff() const {
  return Known([this](auto& piece) { return !IsWorn(piece) && _savedInfo->IsEquipped(piece); });
}

PetLook::Pieces PetLook::ToBind() const {
  Pieces pieces;
  std::ranges::copy_if(_eligible, std::back_inserter(pieces), [this](auto& piece) { return IsWorn(*piece); });
  return pieces;
}

bool PetLook::Toggle(const Piece& piece) {
  if (IsWorn(*piece)) {
    _info->UnequipItem(*piece);
  } else {
    const auto nametag = piece->IsNametag() ? _info->EquippedNametag() : nullptr;
    // A nametag that replaces another needs no room, so it goes on even at the limit; the first
    // one needs a free place like any piece.
    if (!nametag && std::ssize(_info->Equipped) >= InventoryManager::PetInventoryEquipLimit) return false;
    if (nametag) _info->UnequipItem(*nametag);
    _info->EquipItem(*piece);
  }
  Changed.Send();
  return true;
}

void PetLook::Update(Ref<PetItem> newest, bool keepChanges) {
  // Worked out before the fields below are replaced, as both compare with the former saved look.
  const auto on = keepChanges ? ToPutOn() : Pieces(), off = keepChanges ? ToTakeOff() : Pieces();
  _saved = std::move(newest);
  _savedInfo = _saved->Info ? _saved->Info : std::make_shared<const PetInfo>();
  _info = std::make_shared<PetInfo>(*_savedInfo);
  for (auto& piece : off) _info->UnequipItem(*piece);
  for (auto& piece : on) {
    // Saved {a, b}, with a taken off and c put on, and a newest of {a, b, d} give {b, c, d}. The
    // newest may have the piece on already.
    if (!IsWorn(*piece)) _info->EquipItem(*piece);
  }
  // Taken from the saved look, so a piece that is taken off stays in the list and can be put on
  // again.
  _own = _savedInfo->GetAllInventoryItems();
  std::ranges::stable_sort(_own, [this](auto& a, auto& b) { return _savedInfo->ComesBefore(*a, *b); });
  const auto* inventory = InventoryManager::Instance();
  _eligible = inventory ? inventory->GetCharacterEligibleItems(*_saved) : Pieces();
  Changed.Send();
}

// What is taken off goes first: then there is room for the rest. What the servers did not get to is still a change.
Task<> PetLook::SaveAsync() {
  auto& inventory = *InventoryManager::Instance();
  if (const auto off = ToTakeOff(); !off.empty()) {
    Update(co_await inventory.UpdatePetInventoryAsync(_saved, off, {}, {}), true);
  }
  // Compared with the pet from the first answer, if there was one.
  const auto on = ToPutOn();
  if (on.empty()) co_return;
  Update(co_await inventory.UpdatePetInventoryAsync(_saved, {}, on, ToBind()), false);
}

}  // namespace Vaziza
