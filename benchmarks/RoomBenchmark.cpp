/*
 * Measures the client's room from its files to the finished picture: entering it, and showing it
 * full of furniture and people. Rooms loads the modules, and its Finish turns asynchronous work
 * into a blocking call by running frames until the work completes. FullRoom enters a room, adds
 * furniture up to 500 parts and zooms out; people can be added afterwards. Both benchmarks call
 * glFinish, so the time includes what the GPU still has to do.
 */
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/SceneCamera.h"
#include "engine/window/Window.h"
#include "loopback/server/LocalContent.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr Vector2Int Screen{390, 844};

// The client's rooms, on a phone.
class Rooms {
 public:
  Rooms() {
    const std::string classes[] = {"FileManager", "DownloadManager", "AssetManager", "Images", "Shaders",
                                   "VirtualSceneManager", "Scenes", "DescriptorManager", "CharacterManager",
                                   "FurnitureManager"};
    _modules = ModuleLoader::FromClasses(classes);
    // Loading needs the loop, the runtime and the device. They are members and thus exist before
    // this body runs.
    Finish([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); });
  }
  // The room goes before the modules are unloaded, and the members, device and loop among them,
  // are destroyed after this body.
  ~Rooms() {
    Leave();
    Finish([this](Ref<AsyncContext>) { return _modules->UnloadModulesAsync(); });
  }

  void Enter(std::string name) {
    // The name is captured by reference, which holds because Finish does not return before the
    // coroutine has ended.
    Finish([&](Ref<AsyncContext>) -> Task<> { room = co_await _content.EnterAsync(name); });
    room->SetRenderSize(Screen.x, Screen.y);
  }
  void Leave() {
    if (room) room->Dispose();
    RunFrame();
  }
  void RunFrame() { _loop.RunFrame(); }

  Engine::Handle<Room2D> room;

 protected:
  void Finish(const std::function<Task<>(Ref<AsyncContext>)>& work) {
    auto context = Async::Run(work);
    while (!context->IsCompleted()) RunFrame();
  }

 private:
  Engine::FrameLoop _loop;
  AsyncRuntime _runtime;
  Engine::ManualWindow _window{Screen};
  Engine::GraphicsDevice _device{_window};
  Loopback::LocalContent _content;
  std::unique_ptr<ModuleLoader> _modules;
};

// One with 500 pictures of furniture in it, all of which can be seen.
class FullRoom : public Rooms {
 public:
  FullRoom() {
    Enter("sound-check");
    Finish([this](Ref<AsyncContext>) { return FillAsync(); });
    // Changes the zoom and keeps the rest of the pose. The blend time of 0 means that no
    // transition runs into the measured frames.
    auto pose = room->AvatarCamera->SaveState();
    pose.Zoom = 24;
    room->AvatarCamera->BlendTo(pose, 0);
  }

  void AddPeople(int count) {
    constexpr std::string_view town[] = {"ann", "elif", "freya", "hugo", "juno", "kofi", "mila", "olga", "sam", "theo"};
    const Rect floor{0.5f, 0.5f, 5, 5};
    for (int i = 0; i < count; ++i) {
      const auto look = fmt::format("builtin:///cdn/looks/{}.json", town[size_t(i) % std::size(town)]);
      auto outfit = CharacterOutfit::Parse(Module::Get<IFileManager>().ReadAllText(look));
      auto& node = room->CharacterTransform().AddChild("person");
      // People start on a grid of five by five: person 7 at x = 2.5 and z = 1.5. Person 25 shares
      // the place of person 0, but the last argument of Stroll differs for each of them.
      node.SetLocalPosition({float(i % 5) + 0.5f, 0, float(i / 5 % 5) + 0.5f});
      node.Add<UI::GalleryFigure>(*room->Camera(), std::move(outfit)).Stroll(floor, unsigned(i) + 1);
    }
    while (!UI::AreDressed(room->Owner())) RunFrame();
  }

 private:
  Task<> FillAsync() {
    std::vector<const FurnitureDescriptor*> kinds;
    size_t parts = 0;
    // Furniture that the room brings along counts towards the 500 parts. Its pieces on the
    // furniture layer also serve as the patterns for the copies, so the room must have at least
    // one of them.
    for (auto* piece : room->Entities().OfType<Furniture>()) {
      parts += piece->Parts().size();
      if (piece->Layer() == RenderLayer::Furniture) kinds.push_back(&piece->Descriptor());
    }
    // The loop ends by the number of parts, not of pieces, so a last piece with several parts may
    // carry the sum past 500.
    for (int i = 0; parts < 500; ++i) {
      // Copies fill a square of six by six and then start again on top: copy 14 goes to x = 2, z =
      // 2, and copy 36 to the place of copy 0.
      const Vector3 place{float(i % 6), 0, float(i / 6 % 6)};
      auto& piece = Furniture::Instantiate(*room, *kinds[size_t(i) % kinds.size()],
                                           {.WorldPosition = room->Owner().Position() + place});
      parts += piece.Parts().size();
    }
    // Built once, after the last piece is in place, so the atlases cover the room's own furniture
    // and the copies alike.
    co_await room->BuildAtlasesAsync(room->Entities().OfType<Furniture>());
  }
};

// From the files on this device to the first picture.
void EnterARoom(benchmark::State& state) {
  Rooms rooms;
  // Entered once before the timing, so work that is needed only the first time is not measured.
  // Each iteration then times leaving the old room as well.
  rooms.Enter("sound-check");
  for (auto _ : state) {
    rooms.Leave();
    rooms.Enter("sound-check");
    rooms.RunFrame();
    glFinish();
  }
}
BENCHMARK(EnterARoom)->Unit(benchmark::kMillisecond)->UseRealTime();

// One frame, until the renderer has finished. The counters are milliseconds: of the processor's part of that, and of
// the fastest frame, which counts where other programs run.
void ShowAFullRoom(benchmark::State& state) {
  using std::chrono::steady_clock;
  auto since = [](auto begin) {
    return std::chrono::duration<double, std::milli>(steady_clock::now() - begin).count();
  };
  FullRoom full;
  full.AddPeople(int(state.range(0)));
  // Since the minimum starts at 1000, a run in which no frame is faster than that reports 1000.
  double processor = 0, fastest = 1000;
  for (auto _ : state) {
    const auto begin = steady_clock::now();
    full.RunFrame();
    // Taken before glFinish, so it holds the time in RunFrame, while the fastest frame below
    // includes the wait for the GPU.
    processor += since(begin);
    glFinish();
    fastest = std::min(fastest, since(begin));
  }
  // Holds the sum over all frames; the flag divides it by the iterations.
  state.counters["processor"] = benchmark::Counter(processor, benchmark::Counter::kAvgIterations);
  state.counters["fastest"] = fastest;
}
BENCHMARK(ShowAFullRoom)->Arg(0)->Arg(50)->Iterations(120)
    ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace

}  // namespace Vaziza::VirtualWorld
