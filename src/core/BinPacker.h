#pragma once
#include "base/RectInt.h"

namespace Vaziza {

// Places rectangles in a bin without overlap or rotation, each in one of the largest free rectangles (MaxRects). A
// border of one unit stays free.
class BinPacker {
 public:
  enum class Method { BestShortSideFit, BestLongSideFit, BestAreaFit, BottomLeftRule, ContactPointRule };

  explicit BinPacker(Method method) : _method(method) {}
  BinPacker(int width, int height, Method method) : _method(method) { Resize(width, height); }

  void Resize(int width, int height);  // and forgets all rectangles
  std::optional<int> TryInsert(Vector2Int size);  // the number of the placed rectangle
  const RectInt& GetRect(int index) const { return _used.at(index); }
  Vector2Int ShrinkWrap(bool pot) const;  // the size that holds them all, or powers of two that do

 private:
  std::pair<int, int> Score(const RectInt& free, Vector2Int size) const;  // less is better
  int ContactScore(const RectInt& place) const;
  void SplitFree(const RectInt& placed);
  void PruneFree();

  Method _method;
  Vector2Int _size;
  std::vector<RectInt> _used, _free;
};

}  // namespace Vaziza
