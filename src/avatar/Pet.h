#pragma once
#include "avatar/CharacterDescriptor.h"
#include "avatar/Outfit.h"
#include "items/Item.h"

namespace Vaziza {

class CharacterInventoryItem;
struct CharacterOutfit;
struct ClothingDescriptor;

// One pet: how it was born, what it is called, what it wears and has. Whoever dresses it changes a copy, and shares
// that once it is done.
class PetInfo {
 public:
  struct DescriptorInfoOverride {  // what this one has other than its kind
    std::optional<std::string> Name{};
    ItemRarity Rarity = ItemRarity::None;
    std::optional<std::string> ThumbnailUrl{}, ImageUrl{};
  };

  static Ref<const PetInfo> Read(const fbs::character::CharacterInfo* table);  // none for none
  flatbuffers::Offset<fbs::character::CharacterInfo> Serialize(WireBuilder& builder) const;

  std::string StackId{};
  std::optional<std::string> Name{}, DefaultName{};
  std::vector<ClothingEntity> Traits{};    // that it was born with
  std::vector<ClothingEntity> Equipped{};  // what was put on first comes first
  std::vector<Ref<const CharacterInventoryItem>> InventoryItems{};
  std::optional<DescriptorInfoOverride> Override{};
  bool CanRename = false;

  Vaziza::Outfit Outfit() const { return Vaziza::Outfit::PrependRequiredClothes(Equipped, Traits); }
  std::optional<ItemRarity> RarityOverride() const;
  std::string DisplayName() const;  // of the nametag that it wears, else the default one
  Ref<CharacterInventoryItem> EquippedNametag() const;
  bool IsEquipped(const CharacterInventoryItem& item) const;
  void EquipItem(const CharacterInventoryItem& item);
  void UnequipItem(const CharacterInventoryItem& item);
  // With what it wears, even if the servers forgot to list that.
  std::vector<Ref<const CharacterInventoryItem>> GetAllInventoryItems() const;
  // What it wears first, then the rarest.
  bool ComesBefore(const CharacterInventoryItem& a, const CharacterInventoryItem& b) const;
};

// A pet that walks along. Never changes.
class PetEntity {
 public:
  PetEntity(std::string descriptorId, Ref<const PetInfo> info, Ref<const ItemMetaData> metadata = nullptr,
            bool isAccountBound = false);
  static Ref<const PetEntity> Read(const fbs::character::CharacterEntity* table);  // none for none
  // If it is the user's, as it is now; none for one of which nothing is told.
  static Ref<const PetEntity> ReadNewest(const fbs::character::CharacterEntity* table);
  flatbuffers::Offset<fbs::character::CharacterEntity> Serialize(WireBuilder& builder) const;
  static flatbuffers::Offset<fbs::character::CharacterEntity> Serialize(const Ref<const PetEntity>& pet,
                                                                        WireBuilder& builder) {  // none for none
    return pet ? pet->Serialize(builder) : flatbuffers::Offset<fbs::character::CharacterEntity>();
  }

  const std::string DescriptorId;
  const Ref<const PetInfo> Info;  // may be none
  const Ref<const ItemMetaData> Metadata;
  const bool IsAccountBound;
  const std::string Id;  // of this one pet
  const Vaziza::Outfit Outfit;
  ItemKey Key() const;
};

Task<std::vector<Ref<const ClothingDescriptor>>> LoadTraits(Ref<const PetInfo> pet);  // none has none

// On the skeleton of its kind. One of which nobody has told what it looks like has the usual clothes.
Task<CharacterOutfit> LoadOutfitAsync(Ref<const PetEntity> pet);

class PetItem final : public ItemOf<CharacterDescriptor> {
 public:
  explicit PetItem(Ref<const CharacterDescriptor> descriptor, ItemStack stack = {}, Ref<const PetInfo> info = nullptr)
      : ItemOf(std::move(descriptor), std::move(stack)), Info(std::move(info)) {}
  static std::vector<Ref<PetItem>> Read(const fbs::character::CharacterItem& table);  // what is bound has its own
  ItemType Type() const override { return ItemType::Pet; }
  ItemRarity Rarity() const override;

  std::string Id() const;  // as the entity's
  Ref<const PetEntity> ToEntity() const;
  bool MatchesClothingItem(const ClothingItem& item) const;  // it fits
  bool HasBoundItem(const ClothingItem& item) const;         // the pet has such a piece already

  Clock::Utc EquippedAt{};
  Ref<const PetInfo> Info;  // may be none

 private:
  std::string PetStackId() const override { return Info ? Info->StackId : std::string(); }
};

}  // namespace Vaziza
