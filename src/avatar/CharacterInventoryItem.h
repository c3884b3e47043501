#pragma once
#include "items/ClothingItem.h"

namespace Vaziza {

class WireBuilder;
struct ClothingEntity;

// A piece of clothing that a pet has, or could have.
class CharacterInventoryItem final : public ClothingItem {
 public:
  CharacterInventoryItem(Ref<const ClothingDescriptor> descriptor, const ClothingEntity& piece, bool isEquipped,
                         bool isCharacterBound);
  // None, with a line in the log, if nothing is known of the piece.
  static Ref<CharacterInventoryItem> Find(const ClothingEntity& piece, bool isEquipped, bool isCharacterBound);
  static Ref<CharacterInventoryItem> Read(const fbs::character::CharacterInventoryItem& table);
  flatbuffers::Offset<fbs::character::CharacterInventoryItem> Serialize(WireBuilder& builder) const;

  ClothingEntity Entity() const;  // as the pet wears it
  std::optional<std::string> PetName() const;
  bool IsNametag() const { return Descriptor()->ClothingType == Vaziza::ClothingType::Nametag; }
  bool IsUnusedNametag() const { return IsNametag() && PetName().value_or("").empty(); }
  friend bool operator==(const CharacterInventoryItem& a, const CharacterInventoryItem& b) {
    return a.Key() == b.Key() && a.PetName() == b.PetName();
  }

  bool Equipped, IsCharacterBound;  // to the pet: it can't go back to the user
};

}  // namespace Vaziza
