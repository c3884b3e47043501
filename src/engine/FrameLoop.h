#pragma once
#include "base/Connection.h"
#include "base/EnumNames.h"
#include "base/Scheduler.h"

namespace Vaziza::Engine {

// What one frame does, in this order.
enum class Phase {
  Input,            // touches and input actions, then pointer, wheel and key events into the panels
  Posted,           // posted actions and resumed awaits, one pass
  FixedUpdate,      // physics and fixed tweens: as many steps as the time since the last frame holds
  Update,           // the session's messages, components, default tweens
  Routines,         // step-wise routines
  BeforeInterface,  // elements that follow something in the world
  Interface,        // schedulers, styles, layout and geometry events of all panels
  LateUpdate,       // cameras, late tweens
  AfterLateUpdate,  // avatar rigs and the bone job
  Draw,             // pictures, scenes, screen panels; left out in frames that are not drawn
  EndOfFrame,       // end-of-frame routines, deferred destruction
};
ENUM_NAMES(Phase, Input, Posted, FixedUpdate, Update, Routines, BeforeInterface, Interface, LateUpdate, AfterLateUpdate,
           Draw, EndOfFrame)
constexpr int PhaseCount = NamesOf(Phase()).size();

struct FrameTime {
  double now = 0;       // game time: a pause is no part of it
  double realNow = 0;   // since the program began
  float delta = 0;      // game time since the last frame, at most MaximumDelta
  float realDelta = 0;  // the same without that limit
  int frame = 0;
  int renderedFrames = 0;

  static constexpr float FixedDelta = 0.02f;
  static constexpr float MaximumDelta = 1 / 3.0f;
};

// Runs the frames of the program. It belongs to the main thread: all but the posting queue is for that thread alone.
class FrameLoop {
 public:
  FrameLoop();
  ~FrameLoop();
  FrameLoop(const FrameLoop&) = delete;

  static FrameLoop& Current();

  // Adds a function to the end of a phase, or before the named one in it. It runs from the next frame on, and never
  // again once its connection is closed.
  Connection Add(Phase phase, std::string name, std::function<void()> function);
  Connection InsertBefore(Phase phase, std::string_view anchor, std::string name, std::function<void()> function);

  void RunFrame();
  void ForgetElapsedTime();    // after a pause: the next frame counts from now on
  void DrawEvery(int frames);  // logic runs in every frame, drawing in one of so many
  void SetDrawing(bool draws) { _draws = draws; }  // not while nobody would see it
  const FrameTime& Time() const { return _time; }
  MainQueue& Posted() { return _posted; }

 private:
  struct Function {
    std::string name;
    std::function<void()> call;
    bool isClosed = false;
  };
  using Functions = std::vector<std::shared_ptr<Function>>;

  Connection Insert(Phase phase, size_t index, std::string name, std::function<void()> function);
  void Run(Phase phase);

  MainQueue _posted;
  std::array<Functions, PhaseCount> _phases;
  std::array<Functions, PhaseCount> _running;  // this frame's copy, so that a phase may change while it runs
  std::array<bool, PhaseCount> _changed{};
  std::shared_ptr<bool> _alive = std::make_shared<bool>(true);
  FrameTime _time;
  double _fixedTime = 0;
  int _drawEvery = 1;
  bool _restart = true, _isInFrame = false, _draws = true;
};

}  // namespace Vaziza::Engine
