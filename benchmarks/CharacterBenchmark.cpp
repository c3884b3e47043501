#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "device/SettingsStore.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/SceneCamera.h"
#include "engine/window/Window.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/gallery/people/GalleryPeople.h"

namespace Vaziza {

namespace {

constexpr Vector2Int Display{390, 844};

// The town's people walk, dance and talk on a floor that the display shows whole.
class Crowd {
 public:
  explicit Crowd(int count) {
    Clock::SetCurrent(&_clock);
    std::vector<std::unique_ptr<Module>> modules;
    for (auto name : {"FileManager", "DownloadManager", "AssetManager", "Images", "Shaders", "VirtualSceneManager",
                      "DescriptorManager", "CharacterManager"}) {
      modules.push_back(ModuleClass::Make(name));
    }
    _modules.emplace(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); }));
    _scene = &UI::PeopleScene::Instantiate();
    _scene->SetRenderSize(Display.x, Display.y);
    _scene->AddCrowd(count);
    auto mark = [this](double& step) {
      return [this, &step] {
        const auto now = std::chrono::steady_clock::now();
        step += std::chrono::duration<double, std::milli>(now - std::exchange(_last, now)).count();
      };
    };
    using Engine::Phase;
    _marks.push_back(_loop.InsertBefore(Phase::AfterLateUpdate, "CharacterRigs", "Begin", mark(_others)));
    _marks.push_back(_loop.InsertBefore(Phase::AfterLateUpdate, "CharacterBones", "Rigs", mark(_rigs)));
    _marks.push_back(_loop.Add(Phase::AfterLateUpdate, "Bones", mark(_bones)));
    while (!UI::AreDressed(_scene->Owner())) RunFrame();
    for (int i = 0; i < 60; ++i) RunFrame();  // all of them are busy
    _others = _rigs = _bones = _drawing = 0;
  }
  ~Crowd() {
    _scene->Dispose();
    _marks.clear();
    Finish(Async::Run([this] { return _modules->UnloadModulesAsync(); }));
    Clock::SetCurrent(nullptr);
  }

  void RunFrame() {
    _clock.Advance(1 / 60.0);
    _last = std::chrono::steady_clock::now();
    _loop.RunFrame();
    glFinish();
    const auto now = std::chrono::steady_clock::now();
    _drawing += std::chrono::duration<double, std::milli>(now - _last).count();
  }
  // Somebody wears what nobody has worn, until it is seen.
  void Dress(int number, ImageQuality quality) {
    UI::GalleryFigure* somebody = nullptr;
    _scene->Owner().ForEachBelow<UI::GalleryFigure>([&](auto& figure) { somebody = &figure; });
    constexpr std::string_view town[] = {"ann", "elif", "freya", "hugo", "juno", "kofi", "mila", "olga", "sam", "theo"};
    auto look = UI::ReadLook(town[size_t(number) % std::size(town)]);
    auto clothing = look.Outfit.Clothing();
    clothing.back().ColorId = number / int(std::size(town)) % 18 + 1;
    look.Outfit = look.Outfit.WithClothing(std::move(clothing));
    somebody->Rig().SetQuality(quality);
    somebody->Wear(std::move(look));
    do {
      RunFrame();
    } while (somebody->Rig().IsOutfitLoading());
  }
  void Report(benchmark::State& state) const {
    for (auto [name, step] : {std::pair("others", _others), {"rigs", _rigs}, {"bones", _bones}, {"drawing", _drawing}}) {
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
  Engine::Handle<UI::PeopleScene> _scene;
  std::vector<Connection> _marks;
  std::chrono::steady_clock::time_point _last;
  double _others = 0, _rigs = 0, _bones = 0, _drawing = 0;  // milliseconds, of all frames
};

void MoveACrowd(benchmark::State& state) {
  Crowd crowd(int(state.range(0)));
  for (auto _ : state) crowd.RunFrame();
  crowd.Report(state);
}
BENCHMARK(MoveACrowd)->Arg(1)->Arg(50)->Arg(256)->Iterations(60)
    ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void ChangeClothes(benchmark::State& state) {
  Crowd crowd(1);
  int number = 0;
  for (auto _ : state) crowd.Dress(++number, ImageQuality(state.range(0)));
}
BENCHMARK(ChangeClothes)->Arg(int(ImageQuality::Minimal))->Arg(int(ImageQuality::Standard))
    ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace

}  // namespace Vaziza
