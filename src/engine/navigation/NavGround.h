#pragma once
#include <recastnavigation/Recast.h>

#include "engine/navigation/NavigationWorld.h"

namespace Vaziza::Engine {

constexpr int PolygonsOfTile = 1024;  // at most
constexpr int MostTiles = 4096;  // of a surface
constexpr int64_t MostCells = 10'000'000;  // seen from above; two seconds' work, which all cores share
// Comparisons, a second's work or two: floors above each other are compared again and again, and so are the corners of
// a region. A tower or a field of posts would take that many times over.
constexpr int64_t MostOfFloors = 2'000'000'000;
constexpr double MostOfCorners = 3e8;
constexpr float Farthest = 100'000;  // metres

template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, decltype([](T* object) { Free(object); })>;
using CompactField = Owned<rcCompactHeightfield, rcFreeCompactHeightfield>;

inline bool IsPlace(Vector3 v) { return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}) < Farthest; }

// The library has no area 0 on which one can walk.
inline uint8_t ToStored(int area) { return uint8_t(std::clamp(area, 0, 31) + 1); }
inline int FromStored(uint8_t area) { return area - 1; }

struct Voxels {
  float size, height;
  int tile;  // voxels from side to side
  float TileSize() const { return size * float(tile); }
  // The tiles stay as large as they are: all ground of one kind of agent has one grid of them.
  void Resize(float wanted) {
    const float side = TileSize();
    tile = std::clamp(int(std::round(side / wanted)), 16, std::max(tile, 256));
    size = side / float(tile);
  }
};

// The ground of a surface. NavGround.cpp makes it out of triangles (NavMeshSurface::BuildNavMesh), and its tiles into
// polygons; NavigationWorld.cpp keeps those, links them and finds ways there.
struct NavGround {
  struct Tile {  // before it becomes polygons: obstacles are cut out of it again and again
    int x, y;
    CompactField field;
    std::vector<uint8_t> areas;  // without obstacles
  };
  NavBuildSettings settings;
  Voxels voxels;
  std::vector<Tile> tiles;
  int64_t spans = 0;  // cells of all floors
  int layer = -1;     // of its surface in the mesh; below 0: it isn't there
};

// A link that begins in a tile.
struct Crossing {
  Vector3 from, to;
  float radius;
  uint8_t area;  // whose cost it has
  uint16_t flags;
  bool isBidirectional;
  uint32_t id;
};

using FlagOfArea = std::function<uint16_t(int)>;

rcConfig ConfigOf(const NavGround& ground);
// The bytes of a tile as the mesh takes them; none if there is nothing to walk on.
std::span<uint8_t> MakeTile(const NavGround& ground, const NavGround::Tile& tile,
                            std::span<const Crossing> connections,
                            const std::function<void(rcContext&, rcCompactHeightfield&)>& carve,
                            const FlagOfArea& flagOf, double& comparisonsLeft);

}  // namespace Vaziza::Engine
