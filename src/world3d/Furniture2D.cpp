/*
 * Wraps a loaded asset, its states, their parts and its child asset in objects for scripts, which
 * point to the asset's data instead of copying it.
 */
#include "world3d/Furniture2D.h"

namespace Vaziza {

Furniture2D::Furniture2D(const Ref<const VirtualWorld::FurnitureAsset>& asset)
    : DescriptorId(asset->Descriptor->Id), Asset(asset) {
  for (auto& state : asset->States) {
    auto& known = States.emplace_back(std::make_shared<FurnitureState2D>(FurnitureState2D{state}));
    for (auto& part : state->Parts) {
      known->Parts.push_back(std::make_shared<FurniturePart2D>(FurniturePart2D{DescriptorId, part}));
    }
    const int direction = int(state->Direction);
    // Each direction is listed once: states facing 4, 2 and 4 give 2, 4.
    if (std::ranges::find(Directions, direction) == Directions.end()) Directions.push_back(direction);
  }
  std::ranges::sort(Directions);
  if (asset->ChildAsset) ChildAssets.push_back(std::make_shared<Furniture2D>(asset->ChildAsset));
}

}  // namespace Vaziza
