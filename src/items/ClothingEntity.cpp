/*
 * Carries a worn piece of clothing between the wire, the items of the user and the outfits.
 * Reading and the two Of functions build entities, Serialize writes them back, and Key and
 * Descriptor lead from an entity to its stack and to what is known of it. Hashing and equality
 * cover the same five fields, so a new field belongs in both of them as well as in Read and
 * Serialize.
 */
#include "items/ClothingEntity.h"

#include "core/HashBuilder.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "net/WireBuilder.h"
#include "net/WireRead.h"

namespace Vaziza {

ClothingEntity ClothingEntity::Read(const fbs::clothing::ClothingEntity& table) {
  return {flatbuffers::GetString(table.descriptor_id()), table.active_palette(), table.account_bound(),
          ItemMetaData::Read(table.metadata()), table.selected_style()};
}

std::vector<ClothingEntity> ClothingEntity::Read(const fbs::clothing::ClothingEntityList* list) {
  std::vector<ClothingEntity> entities;
  // A missing list is passed on as a null vector and is never dereferenced here.
  for (auto* table : Entries(list ? list->entities() : nullptr)) entities.push_back(Read(*table));
  return entities;
}

ClothingEntity ClothingEntity::Of(const ClothingItem& item, Vaziza::ColorId color) {
  return {item.DescriptorId(), color, item.IsAccountBound(), item.Metadata(), item.StyleIndex};
}

ClothingEntity ClothingEntity::Of(const GameItem& item, uint32_t styleIndex) {
  // The colour is NotChosen, not the Default that a fresh entity starts with.
  return {item.Id, Vaziza::ColorId::NotChosen, item.IsAccountBound, item.Metadata, styleIndex};
}

flatbuffers::Offset<fbs::clothing::ClothingEntity> ClothingEntity::Serialize(WireBuilder& builder) const {
  // FlatBuffers can't nest: the text and the metadata must be finished before the table that
  // refers to them is begun. Without metadata the offset is null and the field is left out.
  const auto id = builder.Text(DescriptorId);
  const auto metadata = Metadata ? Metadata->Serialize(builder) : flatbuffers::Offset<fbs::item::ItemMetadata>();
  return fbs::clothing::CreateClothingEntity(builder, id, 0, static_cast<int8_t>(ColorId.Raw), IsAccountBound, metadata,
                                             StyleIndex);
}

flatbuffers::Offset<fbs::clothing::ClothingEntityList> ClothingEntity::Serialize(
    std::span<const ClothingEntity> entities, WireBuilder& builder) {
  std::vector<flatbuffers::Offset<fbs::clothing::ClothingEntity>> tables;
  for (auto& entity : entities) tables.push_back(entity.Serialize(builder));
  return fbs::clothing::CreateClothingEntityList(builder, builder->CreateVector(tables));
}

ItemKey ClothingEntity::Key() const {
  // Colour and style are no part of the key, so a red and a blue wearing of the same dress lead to
  // one stack.
  return ItemKey::Make(ItemType::Clothing, DescriptorId, IsAccountBound, Metadata.get());
}

Ref<const ClothingDescriptor> ClothingEntity::Descriptor() const {
  return FindDescriptor<ClothingDescriptor>(DescriptorId);
}

ClothingEntity ClothingEntity::WithColor(Vaziza::ColorId color) const {
  auto copy = *this;
  copy.ColorId = color;
  return copy;
}

void ClothingEntity::AddTo(HashBuilder& hash) const {
  hash.AddString(DescriptorId).AddInt(ColorId).AddBool(IsAccountBound).AddUInt(StyleIndex);
  if (Metadata) Metadata->AddTo(hash);
}

bool operator==(const ClothingEntity& a, const ClothingEntity& b) {
  // Metadata goes through AreEqual, because == on two Refs would compare only the pointers.
  return a.DescriptorId == b.DescriptorId && a.ColorId == b.ColorId && a.IsAccountBound == b.IsAccountBound &&
         a.StyleIndex == b.StyleIndex && AreEqual(a.Metadata, b.Metadata);
}

std::vector<ClothingEntityDescriptor> WithDescriptors(std::span<const ClothingEntity> entities) {
  std::vector<ClothingEntityDescriptor> known;
  for (auto& entity : entities) {
    // Order is kept but gaps are closed: of three entities whose second is unknown, the third ends
    // up at index 1. Don't match the result to the input by index.
    if (auto descriptor = entity.Descriptor()) known.push_back({entity, std::move(descriptor)});
  }
  return known;
}

}  // namespace Vaziza
