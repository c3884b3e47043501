#include <benchmark/benchmark.h>

#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "engine/window/Window.h"
#include "loopback/LocalContent.h"
#include "world2d/IsoTilePlane.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr Vector2Int Screen{390, 844};

// A room of the art with 500 pictures of furniture in it, half of which move, as a phone shows all of it.
class FullRoom {
 public:
  FullRoom() {
    Clock::SetCurrent(&_clock);
    const std::string classes[] = {"FileManager", "DownloadManager", "AssetManager", "Images", "Shaders",
                                   "VirtualSceneManager", "Scenes", "DescriptorManager", "FurnitureManager"};
    _modules = ModuleLoader::FromClasses(classes);
    Finish([this](Ref<AsyncContext> context) { return _modules->LoadModulesAsync(context); });
    Finish([this](Ref<AsyncContext>) -> Task<> { room = co_await _content.EnterAsync("sound-check"); });
    Finish([this](Ref<AsyncContext>) { return FillAsync(); });
    room->SetRenderSize(Screen.x, Screen.y);
    auto pose = room->AvatarCamera->SaveState();
    pose.Zoom = 24;
    room->AvatarCamera->BlendTo(pose, 0);
  }
  ~FullRoom() {
    room->Dispose();
    Finish([this](Ref<AsyncContext>) { return _modules->UnloadModulesAsync(); });
    Clock::SetCurrent(nullptr);
  }

  void AddPeople(int count) {
    std::vector<Engine::MeshVertex> vertices;
    std::vector<uint16_t> indices;
    for (int i = 0; i < 100; ++i) {  // as many corners as people have, about
      const float bottom = float(i) * 0.016f;
      for (int corner : {0, 1, 2, 3, 0, 2}) indices.push_back(uint16_t(vertices.size() + corner));
      vertices.insert(vertices.end(), {{{-0.2f, bottom, 0}, {}}, {{-0.2f, bottom + 0.016f, 0}, {}},
                                       {{0.2f, bottom + 0.016f, 0}, {}}, {{0.2f, bottom, 0}, {}}});
    }
    const auto mesh = Engine::Mesh::Create(vertices, indices);
    const auto material = std::make_shared<Engine::Material>("Sprite");
    for (int i = 0; i < count; ++i) {
      auto& node = room->CharacterTransform().AddChild("person");
      auto& body = node.AddChild("body");
      body.SetRotation(room->Camera()->Owner().Rotation());
      auto& renderer = body.Add<Engine::MeshRenderer>();
      renderer.SetMesh(mesh);
      renderer.SetMaterial(material);
      auto& plane = node.Add<IsoTilePlane>();
      plane.Initialize(*room, &body);
      _people.push_back(&plane);
    }
  }
  void Walk() {
    _time += 1 / 60.0f;
    for (size_t i = 0; i < _people.size(); ++i) {
      const float way = _time + float(i);
      _people[i]->SetPosition(room->Owner().Position() + Vector3{3 + 2.9f * std::sin(way), 0, 3 + 2.9f * std::cos(way * 0.7f)});
    }
  }
  void RunFrame() {
    _clock.Advance(1 / 60.0);
    _loop.RunFrame();
  }
  void WaitForPicture() {
    Engine::TargetScope scope(room->RenderTexture());
    benchmark::DoNotOptimize(_device.ReadPixels());
  }

  Engine::Handle<Room2D> room;

 private:
  Task<> FillAsync() {
    std::vector<const FurnitureDescriptor*> kinds;
    size_t parts = 0;
    for (auto* piece : room->Entities().OfType<Furniture>()) {
      parts += piece->Parts().size();
      if (piece->Layer() == RenderLayer::Furniture) kinds.push_back(&piece->Descriptor());
    }
    for (int i = 0; parts < 500; ++i) {
      const Vector3 place{float(i % 6), 0, float(i / 6 % 6)};
      auto& piece = Furniture::Instantiate(*room, *kinds[size_t(i) % kinds.size()],
                                           {.WorldPosition = room->Owner().Position() + place});
      parts += piece.Parts().size();
    }
    co_await room->RebuildAtlasesAsync();
    for (auto* piece : room->Entities().OfType<Furniture>()) piece->UpdateParts();
  }
  void Finish(const std::function<Task<>(Ref<AsyncContext>)>& work) {
    auto context = Async::Run(work);
    while (!context->IsCompleted()) RunFrame();
  }

  ManualClock _clock;
  Engine::FrameLoop _loop;
  AsyncRuntime _runtime;
  Engine::ManualWindow _window{Screen};
  Engine::GraphicsDevice _device{_window};
  Loopback::LocalContent _content;
  std::unique_ptr<ModuleLoader> _modules;
  std::vector<IsoTilePlane*> _people;
  float _time = 0;
};

// One frame, until the renderer has finished. The counters are milliseconds of it.
void ShowAFullRoom(benchmark::State& state) {
  FullRoom full;
  full.AddPeople(int(state.range(0)));
  double updating = 0;
  for (auto _ : state) {
    const auto begin = std::chrono::steady_clock::now();
    full.Walk();
    full.RunFrame();
    updating += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
    full.WaitForPicture();
  }
  state.counters["processor"] = benchmark::Counter(updating, benchmark::Counter::kAvgIterations);
}
BENCHMARK(ShowAFullRoom)->Arg(0)->Arg(50)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

}  // namespace Vaziza::VirtualWorld
