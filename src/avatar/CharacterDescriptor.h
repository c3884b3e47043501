#pragma once
#include "items/ItemDescriptor.h"

namespace Vaziza {

// A kind of pet.
struct CharacterDescriptor final : ItemDescriptor {
  static Ref<const CharacterDescriptor> Read(const fbs::character::CharacterDescriptor& table);
  ItemDescriptorType Type() const override { return ItemDescriptorType::Character; }

  std::string ParentId;         // clothes of that kind fit this one too
  std::string IconOverrideURL;  // empty: the icon of all pets
  fbs::character::SkeletonType SkeletonType = fbs::character::SkeletonType::Character;
  uint32_t AssetVersion = 0;  // 0: it has no asset that this client can load
};

}  // namespace Vaziza
