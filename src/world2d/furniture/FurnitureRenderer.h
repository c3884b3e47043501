#pragma once
#include "base/RectInt.h"
#include "net/Changes.h"
#include "world2d/furniture/FurnitureAsset.h"
#include "world2d/furniture/FurnitureHitMask.h"

namespace Vaziza::Engine {
class Material;
class Texture;
}

namespace Vaziza::VirtualWorld {

// Each kind of furniture brings a texture of its own. This copies what a room needs of them into a few large ones, so
// that hundreds of pieces are drawn together. Copying is done on a worker; what was there before stays until it is
// over.
class FurnitureRenderer {
 public:
  struct Request {
    Ref<const FurnitureAsset> Asset;
    Ref<const FurniturePart> Part;
  };

  // What is known of a picture. The rectangle counts from the first row, which is the top one.
  struct Place {
    Ref<const FurnitureAsset> Asset;
    size_t Atlas = 0;
    RectInt Rect;
    bool IsVisible = true;  // otherwise it can't be tapped either
  };

  Task<> BuildAtlasesAsync(std::vector<Request> requests);  // ends when all of them are there, or can't be read
  Task<> RebuildAtlasesAsync(std::vector<Request> requests);  // the same, and all others go

  // None for pictures that are not there.
  const Place* Find(const FurniturePart& part) const;
  Ref<Engine::Material> GetMaterial(const FurniturePart& part, bool selected) const;  // the same for all of an atlas
  Ref<Engine::Texture> GetTexture(const FurniturePart& part) const;  // of its atlas
  Vector2Int GetAtlasSize(const Place& place) const;
  Ref<const FurnitureHitMask> GetHitMask(const FurniturePart& part) const;

 private:
  struct Atlas {
    Vector2Int size;
    std::vector<uint8_t> pixels;  // until the texture has them
    Ref<const FurnitureHitMask> hitMask;
    std::array<Ref<Engine::Material>, 2> materials;  // the second for what is selected
  };
  struct RenderInfo {
    std::vector<Atlas> atlases;
    std::unordered_map<const FurniturePart*, Place> parts;
  };
  static Task<> Build(std::vector<Request> requests, RenderInfo& info);
  static void Pack(std::vector<Request> requests, int largest, RenderInfo& info);
  static void Upload(RenderInfo& info);

  std::shared_ptr<RenderInfo> _info = std::make_shared<RenderInfo>();
  Changes _builds;
};

}  // namespace Vaziza::VirtualWorld
