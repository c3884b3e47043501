#pragma once
#include "core/ObjectId.h"
#include "items/ClothingEntity.h"
#include "items/ClothingType.h"

namespace Vaziza {

class ClothingItem;
class PetEntity;
class PetItem;

// What an avatar wears: pieces of clothing, what is drawn first comes first, and the pet that walks along. An outfit
// never changes; dressing makes a new one (avatar/OutfitUtils.h).
class Outfit {
 public:
  // `includeFallbacks`: where nothing is worn the skeleton has something of its own.
  explicit Outfit(std::vector<ClothingEntity> clothing = {}, Ref<const PetEntity> pet = nullptr,
                  bool includeFallbacks = true);
  static Outfit FromIds(std::span<const std::string> descriptorIds, bool includeFallbacks = true);
  // A pet that can't be read is left out.
  static Outfit Read(const fbs::clothing::ClothingEntityList* clothing, const fbs::character::CharacterEntity* pet);
  static const Outfit& Default();  // a bare body

  const std::vector<ClothingEntity>& Clothing() const { return _clothing; }
  const Ref<const PetEntity>& Pet() const { return _pet; }
  bool IncludeFallbacks() const { return _includeFallbacks; }
  const ObjectId& Id() const { return _id; }  // a hash of all that is worn: pictures and assets are kept by it
  friend bool operator==(const Outfit& a, const Outfit& b) { return a._id == b._id; }

  bool IsEquipped(const ClothingItem& item) const;
  bool IsEquipped(const PetItem* pet) const;  // none: no pet walks along
  const ClothingEntity* BodySize() const;     // none: the usual one
  // All that has to be known to draw it, the pet's too.
  std::vector<std::string> DescriptorIds() const;

  Outfit WithPet(Ref<const PetEntity> pet) const;
  Outfit WithClothing(std::vector<ClothingEntity> clothing) const;
  Outfit Without(const ClothingEntity& piece) const;  // and without what is linked to it
  Outfit WithoutType(ClothingType type) const;        // and without what is not known
  Outfit WithoutIds(const std::set<std::string>& descriptorIds) const;
  // Pieces that have to be worn come first, unless they are worn already.
  static Outfit PrependRequiredClothes(std::vector<ClothingEntity> clothing, std::span<const ClothingEntity> required);

  // Without the pet: whoever sends one writes it beside.
  flatbuffers::Offset<fbs::clothing::ClothingEntityList> Serialize(WireBuilder& builder) const {
    return ClothingEntity::Serialize(_clothing, builder);
  }

 private:
  std::vector<ClothingEntity> _clothing;
  Ref<const PetEntity> _pet;
  bool _includeFallbacks;
  ObjectId _id;
};

// Chosen at the registration: a new account is bound to what it begins with, or not.
Outfit PreparedForCreateUser(const Outfit& outfit, bool accountBound, bool bodyFleshAccountBound);

}  // namespace Vaziza
