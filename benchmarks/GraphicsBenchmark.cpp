/*
 * Measures the two renderers on a window of phone size: sprites sorted in a scene, and interface
 * shapes drawn from one shared mesh. Each benchmark prepares its meshes and textures once, then
 * draws and reads the pixels back in every iteration, which makes the time include the device's
 * work. Both also run with nothing to draw; that result is the cost of clearing and reading back,
 * to be subtracted from the other.
 */
#include <benchmark/benchmark.h>

#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/InterfaceRenderer.h"
#include "engine/graphics/SceneRenderer.h"
#include "engine/graphics/Sprite.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

Ref<Texture2D> MakeAtlas() {
  auto atlas = Texture2D::Create(1024, 1024, TextureFormat::Rgba32, CpuCopy::Keep);
  // Values lie between 128 and 255, alpha included, so no pixel is fully transparent and blending
  // has work to do. A row has 4,096 bytes, which is no multiple of 251, so each row starts 80
  // steps further in the pattern than the one above.
  for (size_t i = 0; auto& byte : atlas->Pixels()) byte = static_cast<uint8_t>(i++ % 251 | 128);
  atlas->Apply();
  return atlas;
}

// A busy room on a phone: pieces of furniture that share an atlas, sorted and blended.
void DrawSpritesInAScene(benchmark::State& state) {
  ManualWindow window({1080, 2340});
  GraphicsDevice device(window);
  Material material("Sprite");
  material.SetMainTexture(MakeAtlas());
  Sprite sprite{.texture = material.MainTexture(), .region = {0, 0, 128, 160}, .pixelsPerUnit = 100};
  std::vector<Ref<Mesh>> meshes;
  std::vector<Renderable> scene;
  for (int i = 0; i < state.range(0); ++i) {
    // Seven regions side by side; the last starts at 768 and ends at 896, within the atlas of
    // 1024.
    sprite.region.x = static_cast<float>(i % 7 * 128);
    // The vector owns the meshes, as the renderables keep bare pointers to them. It has to live as
    // long as the scene does.
    auto& mesh = meshes.emplace_back(sprite.CreateMesh());
    // Twenty pieces to a row, each at its own depth: piece 45 stands at x = 5 * 0.5 - 5 = -2.5, y
    // = 2 * 0.8 - 10 = -8.4 and z = 45.
    Vector3 place{static_cast<float>(i % 20) * 0.5f - 5, static_cast<float>(i / 20) * 0.8f - 10, static_cast<float>(i)};
    scene.push_back({.mesh = mesh.get(),
                     .material = &material,
                     .transform = Matrix4x4::Translate(place),
                     .bounds = mesh->LocalBounds()});
  }
  Camera camera{.orthographic = true, .orthographicSize = 11.7f, .near = -1000, .clear = CameraClear::Color};
  SceneRenderer renderer;
  for (auto _ : state) {
    renderer.Draw(camera, scene);
    benchmark::DoNotOptimize(device.ReadPixels());  // waits until all is drawn
  }
}
BENCHMARK(DrawSpritesInAScene)->Arg(0)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

// A screen of an application: rounded boxes and pictures that only move.
void DrawAnInterface(benchmark::State& state) {
  ManualWindow window({1080, 2340});
  GraphicsDevice device(window);
  InterfaceRenderer renderer;
  InterfaceShapes shapes;
  shapes.AddBox({0, 0, 100, 40}, CornerRadii::All(8), Color::White());
  shapes.AddBorder({0, 0, 100, 40}, CornerRadii::All(8), Sides<float>::All(1), Sides<Color>::All(Color::Black()));
  shapes.SetTexture(MakeAtlas());
  shapes.AddBox({4, 4, 32, 32}, CornerRadii::All(16), Color::White());
  auto mesh = InterfaceMesh::Create(shapes);
  for (auto _ : state) {
    device.Clear(Color::White());
    // With a scale of 3 the clip of 360 by 780 covers the window of 1080 by 2340 pixels.
    renderer.Begin(3);
    renderer.PushClip({0, 0, 360, 780}, {}, CornerRadii::All(24));
    for (int i = 0; i < state.range(0); ++i) {
      // Steps of 85 and 30 are smaller than the box of 100 by 40, so neighbours overlap. The
      // hundredth box ends at 355 by 760, still within the clip.
      renderer.Draw(*mesh, Transform2D::Translate({static_cast<float>(i % 4) * 85, static_cast<float>(i / 4) * 30}));
    }
    renderer.PopClip();
    benchmark::DoNotOptimize(device.ReadPixels());
  }
}
BENCHMARK(DrawAnInterface)->Arg(0)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

}  // namespace Vaziza::Engine
