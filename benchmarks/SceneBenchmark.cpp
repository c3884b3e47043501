/*
 * Measures a scene of 500 standing and 50 walking quads in separate steps: drawing it, collecting
 * its renderers without drawing, and casting a ray into it. A last benchmark runs tweens without a
 * room. Stage supplies the clock, loop, window and device and moves time by a sixtieth of a second
 * per frame. It has to be made before a Room, whose textures need the device, and so it is also
 * destroyed after it.
 */
#include <benchmark/benchmark.h>

#include "core/tween/Tween.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/CollisionWorld.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

constexpr int Pieces = 500, Characters = 50;

// A busy room on a phone: furniture that stands still in a few materials, characters that walk.
class Room {
 public:
  Room() {
    auto atlas = Texture2D::Create(1024, 1024, TextureFormat::Rgba32, CpuCopy::Keep);
    for (size_t i = 0; auto& byte : atlas->Pixels()) byte = static_cast<uint8_t>(i++ % 251 | 128);
    atlas->Apply();
    // Eight materials with the same atlas: quads differ in material but not in texture. They must
    // be filled before the first AddQuad, which hands them out by number, so quad 13 gets material
    // 5.
    for (auto& material : _materials) {
      material = std::make_shared<Material>("Sprite");
      material->SetMainTexture(atlas);
    }
    for (int i = 0; i < Pieces; ++i) {
      auto& piece = AddQuad(atlas, i, {128, 160});
      // Pieces stand in 20 rows of 25: piece 130 goes to x = 5, z = 5.
      piece.Owner().SetLocalPosition(Vector3(float(i % 25), 0, float(i / 25)));
      // The walking characters get no collider, so the ray in TapARoom meets furniture alone.
      piece.Owner().Add<MeshCollider>().SetMesh(piece.GetMesh());
    }
    for (int i = 0; i < Characters; ++i) _characters.push_back(&AddQuad(atlas, i, {128, 256}).Owner());
    camera.Owner().SetLocalRotation(View);
    // Near the middle of the furniture, which spans 0 to 24 and 0 to 19. As the camera stands
    // within the room, the near plane below has to be negative to include what is behind it.
    camera.Owner().SetLocalPosition({12, 0, 10});
    camera.settings = {.orthographic = true, .orthographicSize = 14, .near = -50, .far = 50,
                       .clear = CameraClear::Color, .target = RenderTexture::Create(1080, 1500, true)};
  }

  void Walk() {
    _time += 0.01f;
    for (int i = 0; i < Characters; ++i) {
      // Characters stay within x from 2 to 22 and z from 2 to 18, so they remain among the
      // furniture. The phase differs for each in x and the speed in z; character 0 keeps z = 18,
      // as its cosine is always 1.
      _characters[i]->SetLocalPosition({12 + 10 * std::sin(_time + float(i)), 0, 10 + 8 * std::cos(_time * float(i))});
    }
  }

  Scene scene{"Room"};
  // Initialised from the scene, so it must stay declared after it.
  SceneCamera& camera = scene.AddNode("camera").Add<SceneCamera>();

 private:
  // Shared by the camera and the quads, which therefore lie parallel to the picture and appear
  // undistorted.
  inline static const Quaternion View = Quaternion::Euler({28.29f, 45, 0});

  MeshRenderer& AddQuad(const Ref<Texture>& atlas, int number, Vector2 size) {
    auto& renderer = scene.AddNode("quad").Add<MeshRenderer>();
    Sprite sprite{.texture = atlas, .region = {float(number % 7 * 128), 0, size.x, size.y}, .pixelsPerUnit = 100};
    renderer.SetMesh(sprite.CreateMesh());
    renderer.SetMaterial(_materials[number % _materials.size()]);
    renderer.Owner().SetLocalRotation(View);
    return renderer;
  }

  std::array<Ref<Material>, 8> _materials;
  std::vector<Node*> _characters;
  float _time = 0;
};

// The device is made from the window and needs to come after it. The clock is made current for the
// lifetime of the stage and is withdrawn before it is destroyed.
struct Stage {
  ManualClock clock;
  FrameLoop loop;
  ManualWindow window{{1080, 2340}};
  GraphicsDevice device{window};
  Stage() { Clock::SetCurrent(&clock); }
  ~Stage() { Clock::SetCurrent(nullptr); }
  void RunFrame() {
    clock.Advance(1 / 60.0);
    loop.RunFrame();
  }
};

void DrawARoom(benchmark::State& state) {
  Stage stage;
  Room room;
  for (auto _ : state) {
    room.Walk();
    stage.RunFrame();
    // The camera draws into its own texture, so that has to be the current target for the pixels
    // to be read from it and not from the window.
    TargetScope scope(room.camera.settings.target);
    benchmark::DoNotOptimize(stage.device.ReadPixels());  // waits until all is drawn
  }
}
BENCHMARK(DrawARoom)->Unit(benchmark::kMillisecond)->UseRealTime();

void ListARoom(benchmark::State& state) {  // what a frame costs before the device gets anything
  Stage stage;
  Room room;
  for (auto _ : state) {
    room.Walk();
    // No frame is run here, so tweens, camera and device add nothing to the time of collecting.
    benchmark::DoNotOptimize(room.scene.Renderers().Collect(room.camera.Now()));
  }
}
BENCHMARK(ListARoom)->Unit(benchmark::kMicrosecond);

void TapARoom(benchmark::State& state) {
  Stage stage;
  Room room;
  std::array<RayHit, 128> hits;
  const auto camera = room.camera.Now();
  for (auto _ : state) {
    // The point is the centre of the camera's target of 1080 by 1500. The array for the hits is
    // reused, so it adds no allocation to the cast.
    benchmark::DoNotOptimize(room.scene.Collisions().Raycast(camera.ScreenPointToRay({540, 750}), hits));
  }
}
BENCHMARK(TapARoom)->Unit(benchmark::kMicrosecond);

void RunTweens(benchmark::State& state) {
  Stage stage;
  Scene scene("Tweens");
  for (int i = 0; i < state.range(0); ++i) {
    // Durations run from 1 to 10, so node 13 takes 4 and the tweens do not turn in step. As they
    // loop, none ends while the frames are timed, and the load stays the same.
    TweenOf<&Node::LocalPosition, &Node::SetLocalPosition>(scene.AddNode("node"), Vector3{1, 2, 3})
        .EaseInOutCubic().Duration(1 + float(i % 10)).PingPong().Loop().Play();
  }
  for (auto _ : state) stage.RunFrame();
}
// The run without tweens gives the cost of an empty frame to compare with.
BENCHMARK(RunTweens)->Arg(0)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace Vaziza::Engine
