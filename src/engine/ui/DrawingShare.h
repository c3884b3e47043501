#pragma once

namespace Vaziza::Engine {

// What strangers may draw on all panels in one frame: so much that pages of theirs never need it, and so little that the
// frame still comes soon.
class DrawingShare {
 public:
  void SetDisplay(Vector2Int size) { _display = double(size.x) * size.y; }
  bool Take(size_t triangles, double pixels);  // false: there is nothing left of it

 private:
  int _frame = -1;
  double _end = 0;  // of the time that the program may work for them
  size_t _triangles = 0;
  double _pixels = 0, _display = 1e6;
};

}  // namespace Vaziza::Engine
