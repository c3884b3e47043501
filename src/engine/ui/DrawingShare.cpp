/*
 * Counts what is drawn in the current frame against limits of time, triangles and pixels, which
 * start anew with a frame's first call.
 */
#include "engine/ui/DrawingShare.h"

#include "base/Usage.h"
#include "engine/FrameLoop.h"

namespace Vaziza::Engine {

bool DrawingShare::Take(size_t triangles, double pixels) {
  constexpr double seconds = 0.25;
  constexpr size_t mostTriangles = 1'000'000;
  const double worked = SecondsWorked();
  if (const int frame = FrameLoop::Current().Time().frame; std::exchange(_frame, frame) != frame) {
    _end = worked + seconds;
    _triangles = 0;
    _pixels = 0;
  }
  // What is refused counts too.
  _triangles += triangles;
  _pixels += pixels;
  return worked < _end && _triangles < mostTriangles && _pixels < _mostPixels;
}

}  // namespace Vaziza::Engine
