/*
 * Turns the surfaces of a room into a graph of points and edges, and searches it for ways and
 * places. Build has to run first and again after changes; until it has found a point, searches
 * return nothing. The searches share the queue and keep their costs and parents in the points
 * themselves, so only one can run at a time. Each takes a new number and stamps the points it
 * touches with it, which makes values from earlier searches count as unset without clearing them.
 */
#include "world2d/NavGrid.h"

#include "engine/DataAsset.h"
#include "engine/Random.h"
#include "world2d/AvatarManager.h"

namespace Vaziza::VirtualWorld {

namespace {

// How far from the position asked for, in world units, a start or a single goal is looked for.
constexpr float SearchRadius = 2;

// Which neighbours a fine cell connects, by whether its x and z are odd. Both odd: the middle of a column, where people
// stand. Both even: a corner.
std::span<const Vector3Int> ConnectionDirections(Vector3Int cell) {
  // Cell (2, 3), for example, has an even x and an odd z, so it lies between the column middles
  // (1, 3) and (3, 3) and connects along x. Cell (2, 2) is a corner and connects the four middles
  // diagonal to it.
  static constexpr std::array corners{Vector3Int{-1, 0, 1}, Vector3Int{-1, 0, -1}, Vector3Int{1, 0, 1},
                                      Vector3Int{1, 0, -1}};
  static constexpr std::array alongX{Vector3Int{-1, 0, 0}, Vector3Int{1, 0, 0}};
  static constexpr std::array alongZ{Vector3Int{0, 0, 1}, Vector3Int{0, 0, -1}};
  if (cell.x % 2 == 0) return cell.z % 2 == 0 ? std::span<const Vector3Int>(corners) : alongX;
  return cell.z % 2 == 0 ? std::span<const Vector3Int>(alongZ) : std::span<const Vector3Int>();
}

constexpr std::array Neighbours{Vector3Int{-1, 0, 0}, Vector3Int{1, 0, 0},   Vector3Int{0, 0, 1}, Vector3Int{0, 0, -1},
                                Vector3Int{-1, 0, 1}, Vector3Int{-1, 0, -1}, Vector3Int{1, 0, 1}, Vector3Int{1, 0, -1}};

// Heights are left alone. A box wholly outside collapses: one from x = 12 to 14 with a limit of 10
// becomes 10 to 10, and its extent of 0 tells Build to drop it.
Bounds Clip(const Bounds& box, const Bounds& limits) {
  auto clamp = [&](Vector3 v) {
    const Vector3 min = limits.Min(), max = limits.Max();
    return Vector3{std::clamp(v.x, min.x, max.x), v.y, std::clamp(v.z, min.z, max.z)};
  };
  return Bounds::FromMinMax(clamp(box.Min()), clamp(box.Max()));
}

}  // namespace

void NavGridSettings::ReadFields(Engine::DataReader& fields) {
  FIELDS(walkHeight, stepHeight, jumpHeight, turningCost, stepCost, jumpCost);
}

// The small addition keeps a rise of exactly the jump height from being blocked by rounding.
float NavGrid::Reach() const { return _settings.jumpHeight + 0.01f; }

TravelType NavGrid::DeltaToTravelType(float rise) const {
  if (std::abs(rise) > Reach()) return TravelType::Blocked;
  if (rise < -_settings.stepHeight) return TravelType::JumpDown;
  if (rise < -_settings.walkHeight) return TravelType::StepDown;
  if (rise <= _settings.walkHeight) return TravelType::Walk;
  return rise <= _settings.stepHeight ? TravelType::StepUp : TravelType::JumpUp;
}

void NavGrid::Build() {
  _surfaceGrid.reset();
  _nodeGrid.reset();
  _points.clear();
  _edges.clear();
  // Numbers may start again because all points are new. A search counts up before it stamps
  // anything, so the 0 in a fresh point means that it has not been reached.
  _search = 0;

  std::vector<Surface> surfaces, passable;
  std::optional<Bounds> all;
  Owner().ForEachBelow<INavGridSurface>([&](INavGridSurface& surface) {
    if (surface.IsProjectile()) return;
    Surface entry{surface.IsWalkable(), surface.SurfaceBounds()};
    if (Limits) {
      const Bounds inside = Clip(entry.WorldBounds, *Limits);
      if (inside.extents.x <= 0 || inside.extents.z <= 0) return;
      entry.WorldBounds = inside;
    }
    if (!all) all = entry.WorldBounds;
    all->Encapsulate(entry.WorldBounds);
    (surface.IgnoredByPathFinding() ? passable : surfaces).push_back(entry);
  });
  if (!all) return;

  _surfaceGrid.emplace(*all, 1, 16, true);
  // The fine grid is a quarter of a unit smaller on each side, to match the shift of the stored
  // points.
  const Bounds inner{all->center, all->extents - GridOffset};
  _nodeGrid.emplace(inner, 2, 4, false);
  for (auto& surface : surfaces) _surfaceGrid->Add(surface);
  AddStandingPoints();
  // The outermost cells have nothing beyond them to connect.
  auto forEachInnerCell = [&](auto call) {
    const auto size = _nodeGrid->Size();
    for (int x = 1; x < size.x - 1; ++x) {
      for (int z = 1; z < size.y - 1; ++z) call(Vector3Int{x, 0, z});
    }
  };
  forEachInnerCell([&](Vector3Int cell) { AddConnection(cell); });
  // Edges need a pass of their own, once every connection is there, or they would miss points in
  // cells that come later. Connections only look at column middles, so the order of cells doesn't
  // matter to them.
  forEachInnerCell([&](Vector3Int cell) { AddEdges(cell); });
  // Added last, these neither carry standing points nor take headroom from others, yet SurfaceGrid
  // shows them.
  for (auto& surface : passable) _surfaceGrid->Add(surface);
}

void NavGrid::AddPoint(Vector3 position, bool isTransition) {
  const int index = int(_points.size());
  _points.push_back({.position = position, .isTransition = isTransition});
  // The box has no height, so the top of its slot in the grid is the height of the point.
  _nodeGrid->Add({index, {position, GridOffset}});
}

void NavGrid::AddStandingPoints() {
  constexpr float rounding = 0.0001f;
  const float height = AvatarManager::MaxAvatarHeight();
  _surfaceGrid->ForEachCell([&](Vector3Int cell) {
    const Vector3 middle = _surfaceGrid->CellToWorld(cell);
    for (auto& slot : _surfaceGrid->At(cell)) {
      if (!slot.Value.IsWalkable) continue;
      const Vector3 top{middle.x, slot.MaxY, middle.z};
      const Vector3 margin{HalfCell / 2, 0, HalfCell / 2};
      // The space tested is a quarter of a unit wide and begins just above the surface, so that
      // the surface doesn't block itself. With an avatar height of 2.25 and a top at 1, something
      // whose underside is at 3 leaves no room.
      const auto headroom = Bounds::FromMinMax(top - margin + Vector3{0, rounding, 0},
                                               top + margin + Vector3{0, height + rounding, 0});
      if (!_surfaceGrid->Overlap(headroom)) AddPoint(top + GridOffset, false);
    }
  });
}

// Gathers the heights beside the cell into levels, each as high as its highest member. Heights 0,
// 0.5 and 3 with the default reach give a level of 0.5 with two members and one of 3 with a single
// member; only the first gets a point, as the other has nothing to connect.
void NavGrid::AddConnection(Vector3Int cell) {
  struct Candidate {
    float height;
    int contributors;
  };
  std::vector<Candidate> candidates;
  const auto directions = ConnectionDirections(cell);
  for (auto direction : directions) {
    for (auto& slot : _nodeGrid->At(cell + direction)) {
      const auto near =
          std::ranges::find_if(candidates, [&](auto& c) { return std::abs(c.height - slot.MaxY) <= Reach(); });
      if (near == candidates.end()) {
        candidates.push_back({slot.MaxY, 1});
      } else {
        near->height = std::max(near->height, slot.MaxY);
        ++near->contributors;
      }
    }
  }
  const Vector3 middle = _nodeGrid->CellToWorld(cell);
  for (auto [height, contributors] : candidates) {
    if (contributors < 2) continue;
    // One side that is missing or lies a step lower is enough to make the point a transition,
    // where ways may pass but not end.
    const bool isLevel = std::ranges::all_of(directions, [&](auto direction) {
      return std::ranges::any_of(_nodeGrid->At(cell + direction), [&](auto& slot) {
        return DeltaToTravelType(slot.MaxY - height) == TravelType::Walk;
      });
    });
    AddPoint({middle.x, height, middle.z}, !isLevel);
  }
}

void NavGrid::AddEdges(Vector3Int cell) {
  for (auto& slot : _nodeGrid->At(cell)) {
    auto& point = _points[slot.Value.index];
    // The edges of a point lie side by side in the list, so the first and their number are enough
    // to find them again.
    point.firstEdge = uint32_t(_edges.size());
    for (auto direction : Neighbours) {
      for (auto& other : _nodeGrid->At(cell + direction)) {
        const auto& target = _points[other.Value.index];
        const auto type = DeltaToTravelType(target.position.y - point.position.y);
        // Two transitions are never linked directly, so there is a point to stand on between them.
        if (type == TravelType::Blocked || (point.isTransition && target.isTransition)) continue;
        const Vector3 way = target.position - point.position;
        const bool isStep = type == TravelType::StepUp || type == TravelType::StepDown;
        const float factor = type == TravelType::Walk ? 1 : isStep ? _settings.stepCost : _settings.jumpCost;
        // The length includes the rise: half a unit along and half a unit up make about 0.71
        // before the factor, so climbing costs more than level ground even with a factor of 1.
        _edges.push_back({type, other.Value.index, Length(way) * factor, Normalized(way)});
      }
    }
    point.edgeCount = uint32_t(_edges.size()) - point.firstEdge;
  }
}

int NavGrid::FindClosest(Vector3 position, float radius, bool isDestination) const {
  const Vector3 wanted = position + GridOffset;
  int closest = -1;
  float distance = std::numeric_limits<float>::infinity();
  // The radius spans a box and not a circle: with 2, a point 2 aside and 2 ahead can still be
  // found, though it is 2.8 away.
  _nodeGrid->ForEachCell(Bounds{wanted, {radius, radius, radius}}, [&](Vector3Int cell) {
    for (auto& slot : _nodeGrid->At(cell)) {
      const auto& point = _points[slot.Value.index];
      const Vector3 way = point.position - wanted;
      if ((isDestination && point.isTransition) || !(Dot(way, way) < distance)) continue;
      distance = Dot(way, way);
      closest = slot.Value.index;
    }
  });
  return closest;
}

// Stamps goals with the current search number, so the caller has to raise that first. Without
// bounds there is one goal; with them, every point to stand on in the widened box is one, and
// costs more the farther it lies from the destination.
bool NavGrid::MarkGoals(Vector3 destination, const std::optional<Bounds>& bounds) {
  auto mark = [&](int index, float cost) {
    _points[index].targetSearch = _search;
    _points[index].targetCost = cost;
  };
  if (!bounds) {
    const int goal = FindClosest(destination, SearchRadius, true);
    if (goal >= 0) mark(goal, 0);
    return goal >= 0;
  }
  const Vector3 min = bounds->Min(), max = bounds->Max();
  const auto box = Bounds::FromMinMax({min.x - 1, destination.y - Reach(), min.z - 1},
                                      {max.x + 1, destination.y + Reach(), max.z + 1});
  bool isFound = false;
  _nodeGrid->ForEachCell(box, [&](Vector3Int cell) {
    for (auto& slot : _nodeGrid->At(cell)) {
      const auto& point = _points[slot.Value.index];
      const Vector3 from = point.position - box.center, way = point.position - destination;
      // The cells visited may reach beyond the box, so each point is checked again.
      const bool isInside = std::abs(from.x) <= box.extents.x && std::abs(from.y) <= box.extents.y &&
                            std::abs(from.z) <= box.extents.z;
      if (point.isTransition || !isInside) continue;
      mark(slot.Value.index, std::hypot(way.x, way.z));
      isFound = true;
    }
  });
  return isFound;
}

// An A* search: the queue is ordered by the cost so far plus the straight distance to the
// destination, and the first goal taken from it ends the search. The start may be a transition,
// since a character can be asked to turn back while passing one.
Ref<const INavPath> NavGrid::FindPath(Vector3 origin, Vector3 destination, std::optional<Bounds> destinationBounds) {
  if (!IsBuilt()) return nullptr;
  const int start = FindClosest(origin, SearchRadius, false);
  ++_search;
  if (start < 0 || !MarkGoals(destination, destinationBounds)) return nullptr;
  auto& first = _points[start];
  first.search = _search;
  first.travelType = TravelType::Walk;
  first.cost = 0;
  first.parent = first.parentEdge = -1;
  _queue.Clear();
  _queue.Insert(0, start);
  while (_queue.Count() > 0) {
    const int index = _queue.ExtractMin();
    const Point& point = _points[index];
    if (point.targetSearch == _search) return ReadPath(index);
    for (uint32_t i = point.firstEdge; i < point.firstEdge + point.edgeCount; ++i) {
      const Edge& edge = _edges[i];
      Point& next = _points[edge.target];
      if (edge.target == point.parent) continue;
      float turn = 0;  // straight on costs nothing, to turn round the most
      if (point.parentEdge >= 0) {
        // With a turning cost of 1, straight on adds 0, a right angle 0.5 and a turn right round
        // 1. The first edge has no direction before it and adds nothing.
        turn = 1 - _settings.turningCost * (Dot(_edges[point.parentEdge].direction, edge.direction) + 1) / 2;
      }
      // A goal's own cost is added on reaching it, so that goals nearer to the destination are
      // preferred.
      const float cost = (next.targetSearch == _search ? next.targetCost : 0) + turn + point.cost + edge.cost;
      // A point reached before in this search is taken up again only by a cheaper way.
      if (next.search == _search && cost >= next.cost) continue;
      next.search = _search;
      next.cost = cost;
      next.parent = index;
      next.parentEdge = int(i);
      next.travelType = edge.type;
      _queue.Insert(cost + Length(next.position - destination), edge.target);
    }
  }
  return nullptr;
}

// Follows the parents from the goal back to the start, so the distance collected at each point is
// what remains from there. For three points half a unit apart it is 0, 0.5 and 1; once reversed,
// the start holds the 1 that TravelDistance returns.
Ref<const INavPath> NavGrid::ReadPath(int goal) const {
  std::vector<NavGridPathNode> nodes;
  float distance = 0;
  for (int index = goal; index >= 0 && nodes.size() <= _points.size();) {
    const Point& point = _points[index];
    nodes.push_back({point.travelType, point.position - GridOffset, !point.isTransition, distance});
    if (point.parent >= 0) distance += Length(point.position - _points[point.parent].position);
    index = point.parent;
  }
  std::ranges::reverse(nodes);
  // NavGridPath reads a second node for its directions, so a lone one is doubled.
  if (nodes.size() == 1) nodes.push_back(nodes.front());  // already there
  return std::make_shared<NavGridPath>(std::move(nodes));
}

std::optional<Vector3> NavGrid::TryFindClosestPosition(Vector3 position, float maxRadius) {
  const int closest = IsBuilt() ? FindClosest(position, maxRadius, true) : -1;
  return closest < 0 ? std::nullopt : std::optional(_points[closest].position - GridOffset);
}

// Spreads along the edges from the point nearest to the origin, so every candidate can be reached
// on foot. Distances are measured straight from the origin, not along the way.
std::optional<Vector3> NavGrid::TryFindRandomPosition(Vector3 origin, float minRadius, float maxRadius) {
  const int start = IsBuilt() ? FindClosest(origin, SearchRadius, true) : -1;
  if (start < 0) return std::nullopt;
  ++_search;
  std::vector<Vector3> candidates;
  _points[start].cost = 0;
  _queue.Clear();
  _queue.Insert(0, start);
  while (_queue.Count() > 0) {
    Point& point = _points[_queue.ExtractMin()];
    // A point can be queued by several neighbours; the first time it is taken out stamps it, and
    // later ones are skipped.
    if (std::exchange(point.search, _search) == _search) continue;
    const Vector3 place = point.position - GridOffset;
    const float distance = Length(place - origin);
    // Nothing spreads from beyond the outer radius, so a place that can only be reached by a
    // detour outside it is not found. Points nearer than the inner radius are no candidates, but
    // ways still lead through them.
    if (distance > maxRadius) continue;
    if (distance >= minRadius && !point.isTransition) candidates.push_back(place);
    for (uint32_t i = point.firstEdge; i < point.firstEdge + point.edgeCount; ++i) {
      Point& next = _points[_edges[i].target];
      if (next.search == _search) continue;
      // The cost decides only in which order points are visited, not which of them become
      // candidates.
      next.cost = point.cost + _edges[i].cost;
      _queue.Insert(next.cost, _edges[i].target);
    }
  }
  if (candidates.empty()) return std::nullopt;
  return candidates[Engine::RandomIndex(candidates.size())];
}

}  // namespace Vaziza::VirtualWorld
