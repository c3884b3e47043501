#pragma once

namespace Vaziza::Engine {
class Mesh;
struct MeshVertex;
}

// How flat pictures make a room. All of them face the camera, which looks down on the floor from one corner without
// perspective: so moving one along the view changes nothing but which of two hides the other. A picture belongs to one
// tile, and stands at the depth of that tile.
namespace Vaziza::VirtualWorld {

// A picture in an atlas, whose first row is the top one.
struct IsoPicture {
  Rect atlasRect{};          // pixels
  Vector2 pivot{};           // that point of the rectangle stands where the picture is; 0..1 from the top left
  float scale = 1;           // of a pixel
  bool isMirrored = false;
  bool isTop = false;        // hides who stands on its tile, instead of being hidden
  float extrusionPixels = 0;  // by which it grows on every side, so that no gap shows beside the next one
};

class IsoMeshBuilder {
 public:
  static constexpr Vector3 IsoPixelsPerUnit{192, 120, 91};

  explicit IsoMeshBuilder(Quaternion camera);

  static constexpr std::array<uint16_t, 6> Triangles{0, 1, 2, 3, 0, 2};
  std::array<Engine::MeshVertex, 4> CornersOf(const IsoPicture& picture, Vector2 atlasSize) const;
  Ref<Engine::Mesh> CreateIso2DMesh(const IsoPicture& picture, Vector2Int atlasSize) const;

  Vector3 CalculateHeightDepthOffset(float height) const;  // how much nearer something is that stands so high
  Vector3 CalculateIsoHeightOffset(float height) const;    // how far it rises in the picture
  // Where something is drawn that stands at a position: a character, a sign. The nudge, of 0 to 1, separates those on
  // one tile.
  Vector3 Convert3DPositionToTilePlanePosition(Vector3 position, float unitDepthNudge) const;

 private:
  Vector3 _right, _up, _forward;
  Vector3 _tile;  // the way across a tile, as far as it leads away from the viewer
};

}  // namespace Vaziza::VirtualWorld
