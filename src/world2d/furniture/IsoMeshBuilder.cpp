/*
 * Computes the corners of pictures that face the camera, and the points where things on a tile are
 * drawn. Height becomes a shift along the camera's up axis, while order on a tile becomes a shift
 * along its view axis. Both kinds of result measure depth in parts of _tile, which lets avatars
 * fall between the back and top pictures of a tile.
 */
#include "world2d/furniture/IsoMeshBuilder.h"

#include "core/Constants.h"
#include "engine/graphics/Mesh.h"
#include "world2d/AvatarManager.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr float TileDepth = 0.4999245f;

float HeightShare(float height) { return std::clamp(height, 0.0f, 100.0f) / 100; }
// Falls from 0.1 on the floor to 0 at a height of 100, so what stands higher is nearer; 50 gives
// 0.05.
float HeightDepth(float height) { return (1 - HeightShare(height)) * 0.1f; }

}  // namespace

IsoMeshBuilder::IsoMeshBuilder(Quaternion camera)
    : _right(camera * Vector3{1, 0, 0}), _up(camera * Vector3{0, 1, 0}), _forward(camera * Vector3{0, 0, 1}),
      _tile(_forward * Dot(_forward, {TileDepth, 0, TileDepth})) {}

Vector3 IsoMeshBuilder::CalculateHeightDepthOffset(float height) const {
  return _forward * (0.1f * HeightShare(height));
}
// The part of a vertical rise that lies along the up axis: if _up.y is 0.8, a height of 2 moves
// 1.6.
Vector3 IsoMeshBuilder::CalculateIsoHeightOffset(float height) const { return _up * (_up.y * height); }

std::array<Engine::MeshVertex, 4> IsoMeshBuilder::CornersOf(const IsoPicture& picture, Vector2 atlasSize) const {
  const Rect& rect = picture.atlasRect;
  const float grown = picture.extrusionPixels * Constants::PixelToWorldUnits;
  const Vector2 size = rect.Size() * (Constants::PixelToWorldUnits * picture.scale);
  float left = picture.pivot.x * size.x, right = size.x - left;
  const float up = picture.pivot.y * size.y, down = size.y - up;
  Vector2 low = rect.Min(), high = rect.Max();
  // Mirrors around the pivot: with a width of 2 and a pivot at 0.25, left and right change from
  // 0.5 and 1.5 to 1.5 and 0.5, and the texture is read from the other side.
  if (picture.isMirrored) {
    std::swap(left, right);
    std::swap(low.x, high.x);
  }
  const Vector3 depth = _tile * (picture.isTop ? 0.1f : 1);  // people on the tile stand between the two
  auto corner = [&](float x, float y, float u, float v) {
    return Engine::MeshVertex{depth + _right * x + _up * y, {u / atlasSize.x, v / atlasSize.y}};
  };
  // The order of the corners must fit Triangles. Upper corners take low.y, because the first row
  // is the top one.
  return {corner(-left - grown, -down - grown, low.x, high.y), corner(-left - grown, up + grown, low.x, low.y),
          corner(right + grown, up + grown, high.x, low.y), corner(right + grown, -down - grown, high.x, high.y)};
}

Ref<Engine::Mesh> IsoMeshBuilder::CreateIso2DMesh(const IsoPicture& picture, Vector2Int atlasSize) const {
  return Engine::Mesh::Create(CornersOf(picture, {float(atlasSize.x), float(atlasSize.y)}), Triangles,
                              Engine::CpuCopy::Keep);
}

Vector3 IsoMeshBuilder::Convert3DPositionToTilePlanePosition(Vector3 position, float unitDepthNudge) const {
  const float edge = AvatarManager::TileEdgePromotionOffset();
  // The distance along the view to the corner of the tile; adding it below gives all positions on
  // a tile the same starting depth.
  const float toCorner = Dot(_forward, {std::floor(position.x - edge) - position.x, 0,
                                        std::floor(position.z - edge) - position.z});
  // Who stands farther back on a tile is hidden by those before them.
  constexpr float diagonal = 1.414f, mostOfATile = 0.6499999f, limit = 0.79999995f;
  // At most 0.05 + 0.1 + 0.65 = 0.8. With the 0.1 added below this stays from 0.1 to 0.9 of _tile,
  // between top pictures at 0.1 and the others at 1.
  const float within = unitDepthNudge * 0.05f + HeightDepth(position.y) +
                       std::min(std::abs(toCorner), diagonal) / diagonal * mostOfATile;
  return Vector3{position.x, 0, position.z} + _forward * toCorner + CalculateIsoHeightOffset(position.y) +
         _tile * (std::clamp(within, 0.0f, limit) + 0.1f);
}

}  // namespace Vaziza::VirtualWorld
