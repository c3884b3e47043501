#pragma once
#include "items/ClothingType.h"
#include "items/ItemDescriptor.h"

namespace Vaziza {

struct LegacyClothingRenderData;

struct ClothingDescriptor final : ItemDescriptor {
  static Ref<const ClothingDescriptor> Read(const fbs::clothing::ClothingDescriptor& table, bool isBuiltIn = false);
  // Of what only this program knows: the sizes of bodies. None: people wear it.
  static Ref<const ClothingDescriptor> MakeLocal(std::string id, std::string name, Vaziza::ClothingType type,
                                                 std::string skeletonId = {});
  ItemDescriptorType Type() const override { return ItemDescriptorType::Clothing; }

  Vaziza::ClothingType ClothingType = Vaziza::ClothingType::Bag;
  fbs::user::Gender Gender = fbs::user::Gender::Unknown;
  std::string CharacterId;       // the skeleton that wears it: "Humanoid" for people, else a pet's
  uint32_t AssetVersion = 0;     // 0: there is no bundle that this client can load
  Ref<const LegacyClothingRenderData> RenderData;  // without a bundle; none: there is no other art either
  uint32_t StyleCount = 1;
  bool IsBuiltIn = false;        // it came with the program
  bool IsHumanoid = true;        // people wear it
  bool RequiresOwnership = true;

  bool IsMultiStyle() const { return StyleCount > 1; }
};

inline bool IsPetClothing(const ItemDescriptor& descriptor) {
  return descriptor.Type() == ItemDescriptorType::Clothing &&
         !static_cast<const ClothingDescriptor&>(descriptor).IsHumanoid;
}

}  // namespace Vaziza
