/*
 * Makes items for a pet's clothes from entities or wire tables, and turns them back into both.
 * Read and Find share one path, so a piece without a known descriptor gives null in either case,
 * and callers have to check.
 */
#include "avatar/CharacterInventoryItem.h"

#include "core/Log.h"
#include "items/ClothingEntity.h"
#include "net/WireBuilder.h"

namespace Vaziza {

CharacterInventoryItem::CharacterInventoryItem(Ref<const ClothingDescriptor> descriptor, const ClothingEntity& piece,
                                               bool isEquipped, bool isCharacterBound)
    : ClothingItem(std::move(descriptor), {.IsAccountBound = piece.IsAccountBound, .Metadata = piece.Metadata}),
      Equipped(isEquipped),
      IsCharacterBound(isCharacterBound) {
  // Entity() reads the colour from here again, so a change of it shows in the next entity.
  ActivePalette = piece.ColorId;
  IsInRemoteInventory = false;
}

Ref<CharacterInventoryItem> CharacterInventoryItem::Find(const ClothingEntity& piece, bool isEquipped,
                                                         bool isCharacterBound) {
  if (auto descriptor = piece.Descriptor()) {
    return std::make_shared<CharacterInventoryItem>(std::move(descriptor), piece, isEquipped, isCharacterBound);
  }
  Log::Warning("Missing pet clothing descriptor: {}", piece.DescriptorId);
  return nullptr;
}

Ref<CharacterInventoryItem> CharacterInventoryItem::Read(const fbs::character::CharacterInventoryItem& table) {
  const ClothingEntity piece{flatbuffers::GetString(table.descriptor_id()), table.active_palette(),
                             table.account_bound(), ItemMetaData::Read(table.metadata())};
  return Find(piece, table.equipped(), table.character_bound());
}

flatbuffers::Offset<fbs::character::CharacterInventoryItem> CharacterInventoryItem::Serialize(
    WireBuilder& builder) const {
  // Text and metadata are written first: FlatBuffers can't nest them in a table that has been
  // started.
  const auto id = builder.Text(DescriptorId());
  // A zero offset leaves the field out.
  const auto metadata = Metadata() ? Metadata()->Serialize(builder) : flatbuffers::Offset<fbs::item::ItemMetadata>();
  // The colour travels as one signed byte, so it has to lie between -128 and 127; negative values
  // fit as well.
  return fbs::character::CreateCharacterInventoryItem(builder, id, static_cast<int8_t>(ActivePalette.Raw), Equipped,
                                                      IsCharacterBound, IsAccountBound(), metadata);
}

ClothingEntity CharacterInventoryItem::Entity() const { return ClothingEntity::Of(*this, ActivePalette); }
std::optional<std::string> CharacterInventoryItem::PetName() const { return PetNameOf(Metadata().get()); }

}  // namespace Vaziza
