/*
 * Converts a piece of furniture to and from its wire form and compares pieces by what makes them
 * interchangeable.
 */
#include "world2d/furniture/FurnitureEntity.h"

#include "core/ObjectId.h"
#include "net/WireBuilder.h"

namespace Vaziza {

namespace {

std::string StackIdOf(const FurnitureEntity& entity) {
  return entity.Metadata ? entity.Metadata->StackId() : std::string();
}

}  // namespace

FurnitureEntity FurnitureEntity::Read(const fbs::furniture::FurnitureEntity& table) {
  return {flatbuffers::GetString(table.descriptor_id()), table.account_bound(), ItemMetaData::Read(table.metadata())};
}

flatbuffers::Offset<fbs::furniture::FurnitureEntity> FurnitureEntity::Serialize(WireBuilder& builder) const {
  // Strings and metadata are written first, as FlatBuffers cannot build them while a table is
  // open. The id is new on each call, and Read ignores it.
  const auto id = builder.Text(ObjectId::GenerateNewId().ToString()), descriptor = builder.Text(DescriptorId);
  const auto metadata = Metadata ? Metadata->Serialize(builder) : flatbuffers::Offset<fbs::item::ItemMetadata>();
  return fbs::furniture::CreateFurnitureEntity(builder, id, descriptor, 0, 0, 0, 0, 0, false, 0, 0, IsAccountBound,
                                               metadata);
}

bool operator==(const FurnitureEntity& a, const FurnitureEntity& b) {
  // A piece without metadata equals one whose StackId is empty.
  return a.DescriptorId == b.DescriptorId && a.IsAccountBound == b.IsAccountBound && StackIdOf(a) == StackIdOf(b);
}

}  // namespace Vaziza
