/*
 * Finds a furniture picture by the id of its descriptor, at once if everything is at hand,
 * otherwise by waiting for the descriptor and then for the picture.
 */
#include "ui/images/FurnitureImageProvider.h"

#include "items/IDescriptors.h"

namespace Vaziza::UI {

using VirtualWorld::FurnitureManager;

Ref<ImageAsset> FurnitureImageProvider::FindAsset() {
  const auto descriptor = FindDescriptor<FurnitureDescriptor>(_descriptorId);
  auto* manager = FurnitureManager::Instance();
  // Null is no error here: Reload then goes on to LoadAssetAsync.
  return descriptor && manager ? manager->TryGetImage(*descriptor, _picture) : nullptr;
}

Task<Ref<ImageAsset>> FurnitureImageProvider::LoadAssetAsync() {
  auto descriptor = co_await LoadDescriptor<FurnitureDescriptor>(_descriptorId);
  co_return co_await Module::Get<FurnitureManager>().LoadImageAsync(std::move(descriptor), _picture);
}

}  // namespace Vaziza::UI
