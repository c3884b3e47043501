#pragma once

namespace Vaziza::Engine {

// What strangers may draw in one frame: so much that pages of theirs never need it, and so little that the frame still
// comes soon.
class DrawingShare {
 public:
  explicit DrawingShare(double mostPixels) : _mostPixels(mostPixels) {}
  void SetMostPixels(double pixels) { _mostPixels = pixels; }
  bool Take(size_t triangles, double pixels);  // false: there is nothing left of it

 private:
  int _frame = -1;
  double _end = 0;  // of the time that the program may work for them
  size_t _triangles = 0;
  double _pixels = 0, _mostPixels;
};

}  // namespace Vaziza::Engine
