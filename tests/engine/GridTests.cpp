/*
 * Checks, for every cell layout and swizzle, where a cell lies and that LocalToCell undoes
 * CellToLocal.
 */
#include "engine/scene/Grid.h"

#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

TEST(Grid, FindsTheWayBack) {
  Frames frames;
  Scene scene("scene");
  auto& grid = scene.AddNode("grid").Add<Grid>();
  grid.cellSize = {2, 1, 0.5f};
  grid.cellGap = {0.5f, 0, 0};
  const struct {
    CellLayout layout;
    // The step across is 2 + 0.5 = 2.5. Rectangle gives 3 * 2.5, a hexagon in an odd row (3 + 0.5)
    // * 2.5, isometric (3 - 1) * 2.5 / 2.
    Vector3 place;  // of cell 3, 1, 2
  } cases[] = {{CellLayout::Rectangle, {7.5f, 1, 1}}, {CellLayout::Hexagon, {8.75f, 0.75f, 1}},
               {CellLayout::Isometric, {2.5f, 2, 1}}, {CellLayout::IsometricZAsY, {2.5f, 3, 1}}};
  for (auto& [layout, place] : cases) {
    grid.cellLayout = layout;
    for (int swizzle = 0; swizzle < 6; ++swizzle) {
      grid.cellSwizzle = CellSwizzle(swizzle);
      const auto local = grid.CellToLocal({3, 1, 2});
      EXPECT_LT(Length(local - GridLayout::Swizzle(grid.cellSwizzle, place)), 1e-5f) << int(layout) << " " << swizzle;
      // The second cell has fractions and negative parts, so the way back must not round.
      for (auto cell : {Vector3{3, 1, 2}, {-2.25f, 4.5f, -1}}) {
        EXPECT_LT(Length(grid.LocalToCell(grid.CellToLocal(cell)) - cell), 1e-5f) << int(layout) << " " << swizzle;
      }
    }
  }
  // Swapping two axes undoes itself, but this rotation does not: its inverse would give (3, 1, 2).
  EXPECT_EQ(GridLayout::Swizzle(CellSwizzle::YZX, {1, 2, 3}), (Vector3{2, 3, 1}));
}

}  // namespace Vaziza::Engine
