#include "device/gestures/Touch.h"

#include "engine/FrameLoop.h"

namespace Vaziza {

void Touch::Track(int id) {
  _id = id;
  _lastFrameUpdated = -1;
  _phase = Phase::None;
  _samples = 0;
}

bool Touch::WasUpdated() const { return _lastFrameUpdated == Engine::FrameLoop::Current().Time().frame; }

void Touch::AddEvent(Phase phase, double time, Engine::PanelPoint position) {
  _last = {time, {position.x, position.y}};
  if (_lastFrameUpdated < 0) _initial = _last;
  _lastFrameUpdated = Engine::FrameLoop::Current().Time().frame;
  if (phase == Phase::Stationary) _samples = 0;
  _phase = phase;
  _history[_samples++ % HistorySize] = _last;
}

// The slope of the straight line that lies nearest to the samples.
Vector2 Touch::Velocity() const {
  constexpr double Horizon = 0.1, Moment = 0.001;
  size_t count = 0;
  double time = 0;
  Vector2 position;
  auto newest = [this](size_t i) -> const Movement& { return _history[(_samples - 1 - i) % HistorySize]; };
  // What a slow frame brings came at once: how long it took, only the last one before it tells.
  const auto isLate = [&] { return count > 0 && _last.time - newest(count - 1).time < Moment; };
  for (; count < std::min(_samples, HistorySize) && (_last.time - newest(count).time <= Horizon || isLate()); ++count) {
    time += newest(count).time - _last.time;
    position += newest(count).position;
  }
  if (count < 2) return {};
  time /= static_cast<double>(count);
  position = position / static_cast<float>(count);
  double spread = 0;
  Vector2 sum;
  for (size_t i = 0; i < count; ++i) {
    const double distance = newest(i).time - _last.time - time;
    spread += distance * distance;
    sum += (newest(i).position - position) * static_cast<float>(distance);
  }
  constexpr double momentary = 1e-7;  // all within half a millisecond: they came at once, after a slow frame
  if (spread >= momentary) return sum / static_cast<float>(spread);
  // All of a flick may lie in that frame, and took no longer. Whoever only lifted a finger that rested moved by chance.
  const float frame = Engine::FrameLoop::Current().Time().realDelta;
  const bool isWhole = _last.time - _initial.time < Moment;
  return isWhole && frame > 0 ? (_last.position - _initial.position) / frame : Vector2();
}

}  // namespace Vaziza
