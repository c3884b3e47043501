/*
 * Builds small floors out of boxes and checks which ways, places and distances a navigation grid
 * finds on them. A test adds blocks below the node that holds the grid, calls Build and then asks
 * for paths or positions. Blocks have to be added and set up before Build, as that is when the
 * grid takes them in.
 */
#include "world2d/NavGrid.h"

#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza::VirtualWorld {

namespace {

// Answers the grid with whatever box and flags a test gave it, so no furniture or meshes are
// needed. isIgnored can be set after Add, but has to be before Build.
struct Block final : Engine::Component, INavGridSurface {
  Block(Bounds box, bool walkable) : box(box), isWalkable(walkable) {}
  Bounds SurfaceBounds() const override { return box; }
  bool IsWalkable() const override { return isWalkable; }
  bool IgnoredByPathFinding() const override { return isIgnored; }
  Bounds box;
  bool isWalkable, isIgnored = false;
};

class Floor : public testing::Test {
 protected:
  Block& Add(Vector3 min, Vector3 max, bool walkable = false) {
    return node.AddChild("block").Add<Block>(Bounds::FromMinMax(min, max), walkable);
  }
  // The tiles are flat at height 0 and meet at whole numbers, so their centres lie at halves.
  void AddTiles(int width, int depth) {
    for (int x = 0; x < width; ++x) {
      for (int z = 0; z < depth; ++z) Add({float(x), 0, float(z)}, {float(x + 1), 0, float(z + 1)}, true);
    }
  }
  // No path at all comes back as an empty list, which is how the tests tell that there is no way.
  std::vector<Vector3> Path(Vector3 from, Vector3 to, std::optional<Bounds> bounds = {}) {
    auto path = std::dynamic_pointer_cast<const NavGridPath>(grid.FindPath(from, to, bounds));
    std::vector<Vector3> points;
    if (!path) return points;
    for (auto& point : path->Nodes) points.push_back(point.Position);
    return points;
  }

  Frames frames;
  // The order matters: the node belongs to the scene and the grid to the node, and members are
  // initialised from top to bottom.
  Engine::Scene scene{"Room"};
  Engine::Node& node = scene.AddNode("room");
  NavGrid& grid = node.Add<NavGrid>();
};

constexpr float Near = 1e-4f;

// Looks at the points of a path, not at the lines between them. Points on the edge of the tile do
// not count, and the tile's y stands for z.
bool Crosses(std::span<const Vector3> path, Vector2 tile) {
  return std::ranges::any_of(path, [&](Vector3 p) {
    return p.x > tile.x + Near && p.x < tile.x + 1 - Near && p.z > tile.y + Near && p.z < tile.y + 1 - Near;
  });
}

}  // namespace

TEST_F(Floor, HasNoWaysUntilItIsBuilt) {
  // Without any surface Build leaves the grid unbuilt, and each query must then answer with
  // nothing.
  grid.Build();
  EXPECT_FALSE(grid.IsBuilt());
  EXPECT_FALSE(grid.FindPath({}, {}, {}));
  EXPECT_FALSE(grid.TryFindClosestPosition({}, 9));
  EXPECT_FALSE(grid.TryFindRandomPosition({}, 0, 9));
}

TEST_F(Floor, GoesRoundWhatStandsInTheWay) {
  AddTiles(5, 3);
  Add({2, 0, 0}, {3, 1.2f, 2});  // a shelf that leaves the farthest row free
  grid.Build();
  const auto path = Path({0.5f, 0, 0.5f}, {4.5f, 0, 0.5f});
  ASSERT_GT(path.size(), 2u);
  EXPECT_LT(Length(path.front() - Vector3{0.5f, 0, 0.5f}), Near);
  EXPECT_LT(Length(path.back() - Vector3{4.5f, 0, 0.5f}), Near);
  EXPECT_FALSE(Crosses(path, {2, 0}));
  EXPECT_FALSE(Crosses(path, {2, 1}));
  // Neighbouring points are at most half a unit apart on each axis; the diagonal of that is about
  // 0.707.
  for (size_t i = 1; i < path.size(); ++i) EXPECT_LT(Length(path[i] - path[i - 1]), 0.71f);

  const auto there = grid.FindPath({0.5f, 0, 0.5f}, {4.5f, 0, 0.5f}, {});
  // The straight way would be 4 long, so more than 5 proves the detour through the last row.
  EXPECT_GT(there->TravelDistance(), 5);
  EXPECT_EQ(Path({0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}).size(), 2u);  // already there
}

TEST_F(Floor, ClimbsStepsButNotWalls) {
  AddTiles(4, 1);
  Add({1, 0, 0}, {2, 0.4f, 1}, true);  // a riser
  Add({3, 0, 0}, {4, 1.8f, 1}, true);  // a wardrobe
  grid.Build();
  const auto path = std::dynamic_pointer_cast<const NavGridPath>(grid.FindPath({0.5f, 0, 0.5f}, {2.5f, 0, 0.5f}, {}));
  ASSERT_TRUE(path);
  std::vector<TravelType> types;
  float top = 0;
  for (auto& point : path->Nodes) {
    // Plain walking is left out, so what remains is the order of steps: up onto the riser and down
    // again.
    if (point.TravelType != TravelType::Walk) types.push_back(point.TravelType);
    top = std::max(top, point.Position.y);
    if (point.Position.x == 1) EXPECT_FALSE(point.AllowStop) << "nobody stays on the edge of a step";
  }
  EXPECT_EQ(types, (std::vector{TravelType::StepUp, TravelType::StepDown}));
  EXPECT_FLOAT_EQ(top, 0.4f);
  // The top of the wardrobe is walkable too, but 1.8 is too high for a step, so no way leads
  // there.
  EXPECT_TRUE(Path({0.5f, 0, 0.5f}, {3.5f, 1.8f, 0.5f}).empty());
}

TEST_F(Floor, NeedsRoomForAHead) {
  AddTiles(3, 1);
  // Its underside is 2 above the floor, which is too low to walk beneath, and with one row there
  // is no way round.
  Add({1, 2, 0}, {2, 2.1f, 1});  // a board at the height of a head
  grid.Build();
  EXPECT_TRUE(Path({0.5f, 0, 0.5f}, {2.5f, 0, 0.5f}).empty());
}

TEST_F(Floor, LeadsToWhereverAThingCanBeReached) {
  AddTiles(5, 5);
  const auto table = Bounds::FromMinMax({2, 0, 2}, {3, 0.8f, 3});
  Add(table.Min(), table.Max());
  grid.Build();
  // The goal is inside the table, where nobody can stand. With its bounds given, the path may end
  // beside it.
  const auto path = Path({0.5f, 0, 2.5f}, {2.5f, 0, 2.5f}, table);
  ASSERT_FALSE(path.empty());
  EXPECT_LE(path.back().x, 2 + Near);  // on the side from which one comes
  EXPECT_FALSE(Crosses(path, {2, 2}));
}

TEST_F(Floor, AnswersWithPlacesInTheWorld) {
  AddTiles(3, 3);
  grid.Build();
  // The answer is the centre of a tile, the grid's nearest point, and not the position that was
  // asked for.
  const auto closest = grid.TryFindClosestPosition({1.45f, 0, 0.55f}, 2);
  ASSERT_TRUE(closest);
  EXPECT_LT(Length(*closest - Vector3{1.5f, 0, 0.5f}), Near);
  // The answer is random, so one try would say little about the limits of 1 and 2.
  for (int i = 0; i < 20; ++i) {
    const auto random = grid.TryFindRandomPosition({0.5f, 0, 0.5f}, 1, 2);
    ASSERT_TRUE(random);
    const float distance = Length(*random - Vector3{0.5f, 0, 0.5f});
    EXPECT_TRUE(distance >= 1 - Near && distance <= 2 + Near) << distance;
  }
  // A least distance above the greatest leaves nothing to choose from.
  EXPECT_FALSE(grid.TryFindRandomPosition({0.5f, 0, 0.5f}, 2, 1));
}

TEST_F(Floor, CountsOnlyWhatLiesWithinItsLimits) {
  AddTiles(3, 3);
  Add({1e8f, 0, 1e8f}, {1e8f + 100, 1, 1e8f + 100}, true);  // a server may place furniture anywhere
  // Reaches far out of the limits on both sides, yet the part within them must still block the
  // middle row.
  Add({-50, 0, 1}, {50, 1.7f, 2});
  grid.Limits = Bounds::FromMinMax({}, {3, 20, 3});
  grid.Build();
  ASSERT_TRUE(grid.IsBuilt());
  // Without the limits the far block would stretch the grid over a hundred million units.
  EXPECT_LE(grid.SurfaceGrid()->Size().x, 4);
  EXPECT_TRUE(Path({0.5f, 0, 0.5f}, {0.5f, 0, 2.5f}).empty()) << "the wall in the middle";
}

TEST_F(Floor, LetsPeopleThroughWhatMoves) {
  AddTiles(3, 1);
  Add({1, 0, 0}, {2, 1, 1}).isIgnored = true;
  grid.Build();
  EXPECT_FALSE(Path({0.5f, 0, 0.5f}, {2.5f, 0, 0.5f}).empty());
  // The cell holds both the tile and the block: ignoring it for paths does not remove it from the
  // grid.
  EXPECT_EQ(grid.SurfaceGrid()->At(grid.SurfaceGrid()->WorldToCell({1.5f, 0, 0.5f})).size(), 2u);  // but knows of it
}

}  // namespace Vaziza::VirtualWorld
