/*
 * Turns the triangles of a scene into tiles of walkable voxels, and such a tile into navigation
 * mesh data, with Recast and Detour. BuildNavMesh collects the triangles, chooses the sizes of
 * voxels and tiles, and has Rasterize and Clip fill the tiles in parallel; what it keeps are
 * compact height fields with their areas. MakeTile starts from those and can be repeated for a
 * tile with other carving. Both take their numbers from ConfigOf, so that they agree on cells and
 * borders. The work is estimated in comparisons before the slow steps, and what exceeds its budget
 * is given up or tried again with coarser voxels.
 */
#include "engine/navigation/NavGround.h"

#include <thread>

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>

#include "engine/EngineLog.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

namespace {

constexpr int CornersOfPolygon = 6;
constexpr double MostCovered = 1.3 * MostCells;  // by triangles, which may lie on each other
constexpr float CellsAtOnce = 100'000;  // covered before the floors are counted again

using HeightField = Owned<rcHeightfield, rcFreeHeightField>;
using Contours = Owned<rcContourSet, rcFreeContourSet>;
using PolyMesh = Owned<rcPolyMesh, rcFreePolyMesh>;
using DetailMesh = Owned<rcPolyMeshDetail, rcFreePolyMeshDetail>;

// The first error ends the work of all, and reaches the caller.
void ForEachInParallel(size_t count, const std::function<void(size_t)>& work) {
  // The threads draw their numbers from this one counter, so each item is worked on once,
  // whichever thread is free.
  std::atomic<size_t> next = 0;
  std::exception_ptr error;
  std::once_flag hasFailed;
  const auto run = [&] {
    try {
      for (size_t i; (i = next++) < count;) work(i);
    } catch (...) {
      // Nobody gets another item after this, but work already begun on other threads runs to its
      // end.
      next = count;
      std::call_once(hasFailed, [&] { error = std::current_exception(); });
    }
  };
  {
    // The calling thread works too, so one fewer is started; where the number of processors is
    // unknown, and given as 0, it works alone. The block ends by joining the threads, and only
    // then may error be read without a lock.
    std::vector<std::jthread> threads;
    for (size_t i = 1; i < std::min<size_t>(count, std::thread::hardware_concurrency()); ++i) threads.emplace_back(run);
    run();
  }
  if (error) std::rethrow_exception(error);
}

// Of those that are there with each new one, and of all with each other once they are complete.
std::pair<int64_t, int64_t> ComparisonsOfFloors(const rcHeightfield& field) {
  int64_t now = 0, later = 0;
  for (auto* span : std::span(field.spans, size_t(field.width * field.height))) {
    int64_t all = 0, walkable = 0;
    for (; span; span = span->next) {
      ++all;
      walkable += span->area != RC_NULL_AREA;
    }
    // A column of 10 spans, 4 of them walkable, adds 10 * 10 = 100 to the first sum and 4 * 4 * 10
    // = 160 to the second.
    now += all * all;
    later += walkable * walkable * all;
  }
  return {now, later};
}

Bounds BoundsOf(const NavGeometry& geometry, const int* triangle) {
  Bounds bounds{geometry.corners[size_t(triangle[0])], {}};
  bounds.Encapsulate(geometry.corners[size_t(triangle[1])]);
  bounds.Encapsulate(geometry.corners[size_t(triangle[2])]);
  return bounds;
}

// The y of the cross product is twice the area of the triangle's shadow on the ground: (0, 0, 0),
// (0, 0, 1), (1, 0, 0) gives 1 / 2. An upright wall gives 0.
float AreaOf(const NavGeometry& geometry, const int* triangle) {  // from above; less than 0: it looks down
  const auto corner = [&](size_t number) { return geometry.corners[size_t(triangle[number])]; };
  return Cross(corner(1) - corner(0), corner(2) - corner(0)).y / 2;
}

// Sets tile.field only at the very end: if no triangle is near, the library fails or the budget
// runs out, it stays null, and the tile counts as one without ground.
void Rasterize(const NavGeometry& geometry, std::span<const int> indices, const NavGround& ground, Bounds bounds,
               int area, NavGround::Tile& tile, std::atomic<int64_t>& comparisonsLeft) {
  auto config = ConfigOf(ground);
  const float size = ground.voxels.TileSize(), border = float(config.borderSize) * config.cs;
  // The border lets a tile see what stands just beyond its edge, so that neighbours agree there.
  // The lower end begins at the top and sinks to the lowest triangle found below.
  float low[] = {float(tile.x) * size - border, bounds.Max().y, float(tile.y) * size - border};
  const float high[] = {float(tile.x + 1) * size + border, bounds.Max().y, float(tile.y + 1) * size + border};
  std::vector<int> near;
  std::vector<float> cells;  // that each covers here, at most
  std::vector<std::pair<float, float>> floors;  // how high each begins, and what it covers
  float highest = bounds.Min().y;
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const auto triangle = BoundsOf(geometry, &indices[i]);
    const auto min = triangle.Min(), max = triangle.Max();
    if (max.x < low[0] || max.z < low[2] || min.x > high[0] || min.z > high[2]) continue;
    near.insert(near.end(), &indices[i], &indices[i] + 3);
    const float width = std::min(max.x, high[0]) - std::max(min.x, low[0]);
    const float depth = std::min(max.z, high[2]) - std::max(min.z, low[2]);
    const float inside = std::min(std::abs(AreaOf(geometry, &indices[i])), width * depth / 2);
    // The area in cells, a row of cells for width and depth, and one for the smallest triangle.
    // With cells of 0.2, an area of 2 and 2 by 2 from side to side: 50 + 20 + 1 = 71.
    cells.push_back((inside / config.cs + width + depth) / config.cs + 1);
    low[1] = std::min(low[1], min.y);
    highest = std::max(highest, max.y);
    floors.emplace_back(min.y, inside);
  }
  if (near.empty()) return;
  // The library counts to 8191, from here on. A tile that is higher begins where most of it is within reach: what has
  // fallen far is left out.
  if (const float reach = 8000 * config.ch; highest - low[1] > reach) {
    // A window as high as the reach slides up over the sorted floors, and the start with the
    // largest covered area wins. With a reach of 800 and floors at 0, 900 and 1000 that cover 5,
    // 50 and 40, the sums are 5, 50 and 90, so the tile begins at 900. On a tie the lower start
    // stays.
    std::ranges::sort(floors);
    float covered = 0, most = 0;
    for (auto first = floors.begin(); auto& [height, inside] : floors) {
      covered += inside;
      for (; height - first->first > reach; ++first) covered -= first->second;
      if (covered > most) most = covered, low[1] = first->first;
    }
  }
  // By whole cells from one height, or there would be a step to the next tile, and all would stand elsewhere whenever
  // something falls. Up from height 0 people climb what is as high as their steps; and floors at round heights lie on
  // no edge of a cell, where it would be chance to which one they belong.
  const float step = ground.settings.agent.stepHeight / config.ch, edge = step - std::floor(step) + 0.02f;
  // With cells 0.1 high and steps of 0.45, edge is 0.52, and ground at 0 begins at (-1 + 0.52) *
  // 0.1 = -0.048. Recast rounds tops up: 0 comes to cell 1 and 0.45 to cell 5, which is 4 apart,
  // just the climb that ConfigOf allows. The result is never above the old value, so the lowest
  // floor stays inside.
  low[1] = (std::floor(low[1] / config.ch - edge) + edge) * config.ch;
  rcContext context(false);
  HeightField field(rcAllocHeightfield());
  if (!field || !rcCreateHeightfield(&context, *field, config.width, config.height, low, high, config.cs, config.ch))
    return;
  const int count = int(near.size() / 3), corners = int(geometry.corners.size());
  const float* points = &geometry.corners[0].x;
  // Recast marks the triangles that are flat enough and leaves the others as they are, so all have
  // to begin as not walkable.
  std::vector<uint8_t> kinds(size_t(count), RC_NULL_AREA);
  rcMarkWalkableTriangles(&context, config.walkableSlopeAngle, points, corners, near.data(), count, kinds.data());
  for (auto& one : kinds) {
    if (one != RC_NULL_AREA) one = area == NavigationWorld::NotWalkable ? RC_NULL_AREA : ToStored(area);
  }
  float covered = 0;
  // One triangle at a time, so that a pile of floors is noticed while it grows and not after it
  // has taken its time.
  for (size_t i = 0; i < cells.size(); ++i) {
    if (!rcRasterizeTriangles(&context, points, corners, &near[i * 3], &kinds[i], 1, *field, config.walkableClimb))
      return;
    covered += cells[i];
    if (covered < CellsAtOnce && i + 1 < cells.size()) continue;
    covered = 0;
    const auto [now, later] = ComparisonsOfFloors(*field);
    comparisonsLeft -= now;
    // The second sum is due once, with the last triangle. If what is left wouldn't cover it, it is
    // taken off early: 500 left and 600 due gives -100, which ends this tile. The budget belongs
    // to all tiles, so those not yet begun are skipped as well.
    if (i + 1 == cells.size() || comparisonsLeft < later) comparisonsLeft -= later;
    if (comparisonsLeft < 0) return;  // a tower would take long even here
  }
  // This one makes low obstacles walkable again, so it has to come before the two that take ground
  // away, or it could bring back what they removed.
  rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, *field);
  rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *field);
  rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *field);
  CompactField compact(rcAllocCompactHeightfield());
  if (!compact ||
      !rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *field, *compact) ||
      !rcErodeWalkableArea(&context, config.walkableRadius, *compact)) {
    return;
  }
  // MakeTile copies these back before each carving, so they have to be taken after the erosion.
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
      // Into the space of the surface, turned and moved but not scaled. The point is the middle of
      // a cell at the height of its floor.
      const Vector3 away = back * (point - pose.position) - box.center;
      // A box given with a negative size has the same inside as one with a positive size.
      const bool isInside = std::abs(away.x) <= std::abs(box.extents.x) &&
                            std::abs(away.y) <= std::abs(box.extents.y) && std::abs(away.z) <= std::abs(box.extents.z);
      // Written to the tile's own areas, because MakeTile overwrites those in the field with them.
      if (!isInside) tile.areas[i] = RC_NULL_AREA;
    }
  }
}

// Of the edges of a region's holes, which become one with the edge around it. A region without holes has one cell more
// than it has pairs of neighbours, less its squares of four; each hole takes one away.
double ComparisonsOfHoles(const rcCompactHeightfield& field) {
  // Regions are numbered from 1 to maxRegions, which rcBuildRegions sets, so that has to run
  // first. Border regions carry a flag that would lead far outside of this list; they are skipped
  // below.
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
        // Side 2 is towards +x and side 1 towards +z. Looking only these two ways counts each pair
        // once, and each square at its lowest corner.
        const int right = next(x, z, i, 2), above = next(x, z, i, 1);
        const bool isPair = right >= 0 && above >= 0;
        const bool isSquare = isPair && next(x + 1, z, right, 1) >= 0 && next(x, z + 1, above, 2) >= 0;
        // A full block of 3 by 3 has 9 cells, 12 pairs and 4 squares: 9 - 12 + 4 = 1, no hole.
        // Without its middle it has 8 cells, 8 pairs and no square: 0, one hole.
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
    // The cube makes one long outline dearer than many short ones: 100 corners count 1,000,000,
    // ten outlines of 10 corners only 10,000.
    comparisons += std::pow(each.nverts, 3.0);
    corners += each.nverts;
  }
  return corners > PolygonsOfTile * CornersOfPolygon ? INFINITY : comparisons;  // the mesh wouldn't take them
}

}  // namespace

rcConfig ConfigOf(const NavGround& ground) {
  const auto& agent = ground.settings.agent;
  const auto& voxels = ground.voxels;
  rcConfig config{};
  config.cs = voxels.size;
  config.ch = voxels.height;
  config.walkableSlopeAngle = std::clamp(agent.maxSlope, 0.0f, 89.0f);
  // Height and radius are rounded up and the climb down, so that rounding takes ground away and
  // never lets anybody through where they don't fit. Below 3 cells Recast refuses the height.
  config.walkableHeight = std::max(3, int(std::ceil(agent.height / config.ch)));
  config.walkableClimb = std::max(0, int(std::floor(agent.stepHeight / config.ch)));
  // BuildNavMesh likes to make voxels a third of the radius. Should the division then give a
  // little more than 3, the 0.01 keeps it from becoming 4.
  config.walkableRadius = int(std::ceil(agent.radius / config.cs - 0.01f));
  config.maxEdgeLen = int(12 / config.cs);
  config.maxSimplificationError = 1.3f;
  // From square units to cells: an area of 2 with voxels of 0.5 is 8 cells.
  config.minRegionArea = int(std::max(0.0f, ground.settings.minRegionArea) / (config.cs * config.cs));
  config.mergeRegionArea = 400;
  config.maxVertsPerPoly = CornersOfPolygon;
  config.tileSize = voxels.tile;
  // Erosion also eats as many cells as the radius from the rim of the field, so the border has to
  // be wider. A tile of 128 cells with a radius of 3 has a border of 6, and a field of 140.
  config.borderSize = config.walkableRadius + 3;
  config.width = config.height = config.tileSize + config.borderSize * 2;
  // The larger the ground, the fewer places tell how high it lies where it is uneven.
  config.detailSampleDist = config.cs * std::clamp(std::sqrt(float(ground.spans) / 500'000) * 6, 6.0f, 24.0f);
  config.detailSampleMaxError = config.ch;
  return config;
}

// Needs a tile with a field. It works in that field although the tile is const, so two calls for
// one tile must not overlap. The result is empty if nothing could be made; otherwise its bytes
// come from Detour's allocator, and the caller has to release them or pass them on to a dtNavMesh
// that does.
std::span<uint8_t> MakeTile(const NavGround& ground, const NavGround::Tile& tile,
                            std::span<const Crossing> connections,
                            const std::function<void(rcContext&, rcCompactHeightfield&)>& carve,
                            const FlagOfArea& flagOf, double& comparisonsLeft) {
  const auto config = ConfigOf(ground);
  auto& field = *tile.field;
  // Undoes the carving of an earlier call.
  std::ranges::copy(tile.areas, field.areas);
  rcContext context(false);
  carve(context, field);
  Contours contours(rcAllocContourSet());
  PolyMesh mesh(rcAllocPolyMesh());
  DetailMesh detail(rcAllocPolyMeshDetail());
  double tileLeft = MostOfCorners;
  // Charges both the budget of this tile and that of the caller. What is refused is never done, so
  // the caller pays only for the steps before it; this also keeps an infinite estimate out of the
  // sum.
  const auto take = [&](double comparisons) {
    const bool isTaken = comparisons <= tileLeft;
    if (!isTaken) {
      LogWarning("the ground has too many corners");
      comparisons = 200.0 * config.width * config.height;  // until here, at least
    }
    tileLeft -= comparisons;
    comparisonsLeft -= comparisons;
    return isTaken;
  };
  // The order matters: holes can be counted once there are regions, and have to be before the
  // contours join them; corners have to be counted before the polygons are made of them. The first
  // step that fails or costs too much ends the tile.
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
    // Two ends of three floats each: connection i has its six from ends[i * 6], and one entry in
    // each of the other lists. The lists have to live until dtCreateNavMeshData returns, as params
    // only points to them.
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
  // Detour also compares the edges of neighbouring tiles by this height. Two cells leave room for
  // rounding where the steps are lower than that.
  params.walkableClimb = std::max(ground.settings.agent.stepHeight, config.ch * 2);
  params.tileX = tile.x;
  params.tileY = tile.y;
  params.tileLayer = ground.layer;
  // Recast has already taken the border off these bounds, so they are those of the tile alone.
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

// Returns false, with a warning, whenever no ground comes of it; the former ground then stays in
// use, as _ground is replaced only at the end.
bool NavMeshSurface::BuildNavMesh() {
  const auto geometry = Collect();
  if (geometry.indices.size() < 3) return LogWarning("there is no ground to walk on"), false;
  auto ground = std::make_shared<NavGround>();
  ground->settings = BuildSettings();
  auto& agent = ground->settings.agent;
  agent.id = agentTypeID;
  // Clamping wouldn't help against NaN, so what isn't finite gets the usual value: a radius of -1
  // becomes 0.01, one of NaN 0.5.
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
  // A given size is made coarser if the ground would be more than 8000 voxels from side to side:
  // 16,000 units need voxels of 2.
  const float finest = isGiven ? std::max({0.01f, bounds.Size().x / 8000, bounds.Size().z / 8000}) : 0.01f;
  const float voxel = isGiven ? ground->settings.voxelSize : agent.radius / 3;
  ground->voxels.size = valid(voxel, finest, std::max(finest, 10.0f), 0.2f);
  constexpr float mostAside = 60;  // tiles: of small ones large ground would have too many
  // Ground 1500 wide with voxels of 0.25 wants tiles of at least 1500 / 0.25 / 60 = 100 cells.
  const int least = int(std::max(bounds.Size().x, bounds.Size().z) / ground->voxels.size / mostAside);
  // A tile has room for some 300 trees: with 22 m from side to side, for a wood through which one can still walk.
  const int usual = std::clamp(int(22 / ground->voxels.size), 128, 256);
  const int tile = ground->settings.tileSize > 0 ? ground->settings.tileSize : usual;
  ground->voxels.tile = std::clamp(std::max(tile, least), 16, 1024);
  // Where there is a grid for this kind of agent already, it replaces the voxels chosen above;
  // only their size lives on, as a wish to Resize.
  const auto* grid = Owner().GetScene().Navigation().GridOf(agentTypeID, _ground.get());
  if (grid) {
    const float wanted = std::exchange(ground->voxels, *grid).size;
    ground->voxels.Resize(wanted);
  }

  // The library counts to 8191, and ground may lie far above other ground. But steps have to be seen all the same.
  const float coarse = std::min((bounds.Size().y + agent.height * 2) / 8000, agent.stepHeight / 2);
  // Usually half as high as wide. With voxels of 0.2, an agent of 2 and ground 1196 high it is
  // 1200 / 8000 = 0.15 instead of 0.1, if steps are at least 0.3.
  ground->voxels.height = std::max(ground->voxels.size / 2, coarse);

  const auto min = bounds.Min(), max = bounds.Max();
  // This and the two functions below read the voxels anew at each call, so their answers change
  // once the size does.
  auto index = [&](float place) { return int(std::floor(place / ground->voxels.TileSize())); };
  const auto tilesWith = [&](const Bounds& box) {  // those that see something of it
    const float border = float(ConfigOf(*ground).borderSize + 1) * ground->voxels.size;
    const auto low = box.Min(), high = box.Max();
    return std::array{std::max(index(low.x - border), index(min.x)), std::min(index(high.x + border), index(max.x)),
                      std::max(index(low.z - border), index(min.z)), std::min(index(high.z + border), index(max.z))};
  };
  double area = 0, edges = 0, pieces = 0;  // of all triangles, which may lie on each other, seen from above
  for (size_t i = 0; i + 2 < geometry.indices.size(); i += 3) {
    const auto box = BoundsOf(geometry, &geometry.indices[i]);
    const float up = AreaOf(geometry, &geometry.indices[i]);
    area += up > 0 ? up : up * -0.2f;  // there is little to do where nobody walks
    edges += box.Size().x + box.Size().z;
    const auto [left, right, front, back] = tilesWith(box);
    pieces += double(right - left + 1) * (back - front + 1);
  }
  const auto isTooLarge = [&] {
    const int64_t tiles = int64_t(index(max.x) - index(min.x) + 1) * (index(max.z) - index(min.z) + 1);
    const int64_t side = ConfigOf(*ground).width;
    // The cells count with the borders of their tiles. The triangles are estimated much as in
    // Rasterize: an area of 100, edges of 40 and 10 pieces, with voxels of 0.5, give (200 + 20) /
    // 0.5 + 10 = 450.
    return tiles > MostTiles || tiles * side * side > MostCells ||
           (area / ground->voxels.size + edges / 2) / ground->voxels.size + pieces > MostCovered;
  };
  // Large ground has larger ones, or their edges would take too much.
  if (!grid && tile == usual && isTooLarge()) ground->voxels.tile = std::max(ground->voxels.tile, 256);
  // Rasterize takes the top of its field from these bounds, so the highest floor has room above it
  // for somebody to stand.
  bounds.extents.y += agent.height;
  const Pose pose{Owner().Position(), Owner().Rotation()};
  std::atomic<int64_t> comparisonsLeft = 0;
  const auto rasterize = [&] {
    // This may run several times, each time with coarser voxels, and begins from nothing: new
    // tiles, new lists and a full budget.
    ground->tiles.clear();
    for (int y = index(min.z); y <= index(max.z); ++y) {
      for (int x = index(min.x); x <= index(max.x); ++x) ground->tiles.push_back({x, y, nullptr, {}});
    }
    const int firstX = index(min.x), firstY = index(min.z), columns = index(max.x) - firstX + 1;
    std::vector<std::vector<int>> triangles(ground->tiles.size());  // of each
    for (size_t i = 0; i + 2 < geometry.indices.size(); i += 3) {
      const auto [left, right, front, back] = tilesWith(BoundsOf(geometry, &geometry.indices[i]));
      for (int y = front; y <= back; ++y) {
        for (int x = left; x <= right; ++x) {
          // The tiles were added row by row, and this finds them again: with 4 columns, the third
          // of the second row is 1 * 4 + 2 = 6. A triangle near an edge goes to each tile whose
          // border it touches.
          auto& there = triangles[size_t((y - firstY) * columns + x - firstX)];
          there.insert(there.end(), &geometry.indices[i], &geometry.indices[i] + 3);
        }
      }
    }
    comparisonsLeft = MostOfFloors;
    // Each call writes to its own tile alone; the budget is all they share, and it is atomic.
    ForEachInParallel(ground->tiles.size(), [&](size_t i) {
      auto& tile = ground->tiles[i];
      if (comparisonsLeft < 0) return;
      Rasterize(geometry, triangles[i], *ground, bounds, defaultArea, tile, comparisonsLeft);
      if (collectObjects == Objects::Volume && !mesh) Clip(tile, pose, Bounds{center, this->size * 0.5f});
    });
    return comparisonsLeft >= 0;
  };
  // Large ground is seen in less detail, as long as whoever walks there is wider than that.
  const float coarsest = isGiven ? 0 : agent.radius * 1.2f, finestSeen = ground->voxels.size;
  while (isTooLarge() || !rasterize()) {
    const float before = ground->voxels.size;
    // By a fifth each time, but straight to the coarsest if the floors were too many, since each
    // such try is expensive. With a radius of 0.5 the last size is 0.6.
    if (before < coarsest) ground->voxels.Resize(comparisonsLeft < 0 ? coarsest : std::min(before * 1.2f, coarsest));
    // Without a larger size the next round would end the same way, and the loop would never stop.
    if (ground->voxels.size <= before) return LogWarning("the ground is too large"), false;
  }
  if (ground->voxels.size > finestSeen * 1.3f)
    LogWarning("the ground is so large, or has so many floors, that stairs and narrow ways may be missing");
  std::erase_if(ground->tiles, [](auto& tile) {
    return !tile.field || std::ranges::all_of(tile.areas, [](uint8_t area) { return area == RC_NULL_AREA; });
  });
  if (ground->tiles.empty()) return LogWarning("nobody could walk on this ground"), false;
  // ConfigOf needs the sum when MakeTile asks for the spacing of the heights, so it has to be
  // complete before the ground is handed over.
  for (auto& tile : ground->tiles) ground->spans += tile.field->spanCount;
  RemoveData();
  _ground = std::move(ground);
  if (IsActive()) AddData();
  return true;
}

}  // namespace Vaziza::Engine
