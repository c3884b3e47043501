#pragma once
#include "base/Connection.h"

namespace Vaziza::Engine {

// Lets a scene of strangers draw for so long in each frame, and leaves out the rest. The renderer works beside the
// program: whoever gives it more and more hears nothing of how long that takes, and then waits for all of it. So it gets
// portions, and never has more than two.
class DrawingPace {
 public:
  explicit DrawingPace(double longest) : _longest(longest) {}  // in seconds
  ~DrawingPace();
  DrawingPace(const DrawingPace&) = delete;

  static inline DrawingPace* Current = nullptr;  // of what is being drawn; none: it may take any time
  [[nodiscard]] Connection Use();

  size_t Take(size_t triangles);  // gives how many of them may be drawn now; 0: none, nor any others in this frame
  bool IsOver() const { return _isOver; }
  bool IsLate() const;  // has been over in the last few seconds

 private:
  void Look(double now);

  // However harmless all was before, each of the next triangles may cover the whole screen. Still smaller portions would
  // cost ordinary scenes a third of their frames.
  static constexpr size_t Least = 100, Most = 10'000;
  const double _longest;
  size_t _most = Most, _portion = 1'000, _left = _portion;  // how quick the renderer is turns out soon
  double _begin = 0, _lastLook = 0;
  std::optional<double> _lastOver;
  int _frame = -1;
  bool _isOver = false;
  void* _before = nullptr;  // the end of the portion before this one, as the renderer knows it
};

}  // namespace Vaziza::Engine
