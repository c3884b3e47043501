/*
 * Gives scripts the grid's layout and its ways between cells, local space and the world.
 * GridLayout offers the cell values for reading, and Grid, bound on top of it, offers the same
 * names for writing as well.
 */
#include "engine/scene/Grid.h"

#include "scripting/Binding.h"

namespace Vaziza::Engine {

ENUM_NAMES(CellLayout, Rectangle, Hexagon, Isometric, IsometricZAsY)
ENUM_NAMES(CellSwizzle, XYZ, XZY, YXZ, YZX, ZXY, ZYX)

}  // namespace Vaziza::Engine

namespace Vaziza::Lua {

namespace {

using Engine::Grid, Engine::GridLayout;

const Bound enumerations[] = {BindEnum<Engine::CellLayout>("CellLayout"), BindEnum<Engine::CellSwizzle>("CellSwizzle")};

// The grid itself knows just cells and local space; the way to the world and back goes through its
// owner.
const Bound layout = Bind<GridLayout, BehaviourKind>("GridLayout")
    .Getter<"cellGap", &GridLayout::cellGap>().Getter<"cellLayout", &GridLayout::cellLayout>()
    .Getter<"cellSize", &GridLayout::cellSize>().Getter<"cellSwizzle", &GridLayout::cellSwizzle>()
    .Method<"CellToLocalInterpolated", &GridLayout::CellToLocal>()
    .Method<"LocalToCellInterpolated", &GridLayout::LocalToCell>()
    .Method<"GetBoundsLocal", &GridLayout::LocalBoundsOf>()
    .Method<"GetLayoutCellCenter", &GridLayout::CellCenter>()
    .Method<"LocalToWorld", [](GridLayout& grid, Vector3 local) { return grid.Owner().ToWorld(local); }>()
    .Method<"WorldToLocal", [](GridLayout& grid, Vector3 world) { return grid.Owner().ToLocal(world); }>()
    .Stored();

// Comes after layout, since constants of a file are made from top to bottom and this one names
// GridLayout as its base.
const Bound grid = Bind<Grid, GridLayout>("Grid")
    .Static<"Swizzle", &GridLayout::Swizzle>().Static<"InverseSwizzle", &GridLayout::InverseSwizzle>()
    .Field<"cellGap", &Grid::cellGap>().Field<"cellLayout", &Grid::cellLayout>()
    .Field<"cellSize", &Grid::cellSize>().Field<"cellSwizzle", &Grid::cellSwizzle>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
