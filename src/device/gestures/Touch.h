#pragma once
#include "engine/window/InputQueue.h"

namespace Vaziza {

// One finger on the screen. Positions are interface units from the top left, times those of the clock.
class Touch {
 public:
  using Phase = Engine::TouchPhase;

  explicit Touch(int id) { Track(id); }
  void Track(int id);  // another finger from now on
  void AddEvent(Phase phase, double time, Engine::PanelPoint position);
  void Cancel() { _phase = Phase::Canceled; }

  int Id() const { return _id; }  // of its pointer in the interface
  bool IsPrimary() const { return _id <= Engine::FirstTouchPointer; }  // the first finger, or the mouse
  Phase GetPhase() const { return _phase; }
  bool IsDone() const { return _phase == Phase::Ended || _phase == Phase::Canceled; }
  bool WasUpdated() const;  // in this frame

  Vector2 Position() const { return _last.position; }
  double Time() const { return _last.time; }
  Vector2 InitialPosition() const { return _initial.position; }
  double InitialTime() const { return _initial.time; }
  Vector2 Velocity() const;  // units a second, over the last tenth of one; none for a finger that stands still

 private:
  struct Movement {
    double time = 0;
    Vector2 position;
  };
  static constexpr size_t HistorySize = 20;

  int _id = 0, _lastFrameUpdated = -1;
  Phase _phase = Phase::None;
  Movement _initial, _last;
  std::array<Movement, HistorySize> _history;
  size_t _samples = 0;  // since the finger last stood still; the newest is the last of them, around the ring
};

// The fingers of one moment, at most 32. They stay as they are until the end of the frame.
class TouchList {
 public:
  void Add(const Touch& touch) {
    if (_count < _touches.size()) _touches[_count++] = &touch;
  }
  operator std::span<const Touch* const>() const { return {_touches.data(), _count}; }
  auto begin() const { return _touches.begin(); }
  auto end() const { return _touches.begin() + static_cast<ptrdiff_t>(_count); }
  size_t size() const { return _count; }
  const Touch& operator[](size_t index) const { return *_touches[index]; }

 private:
  std::array<const Touch*, 32> _touches{};
  size_t _count = 0;
};

}  // namespace Vaziza
