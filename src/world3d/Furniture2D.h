#pragma once
#include "world2d/furniture/FurnitureAsset.h"

namespace Vaziza {

// Isometric furniture as scripts of worlds know it.
struct FurniturePart2D {
  std::string DescriptorId{};  // of the kind whose pictures have it
  Ref<const VirtualWorld::FurniturePart> Part{};
};

struct FurnitureState2D {
  Ref<const VirtualWorld::FurnitureState> State{};
  std::vector<Ref<FurniturePart2D>> Parts{};
};

// One kind. It has nothing but its name until it is loaded; what is loaded is another object.
struct Furniture2D {
  Furniture2D(std::string descriptorId) : DescriptorId(std::move(descriptorId)) {}
  explicit Furniture2D(const Ref<const VirtualWorld::FurnitureAsset>& asset);

  const std::string DescriptorId;
  Ref<const VirtualWorld::FurnitureAsset> Asset;
  std::vector<Ref<FurnitureState2D>> States;
  std::vector<int> Directions;  // from which it can be seen
  std::vector<Ref<Furniture2D>> ChildAssets;
};

}  // namespace Vaziza
