/*
 * Loads the client's modules around a window driven by hand and splits the time of a frame into
 * named steps. A derived class places marks in the frame loop, and a mark adds the time since the
 * previous one to its step. The marks share one moment, so their order in the frame decides what a
 * step covers. Constructor and destructor run frames themselves until the modules are loaded or
 * unloaded.
 */
#pragma once
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "device/SettingsStore.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"

namespace Vaziza {

// The client without an interface, as a phone draws it. Reports how many milliseconds each step of a frame takes.
class Stage {
 public:
  static constexpr Vector2Int Display{390, 844};

  void RunFrame() {
    _clock.Advance(1 / 60.0);
    _last = std::chrono::steady_clock::now();
    _loop.RunFrame();
    // Waits until the commands of the frame have been carried out, so that the last step includes
    // the drawing itself.
    glFinish();
    _endOfFrame();
  }
  void Report(benchmark::State& state) const {
    for (auto& [step, time] : _steps) state.counters[step] = benchmark::Counter(time, benchmark::Counter::kAvgIterations);
  }

 protected:
  explicit Stage(const std::string& lastStep) : _endOfFrame(EndOf(lastStep)) {
    Clock::SetCurrent(&_clock);
    const std::string classes[] = {"FileManager", "DownloadManager", "AssetManager", "Images", "Shaders",
                                   "VirtualSceneManager", "DescriptorManager", "CharacterManager"};
    _modules = ModuleLoader::FromClasses(classes);
    Finish(Async::Run([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); }));
  }
  ~Stage() {
    // The marks go first, so that the frames needed for unloading no longer run them.
    _marks.clear();
    Finish(Async::Run([this] { return _modules->UnloadModulesAsync(); }));
    Clock::SetCurrent(nullptr);
  }

  // A step lasts from the end of the one before, or of the frame, to that place in the frame.
  void EndBefore(Engine::Phase phase, std::string_view function, const std::string& step) {
    _marks.push_back(_loop.InsertBefore(phase, function, step, EndOf(step)));
  }
  void EndWith(Engine::Phase phase, const std::string& step) { _marks.push_back(_loop.Add(phase, step, EndOf(step))); }
  void BeginToCount() {
    for (auto& [step, time] : _steps) time = 0;
  }

 private:
  std::function<void()> EndOf(const std::string& step) {
    // The reference into the map stays valid while other steps are added. BeginToCount therefore
    // sets the entries to zero instead of erasing them.
    return [this, &time = _steps[step]] {
      const auto now = std::chrono::steady_clock::now();
      // Marks 2 and 5 ms after the start give their steps 2 and 3 ms, as the exchange moves the
      // start along.
      time += std::chrono::duration<double, std::milli>(now - std::exchange(_last, now)).count();
    };
  }
  void Finish(const Ref<AsyncContext>& context) {
    while (!context->IsCompleted()) _loop.RunFrame();
  }

  SettingsStore _settings{std::filesystem::temp_directory_path() / "vaziza-benchmarks"};
  ManualClock _clock;
  Engine::FrameLoop _loop;
  AsyncRuntime _runtime;
  Engine::ManualWindow _window{Display};
  Engine::GraphicsDevice _device{_window};
  std::unique_ptr<ModuleLoader> _modules;
  std::chrono::steady_clock::time_point _last;
  std::map<std::string, double> _steps;
  std::vector<Connection> _marks;
  // Must stay below the steps, because its initializer already adds an entry to their map.
  const std::function<void()> _endOfFrame;
};

}  // namespace Vaziza
