/*
 * Checks how StackGrid files boxes into the columns below them, stacks them by height and finds
 * the top on which something can stand. IdsAt reads a column back as the ids of its slots, from
 * the lowest up.
 */
#include "world2d/furniture/StackGrid.h"

#include "support/LogLines.h"

namespace Vaziza::VirtualWorld {

namespace {

struct Box {
  int id;
  Bounds WorldBounds;
  // Boxes are the same if their ids are, wherever they stand.
  friend bool operator==(const Box& a, const Box& b) { return a.id == b.id; }
};

Box MakeBox(int id, Vector3 min, Vector3 max) { return {id, Bounds::FromMinMax(min, max)}; }

std::vector<int> IdsAt(const StackGrid<Box>& grid, int x, int z) {
  std::vector<int> ids;
  for (auto& slot : grid.At({x, 0, z})) ids.push_back(slot.Value.id);
  return ids;
}

using Ids = std::vector<int>;

}  // namespace

TEST(StackGrid, CoversTheColumnsThatABoxReachesInto) {
  StackGrid<Box> grid(Bounds::FromMinMax({0, 0, 0}, {4, 5, 3}));
  // It reaches only 0.05 into columns 0 and 2, which is too little to be filed there.
  EXPECT_TRUE(grid.Add(MakeBox(1, {0.95f, 0, 0}, {2.05f, 1, 1})));  // hardly into its neighbours
  EXPECT_TRUE(grid.Add(MakeBox(2, {0, 0, 1}, {1, 1, 3})));
  EXPECT_FALSE(grid.Add(MakeBox(3, {9, 0, 9}, {10, 1, 10})));
  EXPECT_EQ(IdsAt(grid, 0, 0), Ids());
  EXPECT_EQ(IdsAt(grid, 1, 0), Ids{1});
  EXPECT_EQ(IdsAt(grid, 2, 0), Ids());
  EXPECT_EQ(IdsAt(grid, 0, 1), Ids{2});
  EXPECT_EQ(IdsAt(grid, 0, 2), Ids{2});
  EXPECT_EQ(IdsAt(grid, 1, 1), Ids());
  // Slots are counted, not boxes: one for box 1 and two for box 2, which is two columns deep.
  EXPECT_EQ(grid.Count(), 3);
  EXPECT_EQ(IdsAt(grid, -1, 0), Ids());
}

TEST(StackGrid, StacksWhatDoesNotOverlap) {
  LogLines log;
  StackGrid<Box> grid(Bounds::FromMinMax({2, 0, -1}, {3, 5, 0}), 1, 2);
  auto box = [](int id, float bottom, float top) { return MakeBox(id, {2, bottom, -1}, {3, top, 0}); };
  EXPECT_TRUE(grid.Add(box(1, 0, 1)));
  EXPECT_TRUE(grid.Add(box(2, 1, 2)));
  EXPECT_FALSE(grid.Add(box(3, 1.99f, 3)));
  EXPECT_TRUE(log.Contain("overlaps another cell data"));
  // Adding it again gives it a second slot, and Remove below takes away just one of the two.
  EXPECT_TRUE(grid.Add(box(2, 1, 2)));  // itself is not in its own way; the column grows
  EXPECT_TRUE(grid.Add(box(4, 2, 3)));
  EXPECT_EQ(IdsAt(grid, 0, 0), (Ids{1, 2, 2, 4}));
  EXPECT_TRUE(grid.Remove(box(2, 1, 2)));
  EXPECT_EQ(IdsAt(grid, 0, 0), (Ids{1, 2, 4}));
  EXPECT_FALSE(grid.Remove(box(9, 0, 1)));

  const auto room = Bounds::FromMinMax({2, 0, -1}, {3, 20, 0});
  const auto lifted = box(4, 2, 3);
  // In these cases the result is the highest top that isn't above the point: 2 for 2.5, 3 for 5,
  // and the floor for 0.5. Leaving out the lifted box 4 makes it 2 again.
  EXPECT_EQ(grid.SnapToClosestTop({2.5f, 2.5f, -0.5f}, room).y, 2);
  EXPECT_EQ(grid.SnapToClosestTop({2.5f, 5, -0.5f}, room).y, 3);
  EXPECT_EQ(grid.SnapToClosestTop({2.5f, 5, -0.5f}, room, &lifted).y, 2);
  EXPECT_EQ(grid.SnapToClosestTop({2.5f, 0.5f, -0.5f}, room).y, 0);
  EXPECT_EQ(grid.SnapToClosestTop({99, 5, 0}, room).y, 0);
}

}  // namespace Vaziza::VirtualWorld
