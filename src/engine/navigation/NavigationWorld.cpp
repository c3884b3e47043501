/*
 * Keeps one Detour mesh with its query for each type of agent, fills it tile by tile from the
 * grounds that surfaces add, and answers questions about places and ways from it. Links and
 * obstacles only note the tiles they touch; Refresh builds those later, and FindLand calls it
 * first, so that answers come from ground as new as the budgets allow. Update refills the budgets,
 * builds waiting surfaces, looks for links and obstacles that have moved, refreshes, and moves the
 * agents last, so that they walk on what has just changed. Whenever ground changes the version
 * goes up, which tells agents to look again where they stand and to plan anew.
 */
#include "engine/navigation/NavigationWorld.h"

#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include "base/Usage.h"
#include "engine/EngineLog.h"
#include "engine/navigation/NavGround.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/navigation/NavMeshLink.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

namespace {

constexpr int MostPolygons = 2048;  // of a path
constexpr int MostNodes = 10240;    // looked at to find one: large ground with many things on it needs them
// What links and obstacles touch is built anew at once, as long as they don't touch more than so many in every frame.
constexpr int64_t CellsOfAFrame = 1'000'000;
// An empty budget is full again after ten updates; one below 0 takes longer.
constexpr double CornersOfAFrame = MostOfCorners / 10;
constexpr double SecondsOfAFrame = 3;  // of work for surfaces that come with ground of their own: what is left waits
constexpr float EndReach = 2;  // how far from the ground a path may begin and end
constexpr uint8_t FirstCostlyLink = 33;  // from here on areas stand for the costs of single links

}  // namespace

// Agents, links, obstacles and surfaces enter themselves here when enabled and take themselves out
// when disabled. The pointers to them own nothing, so one that stayed in after its object is gone
// would dangle.
struct NavigationWorld::State {
  using TileKey = std::tuple<NavGround*, int, int>;
  struct Land {  // of one type of agent
    uint32_t number;  // another one for each: the polygons of all have the same numbers
    // From the first ground of this type. The mesh has one tile size only, so AddData lets later
    // grounds in only if theirs is the same.
    Voxels voxels;
    // Stands before the query, which points into it: members go in reverse order, so the query is
    // freed first.
    Owned<dtNavMesh, dtFreeNavMesh> mesh{dtAllocNavMesh()};
    Owned<dtNavMeshQuery, dtFreeNavMeshQuery> query{dtAllocNavMeshQuery()};
    std::vector<Ref<NavGround>> grounds;
    // A set, so that a tile touched by many things is still built once in a Refresh.
    std::set<TileKey> outdated;
    std::set<TileKey> touched;  // by links and obstacles: they may have to wait
    TileKey lastInTurn{};
  };
  std::map<int, Land> lands;
  // Only ever appended to: finished tiles hold bits that stand for positions in here, and another
  // order would change their meaning.
  std::vector<int> areas;  // in use: each has a bit among those of a polygon
  std::array<float, 32> costs;
  // NaN marks a free slot. Detour has 64 areas, so from 33 on there is room for 31 different
  // costs.
  std::array<float, DT_MAX_AREAS - FirstCostlyLink> linkCosts;
  std::vector<NavMeshAgent*> agents;
  std::vector<NavLink*> links;  // the oldest first, and so by their numbers
  std::vector<NavMeshObstacle*> obstacles;
  std::deque<NavMeshSurface*> unbuilt;
  uint32_t version = 1, lastLand = 0, lastLink = 0;
  // Begins full, so that a scene can be set up with its obstacles without waiting for frames to
  // pass.
  int64_t cellsLeft = MostCells;
  double comparisonsLeft = MostOfCorners;  // below 0: what else there is to build waits
  double secondsLeft = SecondsOfAFrame;

  State() {
    costs.fill(1);
    linkCosts.fill(NAN);
  }

  // The bit is the position in areas: with areas 0 and 2 in use, area 2 gets 1 << 1 = 2. A new
  // area takes the next bit. From the seventeenth on they share the last one, so whether they may
  // be walked on depends on the mask bit of the sixteenth.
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
    // Turns a mask of areas into one of positions: with areas 0 and 2 in use, mask 4 gives flags
    // 2. Areas that no tile has had yet drop out.
    for (size_t i = 0; i < areas.size(); ++i) flags |= uint16_t((mask >> areas[i] & 1) << i);
    filter.setIncludeFlags(flags);
    for (int area = 0; area < 32; ++area) filter.setAreaCost(ToStored(area), costs[size_t(area)]);
    // After the common costs, which would overwrite those of the agent otherwise.
    if (own) {
      for (auto& [area, cost] : *own) filter.setAreaCost(ToStored(area), cost);
    }
    for (size_t i = 0; i < linkCosts.size(); ++i) {
      // The order of the arguments matters: when the second is NaN, std::max gives back the first,
      // so a free slot costs 1.
      filter.setAreaCost(FirstCostlyLink + int(i), std::max(1.0f, linkCosts[i]));
    }
    return filter;
  }

  // Null if there is no ground to ask. An unknown type gets the only land there is, but with two
  // or more lands it gets none, as there would be no telling which. Since this refreshes first,
  // the version may have changed when it returns.
  Land* FindLand(int agentType) {
    Refresh();
    auto found = lands.find(agentType);
    if (found == lands.end() && lands.size() == 1) found = lands.begin();  // better than none
    return found == lands.end() || found->second.grounds.empty() ? nullptr : &found->second;
  }

  // --- The ground

  bool Add(const Ref<NavGround>& ground) {
    const int type = ground->settings.agent.id;
    // The number goes up even when the land is there already. Gaps do no harm; what counts is that
    // a land made anew never gets an earlier number, which agents may still hold.
    auto [place, isNew] = lands.try_emplace(type, ++lastLand, ground->voxels);
    auto& land = place->second;
    if (isNew) {
      // The origin stays at zero, so tile x covers x * size to (x + 1) * size in the world. Touch
      // and ConnectionsOf count on that.
      dtNavMeshParams params{};
      params.tileWidth = params.tileHeight = land.voxels.TileSize();
      params.maxTiles = MostTiles;
      params.maxPolys = PolygonsOfTile;
      // A land whose mesh failed to start must go again, or the next ground would find it, take it
      // for a finished one and skip this.
      if (dtStatusFailed(land.mesh->init(&params)) || dtStatusFailed(land.query->init(land.mesh.get(), MostNodes))) {
        lands.erase(place);
        return false;
      }
    }
    // Grounds of one land may have tiles at the same x and y, and the layer keeps them apart. The
    // lowest free one is taken: with 0 and 2 in use, 1.
    int layer = 0;
    while (std::ranges::any_of(land.grounds, [&](auto& other) { return other->layer == layer; })) ++layer;
    ground->layer = layer;
    land.grounds.push_back(ground);
    for (auto& tile : ground->tiles) land.outdated.emplace(ground.get(), tile.x, tile.y);
    // Builds what the budget allows. True means that the ground belongs to the land, not that each
    // of its tiles is there yet.
    Refresh();
    return true;
  }

  // The tiles go while the ground still has its layer, since they are found by it. Both sets are
  // cleared of its pointer too, or a later Refresh would build from a ground that may be gone.
  void Remove(const Ref<NavGround>& ground) {
    auto found = lands.find(ground->settings.agent.id);
    if (found == lands.end()) return;
    auto& land = found->second;
    for (auto& tile : ground->tiles) RemoveTile(land, *ground, tile.x, tile.y);
    for (auto* tiles : {&land.outdated, &land.touched}) {
      std::erase_if(*tiles, [&](auto& tile) { return std::get<0>(tile) == ground.get(); });
    }
    std::erase(land.grounds, ground);
    // The sign for not added, which AddData and RemoveData go by.
    ground->layer = -1;
    ++version;
    // The next ground of this type then starts a new land and may bring another tile size.
    if (land.grounds.empty()) lands.erase(found);
  }

  static void RemoveTile(Land& land, const NavGround& ground, int x, int y) {
    // The mesh owns the data of its tiles, because of DT_TILE_FREE_DATA, and frees it here; so
    // nothing is asked back.
    if (auto ref = land.mesh->getTileRefAt(x, y, ground.layer)) land.mesh->removeTile(ref, nullptr, nullptr);
  }

  // What a link or an obstacle touches is built again, before somebody asks for a way.
  void Touch(const Bounds& area) {
    // Goes by x and z alone, so things high above a tile touch it too. Borders count for both
    // sides: with tiles of 10, an area from 8 to 10 touches tiles 0 and 1.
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
  // Has some width, so that a point close to a border touches the neighbour as well.
  void Touch(Vector3 point) { Touch(Bounds{point, {1, 1, 1}}); }

  void TakeTouched(Land& land) {  // in turn, so that all come to theirs
    while (!land.touched.empty() && cellsLeft > 0 && comparisonsLeft >= 0) {
      // The next one after the last taken, and from the end back to the beginning. If it always
      // were the first, a tile touched in every frame could keep those behind it waiting for ever.
      auto next = land.touched.upper_bound(land.lastInTurn);
      if (next == land.touched.end()) next = land.touched.begin();
      land.lastInTurn = *next;
      const int64_t side = ConfigOf(*std::get<0>(*next)).width;
      // May go below 0, as a tile is taken whole, and later frames pay that back. With a width of
      // 300 a tile costs 90,000: a budget of 1,000,000 takes twelve of them and ends at -80,000.
      cellsLeft -= side * side;
      land.outdated.insert(land.touched.extract(next));
    }
  }

  // Counts where the area changes from one entry to the next: 1 1 0 0 1 gives 2. Enough for
  // sorting, and cheap.
  static int EdgesOf(const NavGround::Tile& tile) {  // about as many as there are
    int edges = 0;
    for (size_t i = 1; i < tile.areas.size(); ++i) edges += tile.areas[i] != tile.areas[i - 1];
    return edges;
  }

  // Builds the outdated tiles of all lands, and of the touched ones as many as the budgets allow.
  // With nothing to do it costs little, so it can be called before every question.
  void Refresh() {
    for (auto& [type, land] : lands) {
      TakeTouched(land);
      if (land.outdated.empty()) continue;
      const auto outdated = std::exchange(land.outdated, {});
      // Before the tiles are made, so that slots no link needs any more are free for the links in
      // them.
      ForgetLinkCosts();
      // First of all, so that these two have bits of their own, however many other kinds the
      // grounds bring.
      for (auto area : {Walkable, Jump}) FlagOf(area);
      const auto flagOf = [this](int area) { return FlagOf(area); };
      std::vector<std::tuple<int, NavGround*, NavGround::Tile*>> tiles;  // those with the fewest edges come first
      for (auto& [ground, x, y] : outdated) {
        auto tile = std::ranges::find_if(ground->tiles, [&](auto& one) { return one.x == x && one.y == y; });
        tiles.emplace_back(EdgesOf(*tile), ground, &*tile);
      }
      // If the budget runs out at a tile with many edges, the simple ones are done already and
      // don't wait behind it.
      std::ranges::sort(tiles);
      for (auto& [edges, ground, tile] : tiles) {
        const TileKey key{ground, tile->x, tile->y};
        if (comparisonsLeft < 0) {
          // Back to those that may wait, as outdated has been emptied. The old tile stays in the
          // mesh until its turn comes, so there is something to walk on meanwhile.
          land.touched.insert(key);
          continue;
        }
        // It may have been touched as well as outdated; being built once does for both.
        land.touched.erase(key);
        // The old one must go first: Detour refuses a tile where there is one already. It goes
        // even if nothing new comes, as when obstacles cover all of it.
        RemoveTile(land, *ground, tile->x, tile->y);
        const auto made = MakeTile(*ground, *tile, ConnectionsOf(*ground, *tile),
                                   [&](auto& context, auto& field) { Carve(*ground, context, field); }, flagOf,
                                   comparisonsLeft);
        if (made.empty()) continue;
        // On success the mesh owns the data. On failure it doesn't, so the data has to be freed
        // here.
        if (dtStatusFailed(land.mesh->addTile(made.data(), int(made.size()), DT_TILE_FREE_DATA, 0, nullptr))) {
          dtFree(made.data());
          LogWarning("the ground has too many corners");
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
    // Written so that NaN counts as no cost of its own too, just like a negative number.
    if (!(link.costModifier >= 0)) return ToStored(link.area);
    auto found = std::ranges::find(linkCosts, link.costModifier);
    // No slot has this cost yet, so it takes the first free one. The third slot, for example, is
    // stored as 33 + 2 = 35.
    if (found == linkCosts.end()) found = std::ranges::find_if(linkCosts, [](float cost) { return std::isnan(cost); });
    if (found == linkCosts.end()) return ToStored(link.area);
    *found = link.costModifier;
    return uint8_t(FirstCostlyLink + (found - linkCosts.begin()));
  }

  // A link belongs to the tile its start lies in, and to no other. That is why links touch only
  // the place of their start.
  std::vector<Crossing> ConnectionsOf(const NavGround& ground, const NavGround::Tile& tile) {
    const float size = ground.voxels.TileSize();
    std::vector<Crossing> connections;
    for (auto* each : links) {
      auto& link = *each;
      if (!link.activated || link.agentTypeID != ground.settings.agent.id) continue;
      // Rounded down, as a cast would go towards zero: with tiles of 10, x = -5 lies in tile -1,
      // not 0.
      if (int(std::floor(link._start.x / size)) != tile.x || int(std::floor(link._start.z / size)) != tile.y) continue;
      // At least two radii of the agent, so that a narrow link still meets the ground at its ends:
      // radius 0.5 and width 1 give 1. The number goes along so that FindPath can get back from
      // the mesh to the link.
      connections.push_back({link._start, link._end, std::max(link.width / 2, ground.settings.agent.radius * 2),
                             StoredFor(link), FlagOf(link.area), link.bidirectional, link._number});
    }
    return connections;
  }

  // Takes the room of carved obstacles out of a tile while it is being made. The ground is for the
  // middle of an agent, so each hole is wider by the agent's radius. It also begins lower by the
  // agent's height, since there is no standing where the head would be inside: a box from 1 to 2
  // with an agent 2 high takes floors from -1 to 2.
  void Carve(const NavGround& ground, rcContext& context, rcCompactHeightfield& field) {
    const float radius = ground.settings.agent.radius;
    const Vector3 low{field.bmin[0], 0, field.bmin[2]}, high{field.bmax[0], 0, field.bmax[2]};
    double areaLeft = 200.0 * (high.x - low.x) * (high.z - low.z);  // there may be thousands of walls on each other
    const auto isThere = [&](Vector3 middle, float reach) {
      const float width = std::min(middle.x + reach, high.x) - std::max(middle.x - reach, low.x);
      const float depth = std::min(middle.z + reach, high.z) - std::max(middle.z - reach, low.z);
      // Not there at all, or not a number; both must not be charged to the budget.
      if (!(width > 0 && depth > 0)) return false;
      // Charged by the part within the field, which is about what marking costs. On a field of 10
      // by 10 the budget is 20,000: 199 obstacles that cover all of it are marked, and further
      // ones are left out.
      areaLeft -= width * depth;
      return areaLeft > 0;
    };
    for (auto* obstacle : obstacles) {
      // The others leave the ground as it is; agents step aside for them in Avoid.
      if (!obstacle->_carved) continue;
      const auto& pose = *obstacle->_carved;
      const auto scale = obstacle->Owner().LossyScale();
      // Sizes without sign, while the middle below keeps the sign: a mirrored node moves its
      // middle to the other side but has no negative extent.
      const Vector3 size{std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
      const auto middle =
          pose.At({obstacle->center.x * scale.x, obstacle->center.y * scale.y, obstacle->center.z * scale.z});
      if (obstacle->shape == NavMeshObstacle::Form::Capsule) {
        const float height = obstacle->height * size.y;
        const float foot[] = {middle.x, middle.y - height / 2 - ground.settings.agent.height, middle.z};
        const float reach = obstacle->radius * std::max(size.x, size.z) + radius;
        if (!isThere(middle, reach)) continue;
        rcMarkCylinderArea(&context, foot, reach, height + ground.settings.agent.height, RC_NULL_AREA, field);
        continue;
      }
      const float x = std::abs(obstacle->size.x * size.x) / 2 + radius,
                  z = std::abs(obstacle->size.z * size.z) / 2 + radius;
      // Half the diagonal holds the box however it is turned: with x = 3 and z = 4 it is 5.
      if (!isThere(middle, std::hypot(x, z))) continue;
      // Only the turn about the vertical counts, as the library marks upright prisms.
      const auto angle = pose.rotation.EulerAngles().y;
      const auto turn = Quaternion::Euler({0, angle, 0});
      const float half = std::abs(obstacle->size.y * size.y) / 2;
      std::array<Vector3, 4> corners;
      for (size_t i = 0; i < 4; ++i) {
        // Goes round the box: (-x, -z), (x, -z), (x, z), (-x, z). Crosswise the polygon would cut
        // itself.
        corners[i] = middle + turn * Vector3{i == 0 || i == 3 ? -x : x, 0, i < 2 ? -z : z};
      }
      rcMarkConvexPolyArea(&context, &corners[0].x, 4, middle.y - half - ground.settings.agent.height, middle.y + half,
                           RC_NULL_AREA, field);
    }
  }

  // The time is looked at between surfaces, not within one, so a long build runs to its end and
  // the rest waits for the next frame. Each is taken out before it is built: one that fails isn't
  // tried again in every frame.
  void BuildWaiting() {
    while (!unbuilt.empty() && secondsLeft > 0) {
      auto& surface = *unbuilt.front();
      unbuilt.pop_front();
      const double start = SecondsWorked();
      // Somebody may have built it while it was waiting.
      if (!surface.HasData()) surface.BuildNavMesh();
      secondsLeft -= SecondsWorked() - start;
    }
  }

  // --- Asking

  struct Spot {
    dtPolyRef polygon = 0;
    Vector3 point;
  };

  static std::optional<Spot> Nearest(const Land& land, Vector3 near, float radius, const dtQueryFilter& filter) {
    // The second test turns away NaN as well as negative numbers.
    if (!IsPlace(near) || !(radius >= 0)) return std::nullopt;
    radius = std::min(radius, 1000.0f);
    // Half the sides of a box, whose corners are farther away than the radius: with 2 they are at
    // about 3.46. The distance is therefore checked afterwards, with a little room for rounding.
    const float reach[] = {radius, radius, radius};
    Spot spot;
    // Finding nothing is no failure for the library: the status is good and the polygon stays 0.
    const auto status = land.query->findNearestPoly(&near.x, reach, &filter, &spot.polygon, &spot.point.x);
    // The library looks into a box.
    if (dtStatusFailed(status) || !spot.polygon || Length(spot.point - near) > radius + 0.001f) return std::nullopt;
    return spot;
  }

  // One bit for the area as the game counts it: area 3 gives 8. A polygon that is gone gives 0.
  static int32_t MaskOf(const Land& land, dtPolyRef polygon) {
    uint8_t area = 1;
    if (dtStatusFailed(land.mesh->getPolyArea(polygon, &area))) return 0;
    return int32_t(1u << FromStored(area));
  }

  // First the polygons to cross, then the corners of the shortest line through them. An empty path
  // means that an end is farther than EndReach from the ground or that the search failed.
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
    // If the end can't be reached, Detour gives the way to the polygon nearest to it. The path
    // then ends at the point of that polygon closest to the end.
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
      // The index is that of the corner where the link begins, with its other end in the corner
      // after it. The agent looks links up by just this index.
      if (!(flags[i] & DT_STRAIGHTPATH_OFFMESH_CONNECTION)) continue;
      auto* connection = land.mesh->getOffMeshConnectionByRef(refs[i]);
      if (!connection) continue;
      const auto link = std::ranges::lower_bound(links, connection->userId, {}, &NavLink::_number);
      // The search gives the next higher number if the link has been taken out since the tile was
      // built; that would be the wrong one.
      if (link != links.end() && (*link)->_number == connection->userId) path.links[i] = *link;
    }
    path.corners = std::move(corners);
    path.status = isComplete ? NavMeshPathStatus::PathComplete : NavMeshPathStatus::PathPartial;
    return path;
  }

  // Goes straight over the ground until something stops it. With no ground at the start, or an end
  // that is no place, it counts as stopped at once.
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
    // Detour gives a huge part when nothing is in the way, hence the limit below. A part of 0.25
    // on 8 metres stops after 2.
    hit.hit = part < 1;
    hit.position = start->point + (to - start->point) * std::min(part, 1.0f);
    const auto last = count > 0 ? polygons[size_t(count - 1)] : start->polygon;
    // The ray runs in the plane, so the height must come from the polygon it ended in.
    if (float height; dtStatusSucceed(land.query->getPolyHeight(last, &hit.position.x, &height)))
      hit.position.y = height;
    // From the point that was asked for, not from the one found on the ground.
    hit.distance = Length(hit.position - from);
    hit.mask = MaskOf(land, last);
    return hit;
  }

  // --- Agents

  void MoveOnGround(NavMeshAgent& agent, Land& land, const dtQueryFilter& filter, Vector3 to) {
    auto polygon = dtPolyRef(agent._polygon);
    // A reference holds only as long as its tile: once that is built again it is no longer valid,
    // and the agent has to be found on the ground anew. The land is compared too, as another one
    // could have a valid polygon with the same number.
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
    // Slides along walls instead of stopping and never leaves the ground. The last polygon visited
    // is where the agent stands now, the start of its next step.
    land.query->moveAlongSurface(polygon, &agent._nextPosition.x, &to.x, &filter, &result.x, visited.data(), &count,
                                 int(visited.size()));
    if (count > 0) polygon = visited[size_t(count - 1)];
    // The step itself doesn't follow the height of the ground.
    if (float height; dtStatusSucceed(land.query->getPolyHeight(polygon, &result.x, &height))) result.y = height;
    agent._polygon = polygon;
    agent._nextPosition = result;
  }

  // Who comes too near steps aside, unless the other one has to.
  Vector3 Avoid(const NavMeshAgent& agent) const {
    Vector3 aside;
    auto push = [&](Vector3 at, float reach) {
      Vector3 away = agent._nextPosition - at;
      // On another floor, above or below.
      if (std::abs(away.y) > agent.height) return;
      away.y = 0;
      const float distance = Length(away);
      if (distance >= reach) return;
      // Two at the same place have no direction between them, so any will do; dividing by the
      // distance would give no number.
      const Vector3 direction = distance > 0.001f ? away / distance : Vector3{1, 0, 0};
      // From 0 at the edge to 1 at the same place: with a reach of 1 and a distance of 0.25 it is
      // 0.75.
      aside += direction * ((reach - distance) / reach);
      // Straight towards it there is no side to step to.
      if (Dot(direction, agent._desiredVelocity) < 0)
        aside += Cross({0, 1, 0}, direction) * (0.5f * (reach - distance) / reach);
    };
    const float left = agent.RemainingDistance();
    for (auto* other : agents) {
      // The lower number goes first. With equal ones both step aside.
      if (other == &agent || other->avoidancePriority > agent.avoidancePriority || !other->_isOnNavMesh) continue;
      const float reach = agent.radius + other->radius;
      if (left > reach) push(other->_nextPosition, reach);  // or all who go to one place would circle there for ever
    }
    for (auto* obstacle : obstacles) {
      // There is a hole in the ground for it already, and ways lead round that.
      if (obstacle->_carved) continue;
      const auto bounds = obstacle->WorldBounds();
      // From its foot, as agents have their position at their feet too; with the middle, a high
      // obstacle could seem to be on another floor.
      push(bounds.center - Vector3{0, bounds.extents.y, 0},
           agent.radius + std::max(bounds.extents.x, bounds.extents.z));
    }
    return aside;
  }

  // One step: find out whether the node or the ground has changed, choose the corner to go to, get
  // from that a wish, an avoiding push and a velocity, and then move along the surface.
  void Update(NavMeshAgent& agent, float seconds) {
    auto* land = FindLand(agent.agentTypeID);
    if (!land) {
      agent._isOnNavMesh = false;
      return;
    }
    // On a link there is no ground beneath, so nothing below applies until it is crossed.
    if (agent._link) return CrossLink(agent, seconds);
    const auto filter = Filter(agent.areaMask, &agent._areaCosts);
    const auto& node = agent.Owner();
    // The node goes its own way here, so its place must not count as a move by hand.
    if (!agent.updatePosition) agent._placed = node.Position();
    const bool wasMoved = node.Position() != agent._placed;
    // Whoever was moved is looked for where the node is now. When only the ground changed, the
    // agent keeps its place, but its path may lead through what is gone and is searched again.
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
      // At least one step long, or a fast agent would run past the corner and turn back to it:
      // speed 3.5 at 0.02 seconds gives 0.07. The last corner is never passed over; arriving there
      // is decided below.
      const float near = std::max(0.05f, agent.speed * seconds);
      auto flat = [](Vector3 v) { return Vector3{v.x, 0, v.z}; };
      while (agent._corner + 1 < path.corners.size() &&
             Length(flat(path.corners[agent._corner] - agent._nextPosition)) < near) {
        // A corner that begins a link isn't passed: the crossing starts and takes over from the
        // next update on. If the link is gone, the agent goes on as at any other corner.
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
      // The speed from which it can just stop at the end: with an acceleration of 8 and 1 metre
      // left, the root of 16, which is 4. The little on top keeps it from creeping at the end for
      // ever.
      if (agent.autoBraking)
        speed = std::min(speed, std::sqrt(2 * std::max(agent.acceleration, 0.1f) * remaining) + 0.05f);
      if (remaining <= std::max(agent.stoppingDistance, 0.02f)) {
        if (agent.stoppingDistance <= 0) agent.ResetPath();
      } else {
        // Not farther than the corner in this step.
        wanted = Normalized(way) * std::min(speed, Length(way) / std::max(seconds, 0.001f));
      }
    }
    // Before the push is added, as Avoid reads it to see whether somebody stands right ahead.
    agent._desiredVelocity = wanted;
    if (wanted != Vector3()) {
      wanted += Avoid(agent) * agent.speed;
      // The push may change the direction but must not make anybody faster.
      if (const float speed = Length(wanted); speed > agent.speed && speed > 0) wanted = wanted * (agent.speed / speed);
    }
    const Vector3 change = wanted - agent._velocity;
    const float most = std::max(agent.acceleration, 0.0f) * seconds, step = Length(change);
    const bool isSteered = std::exchange(agent._isSteered, false);  // by hand, in this step
    if (!isSteered) {
      // Acceleration limits the change: 8 at 0.02 seconds allows 0.16. Stopping is exempt and
      // happens at once, so that nobody slides past the end.
      agent._velocity = step <= most || wanted == Vector3() ? wanted : agent._velocity + change * (most / step);
    }
    if (agent._velocity == Vector3()) return;
    const auto before = agent._nextPosition;
    MoveOnGround(agent, *land, filter, before + agent._velocity * seconds);
    // Who cuts a corner, or runs past it, may have a wall before them: they go to it after all.
    const bool isHeld = !isSteered && Length(agent._nextPosition - before) < Length(agent._velocity) * seconds / 4;
    // The trace makes sure that there really is a wall, so that not every slow step starts a
    // search. With the new path a step is made at once, and not beyond its first corner.
    if (isHeld && agent.autoRepath && agent.HasPath() && Trace(*land, before, agent.SteeringTarget(), filter).hit &&
        agent.SetDestination(agent._destination)) {
      const auto way = agent.SteeringTarget() - agent._nextPosition;
      const float stride = std::max(0.05f, agent.speed * seconds);
      MoveOnGround(agent, *land, filter, agent._nextPosition + way * std::min(1.0f, stride / Length(way)));
    }
    if (agent.updateRotation) agent.Turn(agent._velocity, seconds);
    agent.Place();
  }

  // In a straight line and without the mesh, which has nothing between the two ends. Without
  // autoTraverseOffMeshLink the agent stays here until the game completes the crossing.
  static void CrossLink(NavMeshAgent& agent, float seconds) {
    if (!agent.autoTraverseOffMeshLink) return;
    const Vector3 way = agent._link->to - agent._nextPosition;
    const float step = agent.speed * seconds;
    if (Length(way) <= step) return agent.CompleteOffMeshLink();
    agent._nextPosition += Normalized(way) * step;
    agent.Place();
  }

  // Keeps the hole in the ground in step with the obstacle. Each change builds tiles anew, so a
  // hole stays while it still fits roughly.
  void Update(NavMeshObstacle& obstacle, float seconds) {
    const auto& node = obstacle.Owner();
    const Pose now{node.Position(), node.Rotation()};
    const bool hasMoved = Length(now.position - obstacle._lastPosition) > 0.001f;
    obstacle._lastPosition = now.position;
    obstacle._stillFor = hasMoved ? 0 : obstacle._stillFor + seconds;
    const bool mayCarve =
        obstacle.carving && (!obstacle.carveOnlyStationary || obstacle._stillFor >= obstacle.carvingTimeToStationary);
    const auto bounds = obstacle.WorldBounds();
    // Besides the place the extents of the bounds are compared, as a turn or another scale changes
    // the hole without moving it.
    const bool isThere =
        obstacle._carved && Length(obstacle._carved->position - now.position) <= obstacle.carvingMoveThreshold &&
        Length(bounds.extents - obstacle._hole.extents) <= std::max(obstacle.carvingMoveThreshold, 0.01f);
    if (isThere && obstacle.carving) return;
    if (obstacle._carved) {
      // By the old bounds: the tiles it was in have to be built again without it, even if it is
      // far away now.
      Touch(obstacle._hole);
      obstacle._carved.reset();
    }
    // With carveOnlyStationary a moving obstacle has no hole from here on, and agents step aside
    // for it until it has stood still long enough.
    if (!mayCarve || !now.IsFinite()) return;
    obstacle._carved = now;
    obstacle._hole = bounds;
    Touch(bounds);
  }
};

NavigationWorld::NavigationWorld() : _state(std::make_unique<State>()) {}
NavigationWorld::~NavigationWorld() = default;

// Made when first asked for, and only then does the loop get a phase for it; scenes without
// navigation pay nothing. The phase runs before that of the scene.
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

// The tiles a ground of this type has to fit, or null if it is free to choose: there is no land
// yet, or the ground itself is the only one in it.
const Voxels* NavigationWorld::GridOf(int agentType, const NavGround* but) const {
  auto land = _state->lands.find(agentType);
  const bool isAlone =
      land == _state->lands.end() || (land->second.grounds.size() == 1 && land->second.grounds[0].get() == but);
  return isAlone ? nullptr : &land->second.voxels;
}

const NavAgentType& NavigationWorld::AgentType(int id) const {
  auto found = std::ranges::find(agentTypes, id, &NavAgentType::id);
  // Static, because a reference to it is handed out.
  static const NavAgentType usual;
  return found != agentTypes.end() ? *found : agentTypes.empty() ? usual : agentTypes.front();
}

float NavigationWorld::AreaCost(int area) const { return area < 0 || area > 31 ? 1 : _state->costs[size_t(area)]; }

void NavigationWorld::SetAreaCost(int area, float cost) {
  if (area < 0 || area > 31) throw Error("there are 32 areas");
  // The search estimates the rest of a way by its straight length, as if a metre cost 1. Cheaper
  // ground would make that too much, and shorter ways would be missed; so 0.25 becomes 1.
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

// Looks no farther than 100. The mask is that of the ground beneath the asker, not of the edge.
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
  // One by one, so that each ground loses its layer and waiting surfaces leave the queue. If only
  // the lands were cleared, AddData would take the grounds for added and do nothing.
  for (auto* surface : _surfaces) surface->RemoveData();
  _state->lands.clear();
  ++_state->version;
}

void NavigationWorld::Update(float seconds) {
  beforeUpdate.SendToAll();
  auto& state = *_state;
  // What a frame leaves is saved up to the limit, and what it overdrew is paid back here.
  state.cellsLeft = std::min(state.cellsLeft + CellsOfAFrame, MostCells);
  state.comparisonsLeft = std::min(state.comparisonsLeft + CornersOfAFrame, MostOfCorners);
  // Set, not added to: neither spare time nor overrun carries over.
  state.secondsLeft = SecondsOfAFrame;
  state.BuildWaiting();
  for (auto* link : state.links) {
    if (link->autoUpdate && (link->Start() != link->_start || link->End() != link->_end)) link->UpdateLink();
  }
  for (auto* obstacle : state.obstacles) state.Update(*obstacle, seconds);
  state.Refresh();
  // By index, as an agent that is added meanwhile may move the whole vector.
  for (size_t i = 0; i < state.agents.size(); ++i) state.Update(*state.agents[i], seconds);
}

// --- Surfaces

void NavMeshSurface::AddData() {
  // Does nothing if it is added already, so it can be called again at will.
  if (!_ground || _ground->layer >= 0) return;
  auto& navigation = Owner().GetScene().Navigation();
  const auto* grid = navigation.GridOf(_ground->settings.agent.id, _ground.get());
  // Within a thousandth, as the sizes are computed and may differ by rounding.
  const bool isOnGrid = !grid || std::abs(grid->TileSize() / _ground->voxels.TileSize() - 1) < 0.001f;
  if (isOnGrid) navigation._state->Add(_ground);
  else BuildNavMesh();  // other ground has come meanwhile, with other tiles
}

// Takes the ground out of the world but keeps it, so that enabling again needs no new build.
void NavMeshSurface::RemoveData() {
  auto& state = *Owner().GetScene().Navigation()._state;
  std::erase(state.unbuilt, this);
  if (_ground && _ground->layer >= 0) state.Remove(_ground);
}

void NavMeshSurface::OnEnabled() {
  auto& navigation = Owner().GetScene().Navigation();
  navigation._surfaces.push_back(this);
  if (_ground || !mesh) return AddData();
  navigation._state->unbuilt.push_back(this);
  // At once, if there is time left in this frame; otherwise Update comes to it.
  navigation._state->BuildWaiting();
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
  // Rising numbers at the end keep the list sorted, which the search in FindPath needs.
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
  // Once for the old place and once for the new: the first tile has to lose the link, the second
  // to get it.
  state.Touch(_start);
  _start = Start();
  _end = End();
  state.Touch(_start);
}

// For changes that don't move the link, such as its cost or width, which are read only when its
// tile is built.
void NavLink::Refresh() {
  if (IsActive()) Owner().GetScene().Navigation()._state->Touch(_start);
}

void NavMeshObstacle::OnEnabled() {
  Owner().GetScene().Navigation()._state->obstacles.push_back(this);
  _stillFor = carvingTimeToStationary;  // it has stood here
  // So the first Update sees no move, and an obstacle that waits to stand still can carve right
  // then.
  _lastPosition = Owner().Position();
}

void NavMeshObstacle::OnDisabled() {
  auto& state = *Owner().GetScene().Navigation()._state;
  std::erase(state.obstacles, this);
  // Only one with a hole has tiles to be built again.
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

// The old path and velocity belong to the old place, so they go even if there is no ground at the
// new one.
bool NavMeshAgent::Warp(Vector3 position) {
  ResetPath();
  _velocity = {};
  return StandAt(position);
}

bool NavMeshAgent::StandAt(Vector3 position) {
  auto& state = *World()._state;
  auto* land = state.FindLand(agentTypeID);
  // Looks as far as the agent is high, so that tall ones find the ground from their middle too.
  // Its own costs are left out, as they matter for ways, not for what is near.
  const auto spot =
      land ? NavigationWorld::State::Nearest(*land, position, std::max(height, EndReach), state.Filter(areaMask))
           : std::nullopt;
  _isOnNavMesh = spot.has_value();
  if (!spot) return false;
  _polygon = spot->polygon;
  // Kept together with the polygon, which means nothing in another land.
  _land = land->number;
  _nextPosition = spot->point;
  Place();
  return true;
}

// Slides along walls like a step of its own, and leaves the path as it is.
void NavMeshAgent::Move(Vector3 offset) {
  auto& state = *World()._state;
  auto* land = state.FindLand(agentTypeID);
  if (!land || !_isOnNavMesh || !IsPlace(offset)) return;
  state.MoveOnGround(*this, *land, state.Filter(areaMask), _nextPosition + offset);
  Place();
}

// Only answers: the agent doesn't start to walk. Its own costs count, so this is the way it would
// choose itself.
NavMeshPath NavMeshAgent::CalculatePath(Vector3 target) const {
  auto& state = *World()._state;
  auto* land = state.FindLand(agentTypeID);
  return land && _isOnNavMesh ? state.FindPath(*land, _nextPosition, target, state.Filter(areaMask, &_areaCosts))
                              : NavMeshPath();
}

}  // namespace Vaziza::Engine
