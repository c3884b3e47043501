/*
 * Hands out triangles against a time limit per frame. Take gives from the current portion; once
 * that is used up, Look measures how long drawing took, sizes the next portion and decides whether
 * the frame is over. After that Take gives 0 until the frame number changes.
 */
#include "engine/graphics/DrawingPace.h"

#include "base/Clock.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

DrawingPace::~DrawingPace() {
  if (_before && GraphicsDevice::Exists()) glDeleteSync(static_cast<GLsync>(_before));
}

Connection DrawingPace::Use() {
  return Connection([before = std::exchange(Current, this)] { Current = before; });
}

bool DrawingPace::IsLate() const {
  constexpr double few = 10;
  return _lastOver && Clock::Current().Seconds() < *_lastOver + few;
}

size_t DrawingPace::Take(size_t triangles) {
  if (const int frame = FrameLoop::Current().Time().frame; std::exchange(_frame, frame) != frame) {
    _begin = _lastLook = Clock::Current().Seconds();
    _isOver = false;
    _most = std::clamp(_most + _most / 2, Least, Most);  // it may have been the device that rested
  }
  if (_left == 0 && !_isOver) Look(Clock::Current().Seconds());
  if (_isOver) return 0;
  const size_t taken = std::min(triangles, _left);
  _left -= taken;
  return taken;
}

void DrawingPace::Look(double now) {
  constexpr double usual = 0.05;  // seconds for a portion
  const auto end = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
  if (const auto before = static_cast<GLsync>(std::exchange(_before, end))) {
    constexpr GLuint64 patience = 10'000'000'000;  // ns
    // Waits for the portion before, not for the one just fenced, so the renderer still has work
    // meanwhile.
    glClientWaitSync(before, GL_SYNC_FLUSH_COMMANDS_BIT, patience);
    glDeleteSync(before);
    now = Clock::Current().Seconds();
  }
  const double took = now - std::exchange(_lastLook, now);
  if (took > _longest) _most = size_t(double(_portion) * _longest / took);  // it may look harmless in between
  // A portion of 1000 that took 0.1 seconds is followed by one of 500; a quick one grows
  // eightfold, up to _most.
  _portion = took > usual ? size_t(double(_portion) * usual / took) : _portion * 8;
  _portion = _left = std::clamp(_portion, Least, std::max(_most, Least));
  _isOver = now - _begin > _longest;
  if (_isOver) _lastOver = now;
}

}  // namespace Vaziza::Engine
