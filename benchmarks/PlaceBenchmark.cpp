#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "device/SettingsStore.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/SceneCamera.h"
#include "engine/window/Window.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/gallery/world/PlaceShot.h"

namespace Vaziza::UI {

namespace {

constexpr Vector2Int Display{390, 844};

// A place of the town by night, when there is most to draw, as a phone shows it.
class Visit {
 public:
  Visit(const std::string& place, int people) {
    Clock::SetCurrent(&_clock);
    std::vector<std::unique_ptr<Module>> modules;
    for (auto name : {"FileManager", "DownloadManager", "AssetManager", "Images", "Shaders", "VirtualSceneManager",
                      "DescriptorManager", "CharacterManager"}) {
      modules.push_back(ModuleClass::Make(name));
    }
    _modules.emplace(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); }));
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const auto folder = build / "content/worlds" / place;
    const auto description = ReadBytes(folder / "scene.json");
    const auto shots =
        ReadBytes(std::filesystem::canonical(build / "assets").parent_path() / "art/worlds" / place / "pictures.json");
    _scene = &PlaceScene::Instantiate();
    _scene->Load({description.begin(), description.end()}, ReadBytes(folder / "scene.model"));
    _scene->SetNight(1);
    const auto shot = PlaceShot::Find({shots.begin(), shots.end()}, "", false);
    shot.Show(*_scene, false);
    _view = shot.view;
    _scene->SetRenderSize(Display.x, Display.y);
    _scene->AddTown(people, {_view.look.x - 3, _view.look.z - 1, 6, 7});
    auto mark = [this](double& step) {
      return [this, &step] {
        const auto now = std::chrono::steady_clock::now();
        step += std::chrono::duration<double, std::milli>(now - std::exchange(_last, now)).count();
      };
    };
    using Engine::Phase;
    _marks.push_back(_loop.InsertBefore(Phase::AfterLateUpdate, "CharacterRigs", "Others", mark(_others)));
    _marks.push_back(_loop.Add(Phase::AfterLateUpdate, "People", mark(_people)));
    _marks.push_back(_loop.Add(Phase::Draw, "Calls", mark(_calls)));
    while (!AreDressed(_scene->Owner())) RunFrame(true);
    for (int i = 0; i < 60; ++i) RunFrame(true);
    _others = _people = _calls = _renderer = 0;
  }
  ~Visit() {
    _scene->Dispose();
    _marks.clear();
    Finish(Async::Run([this] { return _modules->UnloadModulesAsync(); }));
    Clock::SetCurrent(nullptr);
  }

  void RunFrame(bool walks) {
    _clock.Advance(1 / 60.0);
    if (walks) _view.turn += (++_frame / 100 % 2 ? 0.05f : -0.05f), _scene->SetView(_view);  // the camera never rests
    _last = std::chrono::steady_clock::now();
    _loop.RunFrame();
    glFinish();
    const auto now = std::chrono::steady_clock::now();
    _renderer += std::chrono::duration<double, std::milli>(now - _last).count();
  }
  void Report(benchmark::State& state) const {
    for (auto [name, step] :
         {std::pair("others", _others), {"people", _people}, {"calls", _calls}, {"renderer", _renderer}}) {
      state.counters[name] = benchmark::Counter(step, benchmark::Counter::kAvgIterations);
    }
  }

 private:
  void Finish(const Ref<AsyncContext>& context) {
    while (!context->IsCompleted()) _loop.RunFrame();
  }

  SettingsStore _settings{std::filesystem::temp_directory_path() / "vaziza-benchmarks"};
  ManualClock _clock;
  Engine::FrameLoop _loop;
  AsyncRuntime _runtime;
  Engine::ManualWindow _window{Display};
  Engine::GraphicsDevice _device{_window};
  std::optional<ModuleLoader> _modules;
  Engine::Handle<PlaceScene> _scene;
  PlaceView _view;
  int _frame = 0;
  std::vector<Connection> _marks;
  std::chrono::steady_clock::time_point _last;
  double _others = 0, _people = 0, _calls = 0, _renderer = 0;  // milliseconds, of all frames
};

constexpr const char* Places[] = {"harbour/hall", "harbour/garden", "roofs/roofs"};

// The place, how many people walk about in it, and whether the camera moves.
void DrawAPlace(benchmark::State& state) {
  Visit visit(Places[state.range(0)], int(state.range(1)));
  for (auto _ : state) visit.RunFrame(state.range(2));
  visit.Report(state);
  state.SetLabel(Places[state.range(0)]);
}
BENCHMARK(DrawAPlace)->ArgsProduct({{0, 1, 2}, {0, 30}, {1, 0}})->Iterations(200)
    ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace

}  // namespace Vaziza::UI
