#pragma once
#include "avatar/ColorId.h"
#include "items/ItemMetaData.h"

namespace Vaziza {

class ClothingItem;
class GameItem;
struct ClothingDescriptor;
struct ItemKey;

// A piece of clothing as somebody wears it: what outfits are made of.
struct ClothingEntity {
  std::string DescriptorId{};
  Vaziza::ColorId ColorId = Vaziza::ColorId::Default;
  bool IsAccountBound = false;
  Ref<const ItemMetaData> Metadata{};
  uint32_t StyleIndex = 0;

  static ClothingEntity Read(const fbs::clothing::ClothingEntity& table);
  static std::vector<ClothingEntity> Read(const fbs::clothing::ClothingEntityList* list);
  static ClothingEntity Of(const ClothingItem& item, Vaziza::ColorId color);
  static ClothingEntity Of(const GameItem& item, uint32_t styleIndex = 0);
  flatbuffers::Offset<fbs::clothing::ClothingEntity> Serialize(WireBuilder& builder) const;
  static flatbuffers::Offset<fbs::clothing::ClothingEntityList> Serialize(std::span<const ClothingEntity> entities,
                                                                          WireBuilder& builder);

  ItemKey Key() const;  // of the stack that it is from
  Ref<const ClothingDescriptor> Descriptor() const;  // none: not here
  ClothingEntity WithColor(Vaziza::ColorId color) const;
  void AddTo(HashBuilder& hash) const;
  friend bool operator==(const ClothingEntity& a, const ClothingEntity& b);
};

// With what is known of them; those whose descriptors are not here are left out.
struct ClothingEntityDescriptor {
  ClothingEntity Entity;
  Ref<const ClothingDescriptor> Descriptor;
};
std::vector<ClothingEntityDescriptor> WithDescriptors(std::span<const ClothingEntity> entities);

}  // namespace Vaziza
