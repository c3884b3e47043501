/*
 * Places rectangles in a fixed area by keeping a list of free rectangles, which may overlap one
 * another. TryInsert scores those that are large enough and puts the new rectangle at the origin
 * of the best. SplitFree then cuts it out of the free list, and PruneFree drops what lies inside
 * another. Placements stay where they are until Resize starts over.
 */
#include "core/BinPacker.h"

namespace Vaziza {

namespace {

int CommonLength(int a, int b, int c, int d) { return std::max(0, std::min(b, d) - std::max(a, c)); }

}  // namespace

void BinPacker::Resize(int width, int height) {
  _size = {width, height};
  _used.clear();
  // Leaves a border of one unit: 64 by 32 gives a free area of 62 by 30 at (1, 1).
  _free = {{1, 1, width - 2, height - 2}};
}

std::optional<int> BinPacker::TryInsert(Vector2Int size) {
  const RectInt* best = nullptr;
  std::pair<int, int> bestScore;
  for (auto& free : _free) {
    if (free.width < size.x || free.height < size.y) continue;
    auto score = Score(free, size);
    if (best && score >= bestScore) continue;
    best = &free;
    bestScore = score;
  }
  if (!best) return std::nullopt;
  // Copied out first, since best points into the list that SplitFree replaces.
  RectInt placed{best->x, best->y, size.x, size.y};
  SplitFree(placed);
  PruneFree();
  _used.push_back(placed);
  return int(_used.size()) - 1;
}

// The lower pair wins, its second number breaking ties. A 4 by 5 piece in a free 10 by 8 leaves 6
// and 3, so the short side fit gives {3, 6} and the area fit {60, 3}. Contact is negated because
// more of it is better.
std::pair<int, int> BinPacker::Score(const RectInt& free, Vector2Int size) const {
  auto [shorter, longer] = std::minmax({free.width - size.x, free.height - size.y});
  switch (_method) {
    case Method::BestShortSideFit: return {shorter, longer};
    case Method::BestLongSideFit: return {longer, shorter};
    case Method::BestAreaFit: return {free.width * free.height - size.x * size.y, shorter};
    case Method::BottomLeftRule: return {free.y + size.y, free.x};
    case Method::ContactPointRule: return {-ContactScore({free.x, free.y, size.x, size.y}), 0};
  }
  return {};
}

int BinPacker::ContactScore(const RectInt& place) const {
  auto max = place.Max();
  int score = 0;
  if (place.x == 0 || max.x == _size.x) score += place.height;
  if (place.y == 0 || max.y == _size.y) score += place.width;
  for (auto& used : _used) {
    auto usedMax = used.Max();
    if (used.x == max.x || usedMax.x == place.x) score += CommonLength(used.y, usedMax.y, place.y, max.y);
    if (used.y == max.y || usedMax.y == place.y) score += CommonLength(used.x, usedMax.x, place.x, max.x);
  }
  return score;
}

void BinPacker::SplitFree(const RectInt& placed) {
  std::vector<RectInt> kept, pieces;
  auto max = placed.Max();
  for (auto& free : _free) {
    if (!free.Overlaps(placed)) {
      kept.push_back(free);
      continue;
    }
    auto freeMax = free.Max();
    // Each strip keeps the full width or height of the free rectangle, so strips can overlap.
    // Cutting {1, 1, 4, 3} from {1, 1, 10, 10} leaves {1, 4, 10, 7} and {5, 1, 6, 10}.
    if (placed.y > free.y) pieces.push_back({free.x, free.y, free.width, placed.y - free.y});
    if (max.y < freeMax.y) pieces.push_back({free.x, max.y, free.width, freeMax.y - max.y});
    if (placed.x > free.x) pieces.push_back({free.x, free.y, placed.x - free.x, free.height});
    if (max.x < freeMax.x) pieces.push_back({max.x, free.y, freeMax.x - max.x, free.height});
  }
  kept.insert(kept.end(), pieces.begin(), pieces.end());
  _free = std::move(kept);
}

void BinPacker::PruneFree() {
  for (size_t i = 0; i < _free.size();) {
    bool inside = false;
    for (size_t j = i + 1; j < _free.size() && !inside;) {
      inside = _free[j].Contains(_free[i]);
      if (!inside && _free[i].Contains(_free[j])) {
        // The next rectangle slides into this place, so j stays.
        _free.erase(_free.begin() + j);
      } else {
        ++j;
      }
    }
    if (inside) {
      _free.erase(_free.begin() + i);
    } else {
      ++i;
    }
  }
}

Vector2Int BinPacker::ShrinkWrap(bool pot) const {
  Vector2Int size;
  for (auto& used : _used) size = {std::max(size.x, used.Max().x), std::max(size.y, used.Max().y)};
  // Zero is kept apart because bit_ceil would make it 1; 100 becomes 128.
  auto raise = [](int length) { return length > 0 ? int(std::bit_ceil(uint32_t(length))) : 0; };
  return pot ? Vector2Int{raise(size.x), raise(size.y)} : size;
}

}  // namespace Vaziza
