/*
 * Steps coroutines until they end: a step goes to the innermost awaited routine first, and the
 * outer one resumes when that is done. RunRoutine steps a routine once at once, then from two
 * functions in the frame loop, and its connection stops both.
 */
#include "engine/Routine.h"

namespace Vaziza::Engine {

bool Routine::Step(Wait::Kind moment) {
  auto& promise = _coroutine.promise();
  if (promise.inner) {
    try {
      if (promise.inner->Step(moment)) return true;
    } catch (...) {
      promise.error = std::current_exception();  // the outer routine may catch it
    }
    // Forgotten before the resume, which destroys the awaiter that owns the inner routine.
    promise.inner = nullptr;
  } else if (promise.wait.kind == Wait::Until) {
    if (moment != Wait::Frame || !promise.wait.condition()) return true;
  } else if (promise.wait.kind != moment) {
    return true;
  }
  // Reset before the resume, because the coroutine stores its next wait while it runs.
  promise.wait = {};
  _coroutine.resume();
  promise.Rethrow();
  return !_coroutine.done();
}

Routine::Wait Seconds(double seconds) {
  auto& loop = FrameLoop::Current();
  return Until([&loop, end = loop.Time().now + seconds] { return loop.Time().now >= end; });
}

namespace {

// A routine may stop itself, directly or through what it calls: its coroutine is then destroyed after the step.
struct Running {
  explicit Running(Routine routine) : routine(std::move(routine)) {}
  std::optional<Routine> routine;
  bool inStep = false, stopped = false;
  Connection frame, frameEnd;

  void Step(Routine::Wait::Kind moment) {
    if (stopped || inStep) return;
    inStep = true;
    bool goesOn = false;
    Guarded([&] { goesOn = routine->Step(moment); });
    inStep = false;
    if (!goesOn || stopped) Stop();
  }
  void Stop() {
    stopped = true;
    // A coroutine must not be destroyed while it runs. Step calls Stop again as soon as inStep is
    // false.
    if (inStep) return;
    frame.Close();
    frameEnd.Close();
    routine.reset();
  }
};

}  // namespace

Connection RunRoutine(Routine routine) {
  auto running = std::make_shared<Running>(std::move(routine));
  running->Step(Routine::Wait::Frame);
  if (running->stopped) return {};
  auto& loop = FrameLoop::Current();
  running->frame = loop.Add(Phase::Routines, "Routine", [running] { running->Step(Routine::Wait::Frame); });
  running->frameEnd = loop.Add(Phase::EndOfFrame, "Routine", [running] { running->Step(Routine::Wait::FrameEnd); });
  return Connection([running] { running->Stop(); });
}

}  // namespace Vaziza::Engine
