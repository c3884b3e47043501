#pragma once
#include "avatar/Pet.h"

namespace Vaziza {

// What a pet wears while somebody dresses it. What has to be saved is the difference to the pet as the servers know it:
// it stays if they refuse, and goes on after a new name.
class PetLook {
 public:
  using Piece = Ref<const CharacterInventoryItem>;
  using Pieces = std::vector<Piece>;

  explicit PetLook(Ref<PetItem> pet);
  const Ref<PetItem>& Saved() const { return _saved; }
  Ref<const PetEntity> Entity() const;  // as it looks now
  Event<> Changed;

  const Pieces& Own() const { return _own; }            // what it wears first
  const Pieces& Eligible() const { return _eligible; }  // of the user, who would bind it to the pet
  bool IsWorn(const CharacterInventoryItem& piece) const { return _info->IsEquipped(piece); }
  bool Toggle(const Piece& piece);  // false: it can't wear more. A nametag takes the place of another.

  bool HasChanges() const { return !ToPutOn().empty() || !ToTakeOff().empty(); }
  Pieces ToPutOn() const;
  Pieces ToTakeOff() const;
  Pieces ToBind() const;  // for good, once it is saved
  Task<> SaveAsync();
  void Revert() { Update(_saved, false); }
  void Update(Ref<PetItem> newest, bool keepChanges);  // the servers, or somebody else, changed it

 private:
  Pieces Known(const std::function<bool(const CharacterInventoryItem&)>& condition) const;

  Ref<PetItem> _saved;
  Ref<const PetInfo> _savedInfo;  // the record changes in place
  Ref<PetInfo> _info;
  Pieces _own, _eligible;
};

}  // namespace Vaziza
