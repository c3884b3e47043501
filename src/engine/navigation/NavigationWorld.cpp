#include "engine/navigation/NavigationWorld.h"

#include <thread>

#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/Recast.h>

#include "engine/EngineLog.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/navigation/NavMeshLink.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

namespace {

constexpr int CornersOfPolygon = 6;
constexpr int PolygonsOfTile = 1024;   // at most
constexpr int MostPolygons = 2048;     // of a path
constexpr int MostNodes = 8192;        // looked at to find one: large ground with many things on it needs them
constexpr int MostTiles = 4096;        // of a surface
constexpr int64_t MostCells = 10'000'000;  // seen from above; two seconds' work, which all cores share
constexpr double MostCovered = 1.3 * MostCells;  // by triangles, which may lie on each other
// Comparisons, about a second's work: floors above each other are compared again and again, and so are the corners of a
// region. A tower or a field of posts would take that many times over.
constexpr int64_t MostOfFloors = 1'000'000'000;
constexpr double MostOfCorners = 3e8;
constexpr float CellsAtOnce = 100'000;  // covered before the floors are counted again
// What links and obstacles touch is built anew at once, as long as they don't touch more than so many in every frame.
constexpr int64_t CellsOfAFrame = 1'000'000;
constexpr float Farthest = 100'000;    // metres
constexpr float EndReach = 2;          // how far from the ground a path may begin and end

template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, decltype([](T* object) { Free(object); })>;
using HeightField = Owned<rcHeightfield, rcFreeHeightField>;
using CompactField = Owned<rcCompactHeightfield, rcFreeCompactHeightfield>;
using Contours = Owned<rcContourSet, rcFreeContourSet>;
using PolyMesh = Owned<rcPolyMesh, rcFreePolyMesh>;
using DetailMesh = Owned<rcPolyMeshDetail, rcFreePolyMeshDetail>;

bool IsPlace(Vector3 v) { return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}) < Farthest; }

// The library has no area 0 on which one can walk.
uint8_t ToStored(int area) { return uint8_t(std::clamp(area, 0, 31) + 1); }
int FromStored(uint8_t area) { return area - 1; }
constexpr uint8_t FirstCostlyLink = 33;  // from here on they stand for the costs of single links

// The first error ends the work of all, and reaches the caller.
void ForEachInParallel(size_t count, const std::function<void(size_t)>& work) {
  std::atomic<size_t> next = 0;
  std::exception_ptr error;
  std::once_flag hasFailed;
  const auto run = [&] {
    try {
      for (size_t i; (i = next++) < count;) work(i);
    } catch (...) {
      next = count;
      std::call_once(hasFailed, [&] { error = std::current_exception(); });
    }
  };
  {
    std::vector<std::jthread> threads;
    for (size_t i = 1; i < std::min<size_t>(count, std::thread::hardware_concurrency()); ++i) threads.emplace_back(run);
    run();
  }
  if (error) std::rethrow_exception(error);
}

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

}  // namespace

// A square of the ground before it becomes polygons: obstacles are cut out of it again and again.
struct NavGround {
  struct Tile {
    int x, y;
    CompactField field;
    std::vector<uint8_t> areas;  // without obstacles
  };
  NavBuildSettings settings;
  Voxels voxels;
  std::vector<Tile> tiles;
  int64_t spans = 0;  // cells of all floors
  int layer = -1;  // of its surface in the mesh; below 0: it isn't there
};

namespace {

rcConfig ConfigOf(const NavGround& ground) {
  const auto& agent = ground.settings.agent;
  const auto& voxels = ground.voxels;
  rcConfig config{};
  config.cs = voxels.size;
  config.ch = voxels.height;
  config.walkableSlopeAngle = std::clamp(agent.maxSlope, 0.0f, 89.0f);
  config.walkableHeight = std::max(3, int(std::ceil(agent.height / config.ch)));
  config.walkableClimb = std::max(0, int(std::floor(agent.stepHeight / config.ch)));
  config.walkableRadius = int(std::ceil(agent.radius / config.cs - 0.01f));
  config.maxEdgeLen = int(12 / config.cs);
  config.maxSimplificationError = 1.3f;
  config.minRegionArea = int(std::max(0.0f, ground.settings.minRegionArea) / (config.cs * config.cs));
  config.mergeRegionArea = 400;
  config.maxVertsPerPoly = CornersOfPolygon;
  config.tileSize = voxels.tile;
  config.borderSize = config.walkableRadius + 3;
  config.width = config.height = config.tileSize + config.borderSize * 2;
  // The larger the ground, the fewer places tell how high it lies where it is uneven.
  config.detailSampleDist = config.cs * std::clamp(std::sqrt(float(ground.spans) / 500'000) * 6, 6.0f, 24.0f);
  config.detailSampleMaxError = config.ch;
  return config;
}

int64_t ComparisonsOfFloors(const rcHeightfield& field) {
  int64_t comparisons = 0;
  for (auto* span : std::span(field.spans, size_t(field.width * field.height))) {
    int64_t all = 0, walkable = 0;
    for (; span; span = span->next) {
      ++all;
      walkable += span->area != RC_NULL_AREA;
    }
    comparisons += (all + walkable * walkable) * all;
  }
  return comparisons;
}

Bounds BoundsOf(const NavGeometry& geometry, const int* triangle) {
  Bounds bounds{geometry.corners[size_t(triangle[0])], {}};
  bounds.Encapsulate(geometry.corners[size_t(triangle[1])]);
  bounds.Encapsulate(geometry.corners[size_t(triangle[2])]);
  return bounds;
}

float AreaOf(const NavGeometry& geometry, const int* triangle) {  // from above; less than 0: it looks down
  const auto corner = [&](size_t number) { return geometry.corners[size_t(triangle[number])]; };
  return Cross(corner(1) - corner(0), corner(2) - corner(0)).y / 2;
}

void Rasterize(const NavGeometry& geometry, std::span<const int> indices, const NavGround& ground, Bounds bounds,
               int area, NavGround::Tile& tile, std::atomic<int64_t>& comparisonsLeft) {
  auto config = ConfigOf(ground);
  const float size = ground.voxels.TileSize(), border = float(config.borderSize) * config.cs;
  const float low[] = {float(tile.x) * size - border, bounds.Min().y, float(tile.y) * size - border};
  const float high[] = {float(tile.x + 1) * size + border, bounds.Max().y, float(tile.y + 1) * size + border};
  std::vector<int> near;
  std::vector<float> cells;  // that each covers here, at most
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const auto triangle = BoundsOf(geometry, &indices[i]);
    const auto min = triangle.Min(), max = triangle.Max();
    if (max.x < low[0] || max.z < low[2] || min.x > high[0] || min.z > high[2]) continue;
    near.insert(near.end(), &indices[i], &indices[i] + 3);
    const float width = std::min(max.x, high[0]) - std::max(min.x, low[0]);
    const float depth = std::min(max.z, high[2]) - std::max(min.z, low[2]);
    const float inside = std::min(std::abs(AreaOf(geometry, &indices[i])), width * depth / 2);
    cells.push_back((inside / config.cs + width + depth) / config.cs + 1);
  }
  if (near.empty()) return;
  rcContext context(false);
  HeightField field(rcAllocHeightfield());
  if (!field || !rcCreateHeightfield(&context, *field, config.width, config.height, low, high, config.cs, config.ch))
    return;
  const int count = int(near.size() / 3), corners = int(geometry.corners.size());
  const float* points = &geometry.corners[0].x;
  std::vector<uint8_t> kinds(size_t(count), RC_NULL_AREA);
  rcMarkWalkableTriangles(&context, config.walkableSlopeAngle, points, corners, near.data(), count, kinds.data());
  for (auto& one : kinds) {
    if (one != RC_NULL_AREA) one = area == NavigationWorld::NotWalkable ? RC_NULL_AREA : ToStored(area);
  }
  float covered = 0;
  for (size_t i = 0; i < cells.size(); ++i) {
    if (!rcRasterizeTriangles(&context, points, corners, &near[i * 3], &kinds[i], 1, *field, config.walkableClimb))
      return;
    covered += cells[i];
    if (covered < CellsAtOnce && i + 1 < cells.size()) continue;
    covered = 0;
    if ((comparisonsLeft -= ComparisonsOfFloors(*field)) < 0) return;  // a tower would take long even here
  }
  rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, *field);
  rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *field);
  rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *field);
  CompactField compact(rcAllocCompactHeightfield());
  if (!compact ||
      !rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *field, *compact) ||
      !rcErodeWalkableArea(&context, config.walkableRadius, *compact)) {
    return;
  }
  tile.areas.assign(compact->areas, compact->areas + compact->spanCount);
  tile.field = std::move(compact);
}

// What lies outside of the box is no ground.
void Clip(NavGround::Tile& tile, const Pose& pose, const Bounds& box) {
  if (!tile.field) return;
  const auto& field = *tile.field;
  const auto back = pose.rotation.Inverse();
  for (int place = 0; place < field.width * field.height; ++place) {
    const auto& cell = field.cells[place];
    for (uint32_t i = cell.index; i < cell.index + cell.count; ++i) {
      const Vector3 point{field.bmin[0] + (float(place % field.width) + 0.5f) * field.cs,
                          field.bmin[1] + float(field.spans[i].y) * field.ch,
                          field.bmin[2] + (float(place / field.width) + 0.5f) * field.cs};
      const Vector3 away = back * (point - pose.position) - box.center;
      const bool isInside = std::abs(away.x) <= std::abs(box.extents.x) &&
                            std::abs(away.y) <= std::abs(box.extents.y) && std::abs(away.z) <= std::abs(box.extents.z);
      if (!isInside) tile.areas[i] = RC_NULL_AREA;
    }
  }
}

// Of the edges of a region's holes, which become one with the edge around it. A region without holes has one cell more
// than it has pairs of neighbours, less its squares of four; each hole takes one away.
double ComparisonsOfHoles(const rcCompactHeightfield& field) {
  std::vector<int> pieces(size_t(field.maxRegions) + 1);
  const auto next = [&](int x, int z, int i, int side) {  // in the same region
    const auto& span = field.spans[i];
    const int level = rcGetCon(span, side);
    if (level == RC_NOT_CONNECTED) return -1;
    const int place = x + rcGetDirOffsetX(side) + (z + rcGetDirOffsetY(side)) * field.width;
    const int other = int(field.cells[place].index) + level;
    return field.spans[other].reg == span.reg ? other : -1;
  };
  for (int z = 0; z < field.height; ++z) {
    for (int x = 0; x < field.width; ++x) {
      const auto& cell = field.cells[x + z * field.width];
      for (int i = int(cell.index); i < int(cell.index + cell.count); ++i) {
        const auto region = field.spans[i].reg;
        if (region == 0 || region & RC_BORDER_REG) continue;
        const int right = next(x, z, i, 2), above = next(x, z, i, 1);
        const bool isPair = right >= 0 && above >= 0;
        const bool isSquare = isPair && next(x + 1, z, right, 1) >= 0 && next(x, z + 1, above, 2) >= 0;
        pieces[region] += 1 - (right >= 0) - (above >= 0) + isSquare;
      }
    }
  }
  double comparisons = 0;
  for (int each : pieces) comparisons += 40 * std::pow(std::max(0, 1 - each), 2.0);
  return comparisons;
}

double ComparisonsOfCorners(const rcContourSet& contours) {
  double comparisons = 0;
  int corners = 0;
  for (auto& each : std::span(contours.conts, size_t(contours.nconts))) {
    comparisons += std::pow(each.nverts, 3.0);
    corners += each.nverts;
  }
  return corners > PolygonsOfTile * CornersOfPolygon ? INFINITY : comparisons;  // the mesh wouldn't take them
}

struct Crossing {
  Vector3 from, to;
  float radius;
  uint8_t area;  // whose cost it has
  uint16_t flags;
  bool isBidirectional;
  uint32_t id;
};

using FlagOfArea = std::function<uint16_t(int)>;

// The bytes of a tile as the mesh takes them; none if there is nothing to walk on.
std::span<uint8_t> MakeTile(const NavGround& ground, const NavGround::Tile& tile,
                            std::span<const Crossing> connections,
                            const std::function<void(rcContext&, rcCompactHeightfield&)>& carve,
                            const FlagOfArea& flagOf, double& comparisonsLeft) {
  const auto config = ConfigOf(ground);
  auto& field = *tile.field;
  std::ranges::copy(tile.areas, field.areas);
  rcContext context(false);
  carve(context, field);
  Contours contours(rcAllocContourSet());
  PolyMesh mesh(rcAllocPolyMesh());
  DetailMesh detail(rcAllocPolyMeshDetail());
  const auto take = [&](double comparisons) {
    const bool isTaken = comparisons <= comparisonsLeft;
    if (!isTaken) LogWarning("the ground has too many corners");
    comparisonsLeft -= isTaken ? comparisons : 200.0 * config.width * config.height;  // until here, at least
    return isTaken;
  };
  if (!rcBuildDistanceField(&context, field) ||
      !rcBuildRegions(&context, field, config.borderSize, config.minRegionArea, config.mergeRegionArea) ||
      !take(ComparisonsOfHoles(field)) ||
      !rcBuildContours(&context, field, config.maxSimplificationError, config.maxEdgeLen, *contours) ||
      contours->nconts == 0 || !take(ComparisonsOfCorners(*contours)) ||
      !rcBuildPolyMesh(&context, *contours, config.maxVertsPerPoly, *mesh) ||
      !rcBuildPolyMeshDetail(&context, *mesh, field, config.detailSampleDist, config.detailSampleMaxError, *detail) ||
      mesh->nverts >= 0xffff || mesh->npolys == 0) {
    return {};
  }
  for (int i = 0; i < mesh->npolys; ++i) mesh->flags[i] = flagOf(FromStored(mesh->areas[i]));
  std::vector<float> ends, radii;
  std::vector<uint16_t> flags;
  std::vector<uint8_t> areas, directions;
  std::vector<uint32_t> ids;
  for (auto& connection : connections) {
    for (auto end : {connection.from, connection.to}) ends.insert(ends.end(), {end.x, end.y, end.z});
    radii.push_back(connection.radius);
    flags.push_back(connection.flags);
    areas.push_back(connection.area);
    directions.push_back(connection.isBidirectional ? DT_OFFMESH_CON_BIDIR : 0);
    ids.push_back(connection.id);
  }
  dtNavMeshCreateParams params{};
  params.verts = mesh->verts;
  params.vertCount = mesh->nverts;
  params.polys = mesh->polys;
  params.polyAreas = mesh->areas;
  params.polyFlags = mesh->flags;
  params.polyCount = mesh->npolys;
  params.nvp = mesh->nvp;
  params.detailMeshes = detail->meshes;
  params.detailVerts = detail->verts;
  params.detailVertsCount = detail->nverts;
  params.detailTris = detail->tris;
  params.detailTriCount = detail->ntris;
  params.offMeshConVerts = ends.data();
  params.offMeshConRad = radii.data();
  params.offMeshConFlags = flags.data();
  params.offMeshConAreas = areas.data();
  params.offMeshConDir = directions.data();
  params.offMeshConUserID = ids.data();
  params.offMeshConCount = int(connections.size());
  params.walkableHeight = ground.settings.agent.height;
  params.walkableRadius = ground.settings.agent.radius;
  params.walkableClimb = std::max(ground.settings.agent.stepHeight, config.ch * 2);
  params.tileX = tile.x;
  params.tileY = tile.y;
  params.tileLayer = ground.layer;
  std::copy_n(mesh->bmin, 3, params.bmin);
  std::copy_n(mesh->bmax, 3, params.bmax);
  params.cs = config.cs;
  params.ch = config.ch;
  params.buildBvTree = true;
  uint8_t* data = nullptr;
  int size = 0;
  if (!dtCreateNavMeshData(&params, &data, &size)) return {};
  return {data, size_t(size)};
}

}  // namespace

struct NavigationWorld::State {
  using TileKey = std::tuple<NavGround*, int, int>;
  struct Land {  // of one type of agent
    uint32_t number;  // another one for each: the polygons of all have the same numbers
    Voxels voxels;
    Owned<dtNavMesh, dtFreeNavMesh> mesh{dtAllocNavMesh()};
    Owned<dtNavMeshQuery, dtFreeNavMeshQuery> query{dtAllocNavMeshQuery()};
    std::vector<Ref<NavGround>> grounds;
    std::set<TileKey> outdated;
    std::set<TileKey> touched;  // by links and obstacles: they may have to wait
    TileKey lastInTurn{};
  };
  std::map<int, Land> lands;
  std::vector<int> areas;  // in use: each has a bit among those of a polygon
  std::array<float, 32> costs;
  std::array<float, DT_MAX_AREAS - FirstCostlyLink> linkCosts;
  std::vector<NavMeshAgent*> agents;
  std::vector<NavLink*> links;  // the oldest first, and so by their numbers
  std::vector<NavMeshObstacle*> obstacles;
  uint32_t version = 1, lastLand = 0, lastLink = 0;
  int64_t cellsLeft = MostCells;

  State() {
    costs.fill(1);
    linkCosts.fill(NAN);
  }

  uint16_t FlagOf(int area) {
    auto found = std::ranges::find(areas, area);
    if (found == areas.end()) {
      if (areas.size() == 16) {
        LogWarning("the ground has more than 16 kinds: the last ones are one");
        return 1 << 15;
      }
      areas.push_back(area);
      found = areas.end() - 1;
    }
    return uint16_t(1 << (found - areas.begin()));
  }

  dtQueryFilter Filter(uint32_t mask, const std::map<int, float>* own = nullptr) const {
    dtQueryFilter filter;
    uint16_t flags = 0;
    for (size_t i = 0; i < areas.size(); ++i) flags |= uint16_t((mask >> areas[i] & 1) << i);
    filter.setIncludeFlags(flags);
    for (int area = 0; area < 32; ++area) filter.setAreaCost(ToStored(area), costs[size_t(area)]);
    if (own) {
      for (auto& [area, cost] : *own) filter.setAreaCost(ToStored(area), cost);
    }
    for (size_t i = 0; i < linkCosts.size(); ++i) {
      filter.setAreaCost(FirstCostlyLink + int(i), std::max(1.0f, linkCosts[i]));
    }
    return filter;
  }

  Land* FindLand(int agentType) {
    Refresh();
    auto found = lands.find(agentType);
    if (found == lands.end() && lands.size() == 1) found = lands.begin();  // better than none
    return found == lands.end() || found->second.grounds.empty() ? nullptr : &found->second;
  }

  // --- The ground

  bool Add(const Ref<NavGround>& ground) {
    const int type = ground->settings.agent.id;
    auto [place, isNew] = lands.try_emplace(type, ++lastLand, ground->voxels);
    auto& land = place->second;
    if (isNew) {
      dtNavMeshParams params{};
      params.tileWidth = params.tileHeight = land.voxels.TileSize();
      params.maxTiles = MostTiles;
      params.maxPolys = PolygonsOfTile;
      if (dtStatusFailed(land.mesh->init(&params)) || dtStatusFailed(land.query->init(land.mesh.get(), MostNodes))) {
        lands.erase(place);
        return false;
      }
    }
    int layer = 0;
    while (std::ranges::any_of(land.grounds, [&](auto& other) { return other->layer == layer; })) ++layer;
    ground->layer = layer;
    land.grounds.push_back(ground);
    for (auto& tile : ground->tiles) land.outdated.emplace(ground.get(), tile.x, tile.y);
    Refresh();
    return true;
  }

  void Remove(const Ref<NavGround>& ground) {
    auto found = lands.find(ground->settings.agent.id);
    if (found == lands.end()) return;
    auto& land = found->second;
    for (auto& tile : ground->tiles) RemoveTile(land, *ground, tile.x, tile.y);
    for (auto* tiles : {&land.outdated, &land.touched}) {
      std::erase_if(*tiles, [&](auto& tile) { return std::get<0>(tile) == ground.get(); });
    }
    std::erase(land.grounds, ground);
    ground->layer = -1;
    ++version;
    if (land.grounds.empty()) lands.erase(found);
  }

  static void RemoveTile(Land& land, const NavGround& ground, int x, int y) {
    if (auto ref = land.mesh->getTileRefAt(x, y, ground.layer)) land.mesh->removeTile(ref, nullptr, nullptr);
  }

  // What a link or an obstacle touches is built again, before somebody asks for a way.
  void Touch(const Bounds& area) {
    for (auto& [type, land] : lands) {
      const float size = land.voxels.TileSize();
      for (auto& ground : land.grounds) {
        for (auto& tile : ground->tiles) {
          const float x = float(tile.x) * size, z = float(tile.y) * size;
          if (area.Max().x < x || area.Max().z < z || area.Min().x > x + size || area.Min().z > z + size) continue;
          land.touched.emplace(ground.get(), tile.x, tile.y);
        }
      }
    }
  }
  void Touch(Vector3 point) { Touch(Bounds{point, {1, 1, 1}}); }

  void TakeTouched(Land& land) {  // in turn, so that all come to theirs
    while (!land.touched.empty() && cellsLeft > 0) {
      auto next = land.touched.upper_bound(land.lastInTurn);
      if (next == land.touched.end()) next = land.touched.begin();
      land.lastInTurn = *next;
      const int64_t side = ConfigOf(*std::get<0>(*next)).width;
      cellsLeft -= side * side;
      land.outdated.insert(land.touched.extract(next));
    }
  }

  void Refresh() {
    for (auto& [type, land] : lands) {
      TakeTouched(land);
      if (land.outdated.empty()) continue;
      const auto outdated = std::exchange(land.outdated, {});
      ForgetLinkCosts();
      for (auto area : {Walkable, Jump}) FlagOf(area);
      const auto flagOf = [this](int area) { return FlagOf(area); };
      double comparisonsLeft = MostOfCorners;
      for (auto& [ground, x, y] : outdated) {
        auto tile = std::ranges::find_if(ground->tiles, [&](auto& one) { return one.x == x && one.y == y; });
        land.touched.erase({ground, x, y});
        RemoveTile(land, *ground, x, y);
        if (comparisonsLeft < 0) continue;
        const auto made = MakeTile(*ground, *tile, ConnectionsOf(*ground, *tile),
                                   [&](auto& context, auto& field) { Carve(*ground, context, field); }, flagOf,
                                   comparisonsLeft);
        if (made.empty()) continue;
        if (dtStatusFailed(land.mesh->addTile(made.data(), int(made.size()), DT_TILE_FREE_DATA, 0, nullptr))) {
          dtFree(made.data());
          LogWarning("the ground is too large");
        }
      }
      ++version;
    }
  }

  void ForgetLinkCosts() {  // that no link has any more
    for (auto& cost : linkCosts) {
      if (std::ranges::none_of(links, [&](auto* link) { return link->costModifier == cost; })) cost = NAN;
    }
  }
  // Of all links there are but so many different costs; beyond them that of the area counts.
  uint8_t StoredFor(const NavLink& link) {
    if (!(link.costModifier >= 0)) return ToStored(link.area);
    auto found = std::ranges::find(linkCosts, link.costModifier);
    if (found == linkCosts.end()) found = std::ranges::find_if(linkCosts, [](float cost) { return std::isnan(cost); });
    if (found == linkCosts.end()) return ToStored(link.area);
    *found = link.costModifier;
    return uint8_t(FirstCostlyLink + (found - linkCosts.begin()));
  }

  std::vector<Crossing> ConnectionsOf(const NavGround& ground, const NavGround::Tile& tile) {
    const float size = ground.voxels.TileSize();
    std::vector<Crossing> connections;
    for (auto* each : links) {
      auto& link = *each;
      if (!link.activated || link.agentTypeID != ground.settings.agent.id) continue;
      if (int(std::floor(link._start.x / size)) != tile.x || int(std::floor(link._start.z / size)) != tile.y) continue;
      connections.push_back({link._start, link._end, std::max(link.width / 2, ground.settings.agent.radius * 2),
                             StoredFor(link), FlagOf(link.area), link.bidirectional, link._number});
    }
    return connections;
  }

  void Carve(const NavGround& ground, rcContext& context, rcCompactHeightfield& field) {
    const float radius = ground.settings.agent.radius;
    for (auto* obstacle : obstacles) {
      if (!obstacle->_carved) continue;
      const auto& pose = *obstacle->_carved;
      const auto scale = obstacle->Owner().LossyScale();
      const Vector3 size{std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
      const auto middle =
          pose.At({obstacle->center.x * scale.x, obstacle->center.y * scale.y, obstacle->center.z * scale.z});
      if (obstacle->shape == NavMeshObstacle::Form::Capsule) {
        const float height = obstacle->height * size.y;
        const float foot[] = {middle.x, middle.y - height / 2 - ground.settings.agent.height, middle.z};
        rcMarkCylinderArea(&context, foot, obstacle->radius * std::max(size.x, size.z) + radius,
                           height + ground.settings.agent.height, RC_NULL_AREA, field);
        continue;
      }
      const auto angle = pose.rotation.EulerAngles().y;
      const auto turn = Quaternion::Euler({0, angle, 0});
      const float x = std::abs(obstacle->size.x * size.x) / 2 + radius,
                  z = std::abs(obstacle->size.z * size.z) / 2 + radius;
      const float half = std::abs(obstacle->size.y * size.y) / 2;
      std::array<Vector3, 4> corners;
      for (size_t i = 0; i < 4; ++i) {
        corners[i] = middle + turn * Vector3{i == 0 || i == 3 ? -x : x, 0, i < 2 ? -z : z};
      }
      rcMarkConvexPolyArea(&context, &corners[0].x, 4, middle.y - half - ground.settings.agent.height, middle.y + half,
                           RC_NULL_AREA, field);
    }
  }

  // --- Asking

  struct Spot {
    dtPolyRef polygon = 0;
    Vector3 point;
  };

  static std::optional<Spot> Nearest(const Land& land, Vector3 near, float radius, const dtQueryFilter& filter) {
    if (!IsPlace(near) || !(radius >= 0)) return std::nullopt;
    radius = std::min(radius, 1000.0f);
    const float reach[] = {radius, radius, radius};
    Spot spot;
    const auto status = land.query->findNearestPoly(&near.x, reach, &filter, &spot.polygon, &spot.point.x);
    // The library looks into a box.
    if (dtStatusFailed(status) || !spot.polygon || Length(spot.point - near) > radius + 0.001f) return std::nullopt;
    return spot;
  }

  static int32_t MaskOf(const Land& land, dtPolyRef polygon) {
    uint8_t area = 1;
    if (dtStatusFailed(land.mesh->getPolyArea(polygon, &area))) return 0;
    return int32_t(1u << FromStored(area));
  }

  NavMeshPath FindPath(Land& land, Vector3 from, Vector3 to, const dtQueryFilter& filter) {
    NavMeshPath path;
    const auto start = Nearest(land, from, EndReach, filter), end = Nearest(land, to, EndReach, filter);
    if (!start || !end) return path;
    std::array<dtPolyRef, MostPolygons> polygons;
    int count = 0;
    const auto status = land.query->findPath(start->polygon, end->polygon, &start->point.x, &end->point.x, &filter,
                                             polygons.data(), &count, MostPolygons);
    if (dtStatusFailed(status) || count == 0) return path;
    Vector3 last = end->point;
    const bool isComplete = polygons[size_t(count - 1)] == end->polygon;
    if (!isComplete) land.query->closestPointOnPoly(polygons[size_t(count - 1)], &end->point.x, &last.x, nullptr);
    std::vector<Vector3> corners(MostPolygons);
    std::vector<uint8_t> flags(MostPolygons);
    std::vector<dtPolyRef> refs(MostPolygons);
    int cornerCount = 0;
    land.query->findStraightPath(&start->point.x, &last.x, polygons.data(), count, &corners[0].x, flags.data(),
                                 refs.data(), &cornerCount, MostPolygons);
    corners.resize(size_t(cornerCount));
    for (size_t i = 0; i < corners.size(); ++i) {
      if (!(flags[i] & DT_STRAIGHTPATH_OFFMESH_CONNECTION)) continue;
      auto* connection = land.mesh->getOffMeshConnectionByRef(refs[i]);
      if (!connection) continue;
      const auto link = std::ranges::lower_bound(links, connection->userId, {}, &NavLink::_number);
      if (link != links.end() && (*link)->_number == connection->userId) path.links[i] = *link;
    }
    path.corners = std::move(corners);
    path.status = isComplete ? NavMeshPathStatus::PathComplete : NavMeshPathStatus::PathPartial;
    return path;
  }

  NavMeshHit Trace(Land& land, Vector3 from, Vector3 to, const dtQueryFilter& filter) {
    NavMeshHit hit{.position = from};
    const auto start = Nearest(land, from, EndReach, filter);
    if (!start || !IsPlace(to)) {
      hit.hit = 1;
      return hit;
    }
    float part = 0;
    std::array<dtPolyRef, 256> polygons;
    int count = 0;
    land.query->raycast(start->polygon, &start->point.x, &to.x, &filter, &part, &hit.normal.x, polygons.data(), &count,
                        int(polygons.size()));
    hit.hit = part < 1;
    hit.position = start->point + (to - start->point) * std::min(part, 1.0f);
    const auto last = count > 0 ? polygons[size_t(count - 1)] : start->polygon;
    if (float height; dtStatusSucceed(land.query->getPolyHeight(last, &hit.position.x, &height)))
      hit.position.y = height;
    hit.distance = Length(hit.position - from);
    hit.mask = MaskOf(land, last);
    return hit;
  }

  // --- Agents

  void MoveOnGround(NavMeshAgent& agent, Land& land, const dtQueryFilter& filter, Vector3 to) {
    auto polygon = dtPolyRef(agent._polygon);
    if (agent._land != land.number || !land.mesh->isValidPolyRef(polygon)) {
      const auto spot = Nearest(land, agent._nextPosition, EndReach, filter);
      agent._isOnNavMesh = spot.has_value();
      if (!spot) return;
      polygon = spot->polygon;
      agent._land = land.number;
      agent._nextPosition = spot->point;
    }
    std::array<dtPolyRef, 16> visited;
    int count = 0;
    Vector3 result = agent._nextPosition;
    land.query->moveAlongSurface(polygon, &agent._nextPosition.x, &to.x, &filter, &result.x, visited.data(), &count,
                                 int(visited.size()));
    if (count > 0) polygon = visited[size_t(count - 1)];
    if (float height; dtStatusSucceed(land.query->getPolyHeight(polygon, &result.x, &height))) result.y = height;
    agent._polygon = polygon;
    agent._nextPosition = result;
  }

  // Who comes too near steps aside, unless the other one has to.
  Vector3 Avoid(const NavMeshAgent& agent) const {
    Vector3 aside;
    auto push = [&](Vector3 at, float reach) {
      Vector3 away = agent._nextPosition - at;
      if (std::abs(away.y) > agent.height) return;
      away.y = 0;
      const float distance = Length(away);
      if (distance >= reach) return;
      const Vector3 direction = distance > 0.001f ? away / distance : Vector3{1, 0, 0};
      aside += direction * ((reach - distance) / reach);
      // Straight towards it there is no side to step to.
      if (Dot(direction, agent._desiredVelocity) < 0)
        aside += Cross({0, 1, 0}, direction) * (0.5f * (reach - distance) / reach);
    };
    for (auto* other : agents) {
      if (other == &agent || other->avoidancePriority > agent.avoidancePriority || !other->_isOnNavMesh) continue;
      push(other->_nextPosition, agent.radius + other->radius);
    }
    for (auto* obstacle : obstacles) {
      if (obstacle->_carved) continue;
      const auto bounds = obstacle->WorldBounds();
      push(bounds.center - Vector3{0, bounds.extents.y, 0},
           agent.radius + std::max(bounds.extents.x, bounds.extents.z));
    }
    return aside;
  }

  void Update(NavMeshAgent& agent, float seconds) {
    auto* land = FindLand(agent.agentTypeID);
    if (!land) {
      agent._isOnNavMesh = false;
      return;
    }
    if (agent._link) return CrossLink(agent, seconds);
    const auto filter = Filter(agent.areaMask, &agent._areaCosts);
    const auto& node = agent.Owner();
    if (!agent.updatePosition) agent._placed = node.Position();
    const bool wasMoved = node.Position() != agent._placed;
    if (agent._groundVersion != version || wasMoved) {
      agent._groundVersion = version;
      if (wasMoved || !agent._isOnNavMesh) agent.StandAt(node.Position() - Vector3{0, agent.baseOffset, 0});
      agent._placed = node.Position();
      if (agent.autoRepath && agent.HasPath()) agent.SetDestination(agent._destination);
    }
    if (!agent._isOnNavMesh) return;
    auto& path = agent._path;
    Vector3 wanted;
    const float remaining = agent.RemainingDistance();
    if (agent.HasPath() && !agent.isStopped) {
      const float near = std::max(0.05f, agent.speed * seconds);
      auto flat = [](Vector3 v) { return Vector3{v.x, 0, v.z}; };
      while (agent._corner + 1 < path.corners.size() &&
             Length(flat(path.corners[agent._corner] - agent._nextPosition)) < near) {
        if (auto link = path.links.find(agent._corner); link != path.links.end()) {
          if (auto* way = link->second.Get()) {
            agent._link = {way, path.corners[agent._corner], path.corners[agent._corner + 1]};
            ++way->_crossing;
            return;
          }
        }
        ++agent._corner;
      }
      const Vector3 way = flat(path.corners[agent._corner] - agent._nextPosition);
      float speed = std::max(agent.speed, 0.0f);
      if (agent.autoBraking)
        speed = std::min(speed, std::sqrt(2 * std::max(agent.acceleration, 0.1f) * remaining) + 0.05f);
      if (remaining <= std::max(agent.stoppingDistance, 0.02f)) {
        if (agent.stoppingDistance <= 0) agent.ResetPath();
      } else {
        wanted = Normalized(way) * std::min(speed, Length(way) / std::max(seconds, 0.001f));
      }
    }
    agent._desiredVelocity = wanted;
    if (wanted != Vector3()) {
      wanted += Avoid(agent) * agent.speed;
      if (const float speed = Length(wanted); speed > agent.speed && speed > 0) wanted = wanted * (agent.speed / speed);
    }
    const Vector3 change = wanted - agent._velocity;
    const float most = std::max(agent.acceleration, 0.0f) * seconds, step = Length(change);
    if (!std::exchange(agent._isSteered, false)) {  // by hand, in this step
      agent._velocity = step <= most || wanted == Vector3() ? wanted : agent._velocity + change * (most / step);
    }
    if (agent._velocity == Vector3()) return;
    const auto before = agent._nextPosition;
    MoveOnGround(agent, *land, filter, before + agent._velocity * seconds);
    if (agent.updateRotation) agent.Turn(agent._velocity, seconds);
    agent.Place();
  }

  static void CrossLink(NavMeshAgent& agent, float seconds) {
    if (!agent.autoTraverseOffMeshLink) return;
    const Vector3 way = agent._link->to - agent._nextPosition;
    const float step = agent.speed * seconds;
    if (Length(way) <= step) return agent.CompleteOffMeshLink();
    agent._nextPosition += Normalized(way) * step;
    agent.Place();
  }

  void Update(NavMeshObstacle& obstacle, float seconds) {
    const auto& node = obstacle.Owner();
    const Pose now{node.Position(), node.Rotation()};
    const bool hasMoved = Length(now.position - obstacle._lastPosition) > 0.001f;
    obstacle._lastPosition = now.position;
    obstacle._stillFor = hasMoved ? 0 : obstacle._stillFor + seconds;
    const bool mayCarve =
        obstacle.carving && (!obstacle.carveOnlyStationary || obstacle._stillFor >= obstacle.carvingTimeToStationary);
    const auto bounds = obstacle.WorldBounds();
    const bool isThere =
        obstacle._carved && Length(obstacle._carved->position - now.position) <= obstacle.carvingMoveThreshold &&
        Length(bounds.extents - obstacle._hole.extents) <= std::max(obstacle.carvingMoveThreshold, 0.01f);
    if (isThere && obstacle.carving) return;
    if (obstacle._carved) {
      Touch(obstacle._hole);
      obstacle._carved.reset();
    }
    if (!mayCarve || !now.IsFinite()) return;
    obstacle._carved = now;
    obstacle._hole = bounds;
    Touch(bounds);
  }
};

NavigationWorld::NavigationWorld() : _state(std::make_unique<State>()) {}
NavigationWorld::~NavigationWorld() = default;

NavigationWorld& Scene::Navigation() {
  if (!_navigation) {
    _navigation = std::make_shared<NavigationWorld>();
    _phases.push_back(_loop.InsertBefore(Phase::Update, "Scene", "Navigation",
                                         [this] { _navigation->Update(_loop.Time().delta); }));
  }
  return *_navigation;
}

uint32_t NavigationWorld::Version() const { return _state->version; }

float NavMeshPath::Length() const {
  float length = 0;
  for (size_t i = 1; i < corners.size(); ++i) length += Vaziza::Length(corners[i] - corners[i - 1]);
  return length;
}

const NavAgentType& NavigationWorld::AgentType(int id) const {
  auto found = std::ranges::find(agentTypes, id, &NavAgentType::id);
  static const NavAgentType usual;
  return found != agentTypes.end() ? *found : agentTypes.empty() ? usual : agentTypes.front();
}

float NavigationWorld::AreaCost(int area) const { return area < 0 || area > 31 ? 1 : _state->costs[size_t(area)]; }

void NavigationWorld::SetAreaCost(int area, float cost) {
  if (area < 0 || area > 31) throw Error("there are 32 areas");
  if (std::isfinite(cost)) _state->costs[size_t(area)] = std::max(cost, 1.0f);  // less would lead astray
}

std::optional<NavMeshHit> NavigationWorld::Sample(Vector3 near, float radius, uint32_t areas, int agentType) const {
  auto* land = _state->FindLand(agentType);
  const auto spot = land ? State::Nearest(*land, near, radius, _state->Filter(areas)) : std::nullopt;
  if (!spot) return std::nullopt;
  return NavMeshHit{.position = spot->point, .distance = Length(spot->point - near),
                    .mask = State::MaskOf(*land, spot->polygon), .hit = 1};
}

NavMeshPath NavigationWorld::FindPath(Vector3 from, Vector3 to, uint32_t areas, int agentType) const {
  auto* land = _state->FindLand(agentType);
  return land ? _state->FindPath(*land, from, to, _state->Filter(areas)) : NavMeshPath();
}

NavMeshHit NavigationWorld::Trace(Vector3 from, Vector3 to, uint32_t areas, int agentType) const {
  auto* land = _state->FindLand(agentType);
  return land ? _state->Trace(*land, from, to, _state->Filter(areas)) : NavMeshHit{.position = from, .hit = 1};
}

std::optional<NavMeshHit> NavigationWorld::FindClosestEdge(Vector3 from, uint32_t areas, int agentType) const {
  auto* land = _state->FindLand(agentType);
  if (!land) return std::nullopt;
  const auto filter = _state->Filter(areas);
  const auto spot = State::Nearest(*land, from, EndReach, filter);
  if (!spot) return std::nullopt;
  NavMeshHit hit{.hit = 1};
  land->query->findDistanceToWall(spot->polygon, &spot->point.x, 100, &filter, &hit.distance, &hit.position.x,
                                  &hit.normal.x);
  hit.mask = State::MaskOf(*land, spot->polygon);
  return hit;
}

void NavigationWorld::RemoveAll() {
  for (auto* surface : _surfaces) surface->RemoveData();
  _state->lands.clear();
  ++_state->version;
}

void NavigationWorld::Update(float seconds) {
  beforeUpdate.SendToAll();
  auto& state = *_state;
  state.cellsLeft = std::min(state.cellsLeft + CellsOfAFrame, MostCells);
  for (auto* link : state.links) {
    if (link->autoUpdate && (link->Start() != link->_start || link->End() != link->_end)) link->UpdateLink();
  }
  for (auto* obstacle : state.obstacles) state.Update(*obstacle, seconds);
  state.Refresh();
  for (size_t i = 0; i < state.agents.size(); ++i) state.Update(*state.agents[i], seconds);
}

// --- Surfaces

NavBuildSettings NavMeshSurface::BuildSettings() const {
  NavBuildSettings settings{.agent = Owner().GetScene().Navigation().AgentType(agentTypeID)};
  if (overrideTileSize) settings.tileSize = tileSize;
  if (overrideVoxelSize) settings.voxelSize = voxelSize;
  settings.minRegionArea = minRegionArea;
  return settings;
}

bool NavMeshSurface::BuildNavMesh() {
  const auto geometry = Collect();
  if (geometry.indices.size() < 3) return LogWarning("there is no ground to walk on"), false;
  auto ground = std::make_shared<NavGround>();
  ground->settings = BuildSettings();
  auto& agent = ground->settings.agent;
  agent.id = agentTypeID;
  auto valid = [](float value, float least, float most, float otherwise) {
    return std::isfinite(value) ? std::clamp(value, least, most) : otherwise;
  };
  agent.radius = valid(agent.radius, 0.01f, 50, 0.5f);
  agent.height = valid(agent.height, 0.1f, 100, 2);
  agent.stepHeight = valid(agent.stepHeight, 0, agent.height, 0.4f);
  agent.maxSlope = valid(agent.maxSlope, 0, 89, 45);
  Bounds bounds{geometry.corners.front(), {}};
  for (auto corner : geometry.corners) bounds.Encapsulate(corner);
  if (!IsPlace(bounds.Min()) || !IsPlace(bounds.Max())) return LogWarning("the ground is too large"), false;
  const bool isGiven = ground->settings.voxelSize > 0;
  const float finest = isGiven ? std::max({0.01f, bounds.Size().x / 8000, bounds.Size().z / 8000}) : 0.01f;
  const float voxel = isGiven ? ground->settings.voxelSize : agent.radius / 3;
  ground->voxels.size = valid(voxel, finest, std::max(finest, 10.0f), 0.2f);
  ground->voxels.height = ground->voxels.size / 2;
  constexpr float mostAside = 60;  // tiles: of small ones large ground would have too many
  const int least = int(std::max(bounds.Size().x, bounds.Size().z) / ground->voxels.size / mostAside);
  const int tile = ground->settings.tileSize > 0 ? ground->settings.tileSize : 256;
  ground->voxels.tile = std::clamp(std::max(tile, least), 16, 1024);
  auto& state = *Owner().GetScene().Navigation()._state;
  auto land = state.lands.find(agentTypeID);  // all ground of one kind of agent has one grid
  const bool isAlone =
      land == state.lands.end() || (land->second.grounds.size() == 1 && land->second.grounds[0] == _ground);
  if (!isAlone) {
    const float wanted = std::exchange(ground->voxels, land->second.voxels).size;
    ground->voxels.Resize(wanted);
  }

  const auto min = bounds.Min(), max = bounds.Max();
  auto index = [&](float place) { return int(std::floor(place / ground->voxels.TileSize())); };
  double area = 0, edges = 0, pieces = 0;  // of all triangles, which may lie on each other, seen from above
  for (size_t i = 0; i + 2 < geometry.indices.size(); i += 3) {
    const auto box = BoundsOf(geometry, &geometry.indices[i]);
    const float up = AreaOf(geometry, &geometry.indices[i]);
    area += up > 0 ? up : up * -0.2f;  // there is little to do where nobody walks
    edges += box.Size().x + box.Size().z;
    pieces += double(index(box.Max().x) - index(box.Min().x) + 1) * (index(box.Max().z) - index(box.Min().z) + 1);
  }
  const auto isTooLarge = [&] {
    const int64_t tiles = int64_t(index(max.x) - index(min.x) + 1) * (index(max.z) - index(min.z) + 1);
    const int64_t side = ConfigOf(*ground).width;
    return tiles > MostTiles || tiles * side * side > MostCells ||
           (area / ground->voxels.size + edges / 2) / ground->voxels.size + pieces > MostCovered;
  };
  bounds.extents.y += agent.height;
  const Pose pose{Owner().Position(), Owner().Rotation()};
  std::atomic<int64_t> comparisonsLeft = 0;
  const auto rasterize = [&] {
    ground->tiles.clear();
    for (int y = index(min.z); y <= index(max.z); ++y) {
      for (int x = index(min.x); x <= index(max.x); ++x) ground->tiles.push_back({x, y, nullptr, {}});
    }
    const int first = index(min.z), last = index(max.z);
    const auto config = ConfigOf(*ground);
    const float border = float(config.borderSize + 1) * config.cs;
    std::vector<std::vector<int>> rows(size_t(last - first) + 1);  // of tiles: the triangles there
    for (size_t i = 0; i + 2 < geometry.indices.size(); i += 3) {
      const auto box = BoundsOf(geometry, &geometry.indices[i]);
      const int end = std::min(index(box.Max().z + border), last);
      for (int y = std::max(index(box.Min().z - border), first); y <= end; ++y) {
        auto& row = rows[size_t(y - first)];
        row.insert(row.end(), &geometry.indices[i], &geometry.indices[i] + 3);
      }
    }
    comparisonsLeft = MostOfFloors;
    ForEachInParallel(ground->tiles.size(), [&](size_t i) {
      auto& tile = ground->tiles[i];
      if (comparisonsLeft < 0) return;
      Rasterize(geometry, rows[size_t(tile.y - first)], *ground, bounds, defaultArea, tile, comparisonsLeft);
      if (collectObjects == Objects::Volume && !mesh) Clip(tile, pose, Bounds{center, this->size * 0.5f});
    });
    return comparisonsLeft >= 0;
  };
  // Large ground is seen in less detail, as long as whoever walks there is wider than that.
  const float coarsest = isGiven ? 0 : agent.radius * 1.2f;
  while (isTooLarge() || !rasterize()) {
    const float before = ground->voxels.size;
    if (before < coarsest) ground->voxels.Resize(comparisonsLeft < 0 ? coarsest : std::min(before * 1.2f, coarsest));
    if (ground->voxels.size <= before) return LogWarning("the ground is too large"), false;
  }
  std::erase_if(ground->tiles, [](auto& tile) {
    return !tile.field || std::ranges::all_of(tile.areas, [](uint8_t area) { return area == RC_NULL_AREA; });
  });
  if (ground->tiles.empty()) return LogWarning("nobody could walk on this ground"), false;
  for (auto& tile : ground->tiles) ground->spans += tile.field->spanCount;
  RemoveData();
  _ground = std::move(ground);
  if (IsActive()) AddData();
  return true;
}

void NavMeshSurface::AddData() {
  if (_ground && _ground->layer < 0) Owner().GetScene().Navigation()._state->Add(_ground);
}

void NavMeshSurface::RemoveData() {
  if (_ground && _ground->layer >= 0) Owner().GetScene().Navigation()._state->Remove(_ground);
}

void NavMeshSurface::OnEnabled() {
  Owner().GetScene().Navigation()._surfaces.push_back(this);
  if (!_ground && mesh) BuildNavMesh();
  else AddData();
}

void NavMeshSurface::OnDisabled() {
  RemoveData();
  std::erase(Owner().GetScene().Navigation()._surfaces, this);
}

// --- Links and obstacles

void NavLink::OnEnabled() {
  _start = Start();
  _end = End();
  auto& state = *Owner().GetScene().Navigation()._state;
  _number = ++state.lastLink;
  state.links.push_back(this);
  state.Touch(_start);
}

void NavLink::OnDisabled() {
  auto& state = *Owner().GetScene().Navigation()._state;
  std::erase(state.links, this);
  state.Touch(_start);
}

void NavLink::UpdateLink() {
  if (!IsActive()) return;
  auto& state = *Owner().GetScene().Navigation()._state;
  state.Touch(_start);
  _start = Start();
  _end = End();
  state.Touch(_start);
}

void NavLink::Refresh() {
  if (IsActive()) Owner().GetScene().Navigation()._state->Touch(_start);
}

void NavMeshObstacle::OnEnabled() {
  Owner().GetScene().Navigation()._state->obstacles.push_back(this);
  _stillFor = carvingTimeToStationary;  // it has stood here
  _lastPosition = Owner().Position();
}

void NavMeshObstacle::OnDisabled() {
  auto& state = *Owner().GetScene().Navigation()._state;
  std::erase(state.obstacles, this);
  if (std::exchange(_carved, {})) state.Touch(_hole);
}

// --- What agents ask of the ground

void NavMeshAgent::OnEnabled() {
  auto& state = *World()._state;
  state.agents.push_back(this);
  Warp(Owner().Position() - Vector3{0, baseOffset, 0});
}

void NavMeshAgent::OnDisabled() {
  ResetPath();
  _isOnNavMesh = false;
  std::erase(World()._state->agents, this);
}

bool NavMeshAgent::Warp(Vector3 position) {
  ResetPath();
  _velocity = {};
  return StandAt(position);
}

bool NavMeshAgent::StandAt(Vector3 position) {
  auto& state = *World()._state;
  auto* land = state.FindLand(agentTypeID);
  const auto spot =
      land ? NavigationWorld::State::Nearest(*land, position, std::max(height, EndReach), state.Filter(areaMask))
           : std::nullopt;
  _isOnNavMesh = spot.has_value();
  if (!spot) return false;
  _polygon = spot->polygon;
  _land = land->number;
  _nextPosition = spot->point;
  Place();
  return true;
}

void NavMeshAgent::Move(Vector3 offset) {
  auto& state = *World()._state;
  auto* land = state.FindLand(agentTypeID);
  if (!land || !_isOnNavMesh || !IsPlace(offset)) return;
  state.MoveOnGround(*this, *land, state.Filter(areaMask), _nextPosition + offset);
  Place();
}

NavMeshPath NavMeshAgent::CalculatePath(Vector3 target) const {
  auto& state = *World()._state;
  auto* land = state.FindLand(agentTypeID);
  return land && _isOnNavMesh ? state.FindPath(*land, _nextPosition, target, state.Filter(areaMask, &_areaCosts))
                              : NavMeshPath();
}

}  // namespace Vaziza::Engine
