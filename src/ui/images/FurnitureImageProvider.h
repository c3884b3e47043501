/*
 * Gives ImageProvider one picture of furniture: the base class asks FindAsset first and starts
 * LoadAssetAsync only if that returns null.
 */
#pragma once
#include "ui/images/ImageProvider.h"
#include "world2d/furniture/FurnitureManager.h"

namespace Vaziza::UI {

// A piece of furniture, drawn here: image.Load(std::make_shared<FurnitureImageProvider>(descriptor.Id)).
class FurnitureImageProvider final : public ImageProvider {
 public:
  explicit FurnitureImageProvider(std::string descriptorId, VirtualWorld::FurniturePicture picture = {},
                                  std::optional<ImageMask> mask = {})
      : ImageProvider(mask), _descriptorId(std::move(descriptorId)), _picture(std::move(picture)) {}

 private:
  std::string_view ClassName() const override { return "furniture"; }
  Ref<ImageAsset> FindAsset() override;
  Task<Ref<ImageAsset>> LoadAssetAsync() override;

  // Both are const, so a load that is still running never sees them change; another piece needs a
  // new provider.
  const std::string _descriptorId;
  const VirtualWorld::FurniturePicture _picture;
};

}  // namespace Vaziza::UI
