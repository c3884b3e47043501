#pragma once
#include "content/ImageAsset.h"
#include "core/ObjectId.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::VirtualWorld {

// What all furniture has in common, and pictures of single pieces.
class FurnitureManager final : public ModuleOf<FurnitureManager> {
 public:
  float floorExtrusionPixels = 4;       // by which floor pieces grow over their edges
  float flatFurnitureThreshold = 0.02f;  // what is lower than this lies so high over the floor
  std::string previewRoom = "scenes/FurniturePreview";

  static float FloorExtrusionPixels() { return Settings().floorExtrusionPixels; }
  static float FlatFurnitureThreshold() { return Settings().flatFurnitureThreshold; }

  struct Picture {
    std::string State{VirtualWorld::FurnitureState::Default};
    IsoDirection Direction = IsoDirection::FrontRight;
    bool IsAnimated = false;  // it goes on living as long as somebody has the picture
  };
  static ObjectId GetImageCacheId(const FurnitureDescriptor& descriptor, const Picture& picture = {});
  Ref<ImageAsset> TryGetImage(const FurnitureDescriptor& descriptor, const Picture& picture = {}) const;
  Task<Ref<ImageAsset>> LoadImageAsync(Ref<const FurnitureDescriptor> descriptor, Picture picture = {});

  void ReadFields(Engine::DataReader& fields) override;

 private:
  static const FurnitureManager& Settings();
};

}  // namespace Vaziza::VirtualWorld
