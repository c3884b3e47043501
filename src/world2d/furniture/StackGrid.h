#pragma once
#include "engine/EngineLog.h"

namespace Vaziza::VirtualWorld {

// What stands where on the floor: a grid of square columns, and in each a stack of values with the heights that they
// fill. A value has a member or function WorldBounds and is compared with ==. Remove it before its box changes.
//
// Cells are named by x and z. A box covers a column if it reaches more than a tenth of a cell into it.
template <class T>
class StackGrid {
 public:
  struct Slot {
    T Value{};
    float MinY = 0, MaxY = 0;
  };

  explicit StackGrid(const Bounds& bounds, int cellsPerUnit = 1, int stackSize = 16, bool allowOverlap = false)
      : _cellsPerUnit(float(cellsPerUnit)), _cellSize(1 / float(cellsPerUnit)), _allowOverlap(allowOverlap) {
    constexpr float rounding = 0.00001f;
    const Vector3Int min = ToCells(bounds.Min() * _cellsPerUnit + Vector3{rounding, 0, rounding}, std::floor);
    const Vector3Int max = ToCells(bounds.Max() * _cellsPerUnit - Vector3{rounding, 0, rounding}, std::ceil);
    _size = {std::max(max.x - min.x, 1) + 1, stackSize, std::max(max.z - min.z, 1) + 1};
    _origin = Vector3{float(min.x), 0, float(min.z)} * _cellSize;
    _slots.resize(size_t(_size.x) * _size.z * stackSize);
    _heights.resize(size_t(_size.x) * _size.z);
  }

  Vector3 CellSize() const { return {_cellSize, 0, _cellSize}; }
  Vector3 HalfCellSize() const { return CellSize() * 0.5f; }
  Vector2Int Size() const { return {_size.x, _size.z}; }  // columns along x and z
  int Count() const { return _count; }                    // a value counts once in each column

  Vector3 CellToWorld(Vector3Int cell) const {  // the middle of the column, at height 0
    return _origin + Vector3{float(cell.x) + 0.5f, 0, float(cell.z) + 0.5f} * _cellSize;
  }
  Vector3Int WorldToCell(Vector3 position) const { return ToCells((position - _origin) * _cellsPerUnit, std::floor); }
  bool IsValid(Vector3Int cell) const { return cell.x >= 0 && cell.x < _size.x && cell.z >= 0 && cell.z < _size.z; }
  bool IsValid(Vector3 position) const { return IsValid(WorldToCell(position)); }
  bool IsValid(const Bounds& box) const {
    const auto [from, to] = Unclamped(box);
    return IsValid(from) && IsValid(to);
  }

  // The stack of a column, in the order in which it was built; none outside the grid.
  std::span<const Slot> At(Vector3Int cell) const {
    if (!IsValid(cell)) return {};
    const size_t column = ColumnOf(cell.x, cell.z);
    return {&_slots[column * _size.y], size_t(_heights[column])};
  }
  // Calls with each column that the box covers, x by x.
  template <class F>
  void ForEachCell(const Bounds& box, F call) const {
    const auto [from, to] = Covered(box);
    for (int x = from.x; x < to.x; ++x) {
      for (int z = from.z; z < to.z; ++z) call(Vector3Int{x, 0, z});
    }
  }
  template <class F>
  void ForEachCell(F call) const {
    for (int x = 0; x < _size.x; ++x) {
      for (int z = 0; z < _size.z; ++z) call(Vector3Int{x, 0, z});
    }
  }

  // False if it lies outside, or stands in something else where that is not allowed. Equal values never are in the way.
  bool Add(const T& value) {
    const Bounds box = BoxOf(value);
    if (!_allowOverlap && Overlap(value)) {
      const Vector3 min = box.Min(), max = box.Max();
      Engine::LogWarning(fmt::format("CellData with bounds with bounds `({}, {}, {}) to ({}, {}, {})` overlaps another "
                                     "cell data and will not be added to the grid",
                                     min.x, min.y, min.z, max.x, max.y, max.z));
      return false;
    }
    bool isAdded = false;
    ForEachCell(box, [&](Vector3Int cell) {
      const size_t column = ColumnOf(cell.x, cell.z);
      if (_heights[column] == _size.y) Grow();
      _slots[column * _size.y + _heights[column]++] = {value, box.Min().y, box.Max().y};
      ++_count;
      isAdded = true;
    });
    return isAdded;
  }

  bool Remove(const T& value) {  // once in each column
    bool isRemoved = false;
    ForEachCell(BoxOf(value), [&](Vector3Int cell) {
      const size_t column = ColumnOf(cell.x, cell.z);
      const auto first = _slots.begin() + column * _size.y, last = first + _heights[column];
      const auto found = std::find_if(first, last, [&](auto& slot) { return slot.Value == value; });
      if (found == last) return;
      std::move(found + 1, last, found);
      *(last - 1) = {};
      --_heights[column];
      --_count;
      isRemoved = true;
    });
    return isRemoved;
  }

  bool Overlap(const T& value) const { return Overlap(BoxOf(value), &value); }
  bool Overlap(const Bounds& box, const T* exclude = nullptr) const {  // to touch is no overlap
    constexpr float rounding = 0.0001f;
    const float bottom = box.Min().y + rounding, top = box.Max().y - rounding;
    bool overlaps = false;
    ForEachCell(box, [&](Vector3Int cell) {
      for (auto& slot : At(cell)) {
        overlaps |= !(exclude && slot.Value == *exclude) && bottom < slot.MaxY && top > slot.MinY;
      }
    });
    return overlaps;
  }

  // The point on top of what stands closest below the position; on the floor of the room if nothing does.
  Vector3 SnapToClosestTop(Vector3 position, const Bounds& room, const T* exclude = nullptr) const {
    float best = room.Min().y, distance = std::numeric_limits<float>::max();
    for (auto& slot : At(WorldToCell(position))) {
      if (exclude && slot.Value == *exclude) continue;
      const float top = BoxOf(slot.Value).Max().y, below = position.y - top;
      if (below >= 0 && below < distance) best = top, distance = below;
    }
    return {position.x, best, position.z};
  }

 private:
  static Bounds BoxOf(const T& value) {
    if constexpr (requires { value.WorldBounds(); }) {
      return value.WorldBounds();
    } else {
      return value.WorldBounds;
    }
  }
  static Vector3Int ToCells(Vector3 cells, float (*round)(float)) {
    return {Saturate<int>(round(cells.x)), 0, Saturate<int>(round(cells.z))};
  }
  std::pair<Vector3Int, Vector3Int> Unclamped(const Bounds& box) const {
    constexpr Vector3 tolerance{0.1f, 0, 0.1f};
    return {ToCells((box.Min() - _origin) * _cellsPerUnit + tolerance, std::floor),
            ToCells((box.Max() - _origin) * _cellsPerUnit - tolerance, std::ceil)};
  }
  std::pair<Vector3Int, Vector3Int> Covered(const Bounds& box) const {
    auto clamp = [&](Vector3Int cell) {
      return Vector3Int{std::clamp(cell.x, 0, _size.x), 0, std::clamp(cell.z, 0, _size.z)};
    };
    const auto [from, to] = Unclamped(box);
    return {clamp(from), clamp(to)};
  }
  size_t ColumnOf(int x, int z) const { return size_t(x) * _size.z + z; }

  void Grow() {
    std::vector<Slot> slots(_slots.size() * 2);
    for (size_t column = 0; column < _heights.size(); ++column) {
      std::move(_slots.begin() + column * _size.y, _slots.begin() + (column + 1) * _size.y,
                slots.begin() + column * _size.y * 2);
    }
    _slots = std::move(slots);
    _size.y *= 2;
  }

  float _cellsPerUnit, _cellSize;
  bool _allowOverlap;
  Vector3 _origin;
  Vector3Int _size;            // y: slots in each column
  std::vector<Slot> _slots;   // column by column
  std::vector<int> _heights;  // how many of them are taken
  int _count = 0;
};

}  // namespace Vaziza::VirtualWorld
