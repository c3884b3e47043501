#include "engine/FrameLoop.h"

#include "base/Usage.h"
#include "engine/EngineLog.h"

namespace Vaziza::Engine {

namespace {

FrameLoop* s_current = nullptr;

}  // namespace

FrameLoop::FrameLoop() {
  s_current = this;
  Add(Phase::Posted, "PostedActions", [this] { _posted.RunOnce(); }).Keep();
  Add(Phase::Draw, "BeforeScenes", [] {}).Keep();  // pictures that scenes show
  // Scenes go before these marks whenever they are made: tweens follow their components, panels show their pictures.
  for (auto phase : {Phase::Update, Phase::LateUpdate, Phase::Draw}) Add(phase, "AfterScenes", [] {}).Keep();
}

FrameLoop::~FrameLoop() {
  *_alive = false;
  if (s_current == this) s_current = nullptr;
}

FrameLoop& FrameLoop::Current() {
  if (!s_current) throw Error("there is no frame loop");
  return *s_current;
}

Connection FrameLoop::Add(Phase phase, std::string name, std::function<void()> function) {
  return Insert(phase, _phases[static_cast<int>(phase)].size(), std::move(name), std::move(function));
}

Connection FrameLoop::InsertBefore(Phase phase, std::string_view anchor, std::string name,
                                   std::function<void()> function) {
  auto& functions = _phases[static_cast<int>(phase)];
  auto found = std::ranges::find(functions, anchor, [](auto& entry) -> std::string_view { return entry->name; });
  if (found == functions.end()) {
    LogWarning(fmt::format("Failed to find {} in {}, doing a basic add instead", anchor, NameOf(phase)));
  }
  return Insert(phase, found - functions.begin(), std::move(name), std::move(function));
}

Connection FrameLoop::Insert(Phase phase, size_t index, std::string name, std::function<void()> function) {
  const int number = static_cast<int>(phase);
  auto entry = std::make_shared<Function>(std::move(name), std::move(function));
  _phases[number].insert(_phases[number].begin() + index, entry);
  _changed[number] = true;
  // A function may hold its own connection, which must not keep it when the loop goes.
  return Connection([this, alive = _alive, number, added = std::weak_ptr(entry)] {
    const auto entry = *alive ? added.lock() : nullptr;
    if (!entry) return;
    entry->isClosed = true;
    std::erase(_phases[number], entry);
    _changed[number] = true;
  });
}

void FrameLoop::Run(Phase phase) {
  for (auto& function : _running[static_cast<int>(phase)]) {
    if (!function->isClosed) Guarded(function->call);
  }
}

void FrameLoop::RunFrame() {
  if (_isInFrame) throw Error("a frame cannot run within another one");
  _isInFrame = true;
  double now = Clock::Current().Seconds();
  _time.realDelta = std::exchange(_restart, false) ? 0 : static_cast<float>(now - _time.realNow);
  _time.realNow = now;
  _time.delta = std::clamp(_time.realDelta, 0.0f, FrameTime::MaximumDelta);
  _time.now += _time.delta;
  ++_time.frame;
  for (int i = 0; i < PhaseCount; ++i) {
    if (!std::exchange(_changed[i], false)) continue;
    auto old = std::exchange(_running[i], _phases[i]);  // goes last: with it may go what closes other connections
  }

  for (int i = 0; i < PhaseCount; ++i) {
    auto phase = static_cast<Phase>(i);
    if (phase == Phase::FixedUpdate) {
      // Steps that take longer than the time that they stand for would make the next frame longer still.
      const double end = SecondsWorked() + FrameTime::MaximumDelta;
      for (; _fixedTime + FrameTime::FixedDelta <= _time.now; _fixedTime += FrameTime::FixedDelta) {
        if (SecondsWorked() < end) Run(phase);
      }
    } else if (phase != Phase::Draw) {
      Run(phase);
    } else if (_draws && _time.frame % _drawEvery == 0) {
      ++_time.renderedFrames;
      Run(phase);
    }
  }
  _isInFrame = false;
}

void FrameLoop::ForgetElapsedTime() { _restart = true; }
void FrameLoop::DrawEvery(int frames) { _drawEvery = std::max(frames, 1); }

}  // namespace Vaziza::Engine
