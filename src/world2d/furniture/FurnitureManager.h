#pragma once
#include "content/ImageAsset.h"
#include "core/ObjectId.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::VirtualWorld {

// How a piece is to be seen in a picture.
struct FurniturePicture {
  std::string State{FurnitureState::Default};
  IsoDirection Direction = IsoDirection::FrontRight;
  bool IsAnimated = false;  // it goes on living as long as somebody has the picture
};

// What all furniture has in common, and pictures of single pieces.
class FurnitureManager final : public ModuleOf<FurnitureManager> {
 public:
  float floorExtrusionPixels = 4;       // by which floor pieces grow over their edges
  float flatFurnitureThreshold = 0.02f;  // what is lower than this lies so high over the floor
  std::string previewRoom = "scenes/FurniturePreview";

  static float FloorExtrusionPixels() { return Settings().floorExtrusionPixels; }
  static float FlatFurnitureThreshold() { return Settings().flatFurnitureThreshold; }

  static ObjectId GetImageCacheId(const FurnitureDescriptor& descriptor, const FurniturePicture& picture = {});
  Ref<ImageAsset> TryGetImage(const FurnitureDescriptor& descriptor, const FurniturePicture& picture = {}) const;
  Task<Ref<ImageAsset>> LoadImageAsync(Ref<const FurnitureDescriptor> descriptor, FurniturePicture picture = {});

  void ReadFields(Engine::DataReader& fields) override;

 private:
  static const FurnitureManager& Settings();
};

}  // namespace Vaziza::VirtualWorld
