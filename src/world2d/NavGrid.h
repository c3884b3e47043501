#pragma once
#include "core/MinHeap.h"
#include "engine/scene/Node.h"
#include "world/INavManager.h"
#include "world2d/furniture/StackGrid.h"

namespace Vaziza::VirtualWorld {

class NavGrid;

// A way through the room, with at least two points.
class NavGridPath final : public INavPath {
 public:
  explicit NavGridPath(std::vector<NavGridPathNode> nodes) : Nodes(std::move(nodes)) {}
  const std::vector<NavGridPathNode> Nodes;

  Vector3 Origin() const override { return Nodes.front().Position; }
  Vector3 OriginDirection() const override { return Normalized(Nodes[1].Position - Nodes[0].Position); }
  Vector3 Destination() const override { return Nodes.back().Position; }
  Vector3 DestinationDirection() const override {
    return Normalized(Nodes.back().Position - Nodes[Nodes.size() - 2].Position);
  }
  float TravelDistance() const override { return Nodes.front().DistanceToDestination; }
};

// What a designer may set of it.
struct NavGridSettings {
  float walkHeight = 0.1f, stepHeight = 1, jumpHeight = 1.5f;  // differences in height that characters manage
  float turningCost = 1, stepCost = 1, jumpCost = 1;
  void ReadFields(Engine::DataReader& fields);
};

// Turns what stands in a room into points where characters can be, and finds ways between them.
//
// All surfaces below its node lie in columns of one unit. Wherever there is room for an avatar on top of one, there is
// a point in the middle of the column. A second grid, twice as fine, has points on the edges and corners between
// columns, where those beside them are of about the same height. Ways lead from each cell of that grid to its eight
// neighbours.
class NavGrid final : public Engine::Component, public INavManager {
 public:
  struct Surface {
    bool IsWalkable = false;
    Bounds WorldBounds{};
    friend bool operator==(const Surface&, const Surface&) = default;
  };

  explicit NavGrid(const NavGridSettings& settings = {}) : _settings(settings) {}

  // Surfaces count only as far as they lie within these, if they are set: servers place furniture anywhere.
  std::optional<Bounds> Limits;

  void Build() override;
  Ref<const INavPath> FindPath(Vector3 origin, Vector3 destination, std::optional<Bounds> destinationBounds) override;
  std::optional<Vector3> TryFindClosestPosition(Vector3 position, float maxRadius) override;
  std::optional<Vector3> TryFindRandomPosition(Vector3 origin, float minRadius, float maxRadius) override;

  bool IsBuilt() const { return _nodeGrid && _nodeGrid->Count() > 0; }
  const StackGrid<Surface>* SurfaceGrid() const { return _surfaceGrid ? &*_surfaceGrid : nullptr; }

 private:
  // Points are stored half a fine cell off their place in the world, so that cells have whole numbers.
  static constexpr float HalfCell = 0.25f;
  static constexpr Vector3 GridOffset{HalfCell, 0, HalfCell};

  struct Point {
    Vector3 position;
    bool isTransition = false;  // characters pass here, but don't stay
    uint32_t firstEdge = 0, edgeCount = 0;
    // Of the search with that number
    uint32_t search = 0, targetSearch = 0;
    int parent = -1, parentEdge = -1;
    VirtualWorld::TravelType travelType = VirtualWorld::TravelType::Walk;
    float cost = 0, targetCost = 0;
  };
  struct PointCell {
    int index = -1;
    Bounds WorldBounds{};
    friend bool operator==(const PointCell& a, const PointCell& b) { return a.index == b.index; }
  };
  struct Edge {
    VirtualWorld::TravelType type;
    int target;
    float cost;
    Vector3 direction;
  };

  VirtualWorld::TravelType DeltaToTravelType(float rise) const;
  float Reach() const;  // what can be jumped
  void AddPoint(Vector3 position, bool isTransition);
  void AddStandingPoints();
  void AddConnection(Vector3Int cell);
  void AddEdges(Vector3Int cell);
  int FindClosest(Vector3 position, float radius, bool isDestination) const;  // -1: none
  bool MarkGoals(Vector3 destination, const std::optional<Bounds>& bounds);
  Ref<const INavPath> ReadPath(int goal) const;

  const NavGridSettings _settings;
  std::optional<StackGrid<Surface>> _surfaceGrid;
  std::optional<StackGrid<PointCell>> _nodeGrid;
  std::vector<Point> _points;
  std::vector<Edge> _edges;
  MinHeap<int> _queue{1024};
  uint32_t _search = 0;
};

}  // namespace Vaziza::VirtualWorld
