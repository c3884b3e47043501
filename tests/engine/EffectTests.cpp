/*
 * Draws small scenes into a texture of 20 by 20 pixels and reads the pixels back to check lines,
 * trails, particles, meshes, sprites, light and the camera's shortcuts. The camera sees 10 units,
 * so a unit is two pixels, and the fixture turns places in the scene into pixels or counts the lit
 * ones. A change shows up in the pixels after a frame has run, which is why tests change
 * something, run frames and then look. The last tests deal with what is kept while a camera rests
 * and with smooth edges.
 */
#include "engine/graphics/DrawingPace.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"
#include "engine/graphics/RenderPipeline.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Light.h"
#include "engine/scene/LineRenderer.h"
#include "engine/scene/MeshFilter.h"
#include "engine/scene/ParticleForceField.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "engine/scene/StillView.h"
#include "engine/window/Window.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

// A camera at 0 0 -10 that sees 10 units from bottom to top.
class Effects : public testing::Test {
 protected:
  Effects() {
    camera.settings = {.orthographic = true, .orthographicSize = 5, .near = 0.1f, .far = 50,
                       .clear = CameraClear::Sky, .target = RenderTexture::Create(20, 20, true)};
    camera.Owner().SetLocalPosition({0, 0, -10});
  }
  // Takes a place at the depth of 0, from -5 up to just below 5 on both axes. 0.6 becomes (0.6 +
  // 5) × 2 = 11.2, so pixel 11.
  Color32 See(float x, float y) {
    TargetScope scope(camera.settings.target);
    return device.ReadPixels().At(int((x + 5) * 2), int((y + 5) * 2));
  }
  // A square of 2 by 2 units fills 4 by 4 pixels, so it counts as 16, and two that don't overlap
  // as 32.
  int Lit() {
    TargetScope scope(camera.settings.target);
    return int(std::ranges::count_if(device.ReadPixels().pixels, [](Color32 pixel) { return pixel.r > 20; }));
  }
  MeshRenderer& AddSquare(Vector3 place, std::string_view shader) {
    auto& node = scene.AddNode("square");
    node.SetLocalPosition(place);
    auto& renderer = node.Add<MeshRenderer>();
    const MeshVertex corners[] = {{{-1, -1, 0}, {}}, {{-1, 1, 0}, {}}, {{1, 1, 0}, {}}, {{1, -1, 0}, {}}};
    renderer.SetMesh(Mesh::Create(corners, {{0, 1, 2, 0, 2, 3}}));  // clockwise for the camera
    renderer.SetMaterial(std::make_shared<Material>(shader));
    return renderer;
  }

  Frames frames;
  ManualWindow window{{8, 8}};
  GraphicsDevice device{window};
  // Declared after the device and so destroyed before it, while the meshes and materials in it can
  // still be given back.
  Scene scene{"Effects"};
  SceneCamera& camera = scene.AddNode("camera").Add<SceneCamera>();
};

}  // namespace

TEST_F(Effects, LinesAreAsWideAsTheySay) {
  auto& line = scene.AddNode("line").Add<LineRenderer>();
  line.SetPositionCount(2);
  line.SetPositions(std::array{Vector3{-4, 0, 0}, Vector3{4, 0, 0}});
  // A width of 2 reaches from -1 to 1, so 0.6 is on the line and 1.6 beside it; -4.8 lies beyond
  // its end at -4.
  line.SetWidths(2, 2);
  line.SetColors(Color{1, 0, 0, 1}, Color{0, 0, 1, 1});
  frames.Run(2);
  EXPECT_GT(See(-3.5f, 0.6f).r, 200);
  EXPECT_GT(See(3.5f, -0.6f).b, 200);
  EXPECT_EQ(See(0, 1.6f).r, 0);
  EXPECT_EQ(See(-4.8f, 0).r, 0);
  line.SetMaterial(std::make_shared<Material>("Lit"));
  frames.Run(2);
  EXPECT_GT(See(-3.5f, 0.6f).r, 100) << "whatever it is painted with";
  EXPECT_EQ(See(0, 1.6f).r, 0);
  line.SetPositionCount(5);
  line.SetPositions(std::vector<Vector3>{{0, 0, 0}, {1, 0.01f, 0}, {2, 0, 0}, {2, 1, 0}, {2, 2, 0}});
  // The point at 0.01 is closer to the straight line than 0.1, and the one at (2, 1) lies on it.
  // The two ends and the corner remain.
  line.Simplify(0.1f);
  EXPECT_EQ(line.PositionCount(), 3u);
  EXPECT_THROW(line.SetPosition(3, {}), Error);
  // Such a count has to be refused, not allocated.
  EXPECT_THROW(line.SetPositionCount(1'000'000'000), Error);
}

TEST_F(Effects, TrailsFadeWithTime) {
  auto& node = scene.AddNode("comet");
  auto& trail = node.Add<TrailRenderer>();
  trail.time = 0.5f;
  trail.autodestruct = true;
  trail.SetColors(Color{0, 1, 0, 1}, Color{1, 0, 0, 1});
  // 21 frames take 0.42 seconds, less than the trail's 0.5, so no point has faded yet when the
  // comet arrives at 2.
  for (int i = 0; i <= 20; ++i) {
    node.SetLocalPosition({float(i) * 0.2f - 2, 0, 0});
    frames.Run(1, 0.02);
  }
  EXPECT_GT(trail.PositionCount(), 15u);
  EXPECT_GT(See(1.5f, 0.1f).g, 150) << "it starts at the comet";
  EXPECT_GT(See(-1.5f, 0.1f).r, 150);
  // 1.2 seconds without movement are enough for the whole trail to fade. The node stays, though,
  // until the trail no longer emits.
  frames.Run(60, 0.02);
  EXPECT_LE(trail.PositionCount(), 2u);
  trail.emitting = false;
  frames.Run(60, 0.02);
  EXPECT_EQ(scene.Root().Find("comet"), nullptr);
}

TEST_F(Effects, ParticlesComeAndGo) {
  auto& node = scene.AddNode("sparks");
  auto& sparks = node.Add<ParticleSystem>();
  // Stopped first, so that Play starts from the beginning with the new settings.
  sparks.Stop();
  sparks.settings = {.duration = 1, .looping = false, .rate = 20, .burst = 5, .lifetime = {0.5f, 0.5f},
                     .speed = {1, 2}, .size = {0.5f, 0.5f}, .angle = 180};
  sparks.Play();
  EXPECT_EQ(sparks.ParticleCount(), 5);
  // After half a second the rate has added about 10, while the 5 of the burst reach the end of
  // their life just now, hence the wide tolerance.
  frames.Run(25, 0.02);
  EXPECT_NEAR(sparks.ParticleCount(), 10, 6);
  EXPECT_GT(Lit(), 5);
  // New ones come for one second and live half a second, so all are gone after 1.5.
  frames.Run(100, 0.02);
  EXPECT_EQ(sparks.ParticleCount(), 0);
  EXPECT_FALSE(sparks.IsPlaying());
  EXPECT_EQ(Lit(), 0);
  // Jumps to 0.4 seconds and pauses there: 5 from the burst and 0.4 × 20 = 8 from the rate.
  sparks.Simulate(0.4f);
  EXPECT_NEAR(sparks.ParticleCount(), 13, 2);
  EXPECT_TRUE(sparks.IsPaused());
  sparks.Emit(1'000'000);
  EXPECT_LE(sparks.ParticleCount(), 1000);
}

TEST_F(Effects, FieldsPullParticles) {
  auto& sparks = scene.AddNode("sparks").Add<ParticleSystem>();
  sparks.Stop();
  // They neither move nor die by themselves within the test, so whatever changes their place is
  // the field.
  sparks.settings = {.duration = 60, .rate = 0, .burst = 20, .lifetime = {60, 60}, .speed = {0, 0}, .size = {0.5f, 0.5f}};
  sparks.useAutoRandomSeed = false;  // once in a hundred times none of them lay where we look
  sparks.Play();
  auto& field = scene.AddNode("field").Add<ParticleSystemForceField>();
  field.Owner().SetLocalPosition({3, 0, 0});
  // From 3 it reaches to -2, so it takes hold of particles on both sides of the middle and draws
  // them to the right.
  field.endRange = 5;
  field.gravity = 1;
  frames.Run(60, 0.02);
  EXPECT_GT(See(0.7f, 0).r, 20);
  EXPECT_EQ(See(-0.7f, 0).r, 0);
}

TEST_F(Effects, MeshesHaveAMaterialForEachPart) {
  auto& node = scene.AddNode("flag");
  auto mesh = std::make_shared<MeshData>();
  mesh->vertices = {{-2, -1, 0}, {-2, 1, 0}, {0, 1, 0}, {0, -1, 0}, {2, 1, 0}, {2, -1, 0}};
  // Two rectangles that share the corners 2 and 3. Each part is painted with the material of the
  // same index, red on the left and blue on the right.
  mesh->parts = {{{0, 1, 2, 0, 2, 3}}, {{3, 2, 4, 3, 4, 5}}};
  mesh->RecalculateBounds();
  node.Add<MeshFilter>().SetMesh(mesh);
  auto& renderer = node.Add<MeshRenderer>();
  auto paint = [](Color color) {
    auto material = std::make_shared<Material>("Sprite");
    material->SetMainColor(color);
    return material;
  };
  renderer.SetMaterials({paint({1, 0, 0, 1}), paint({0, 0, 1, 1})});
  frames.Run(2);
  EXPECT_EQ(See(-1, 0), (Color32{255, 0, 0, 255}));
  EXPECT_EQ(See(1, 0), (Color32{0, 0, 255, 255}));
  // Changing the corners alone does nothing to the picture; Changed has to be called, and a frame
  // drawn.
  mesh->vertices[4].x = mesh->vertices[5].x = 4;
  EXPECT_EQ(See(3, 0).b, 0);
  mesh->Changed();
  frames.Run(2);
  EXPECT_EQ(See(3, 0).b, 255);
  // One wrong index keeps the whole mesh from being drawn, even the part that is still correct.
  mesh->parts[0].triangles[0] = 99;  // there is no such corner
  mesh->Changed();
  frames.Run(2);
  EXPECT_EQ(See(1, 0).b, 0);
  node.Destroy();
  frames.Run(1);
}

TEST_F(Effects, SpritesTurnRoundAndRepeat) {
  auto texture = Texture2D::Create(8, 4, TextureFormat::Rgba32, CpuCopy::Keep);
  auto pixels = reinterpret_cast<Color32*>(texture->Pixels().data());
  // The left four columns are red, the right four blue. At 4 pixels per unit the sprite is 2 units
  // wide, from -1 to 1.
  for (int i = 0; i < 32; ++i) pixels[i] = i % 8 < 4 ? Color32{255, 0, 0, 255} : Color32{0, 0, 255, 255};
  texture->Apply();
  auto& sprite = scene.AddNode("sprite").Add<SpriteRenderer>();
  sprite.SetSprite(std::make_shared<const Sprite>(
      Sprite{.texture = texture, .region = {0, 0, 8, 4}, .pivot = {0.5f, 0.5f}, .pixelsPerUnit = 4}));
  frames.Run(2);
  EXPECT_EQ(See(-0.6f, 0).r, 255);
  EXPECT_EQ(See(0.6f, 0).b, 255);
  SpriteRenderer::Layout layout;
  layout.flipX = true;
  sprite.SetLayout(layout);
  frames.Run(2);
  EXPECT_EQ(See(-0.6f, 0).b, 255);
  EXPECT_EQ(See(0.6f, 0).r, 255);
  // 6 units hold three copies of 2, which start at -3, -1 and 1; this layout is also no longer
  // flipped.
  sprite.SetLayout({.mode = SpriteRenderer::DrawMode::Tiled, .size = {6, 1}});
  frames.Run(2);
  for (float x = -3; x < 3; x += 2) {
    EXPECT_EQ(See(x + 0.4f, 0).r, 255) << x;
    EXPECT_EQ(See(x + 1.4f, 0).b, 255) << x;
  }
}

TEST_F(Effects, LightComesFromSomewhere) {
  // A fifth of 255 is 51.
  scene.Drawing().settings.ambientEquatorColor = scene.Drawing().settings.ambientSkyColor = {0.2f, 0.2f, 0.2f, 1};
  AddSquare({}, "Lit");  // its front counts as up
  frames.Run(2);
  EXPECT_NEAR(See(0, 0).r, 51, 2);
  auto& sun = scene.AddNode("sun").Add<Light>();
  // Turned to shine straight onto the square's front. Half a red light adds 127.5 to the 51, and
  // green stays as it was.
  sun.Owner().SetLocalRotation(Quaternion::Euler({90, 0, 0}));
  sun.color = {1, 0, 0, 1};
  sun.intensity = 0.5f;
  frames.Run(2);
  EXPECT_NEAR(See(0, 0).r, 178, 3);
  EXPECT_NEAR(See(0, 0).g, 51, 2);
  auto& settings = scene.Drawing().settings;
  settings.fog = true;
  settings.fogColor = {0, 0, 1, 1};
  // A depth of 1 is half way to the end of the fog. With the sun gone, half of the 51 remains.
  settings.fogEndDistance = 2;
  sun.Owner().Destroy();
  frames.Run(2);
  EXPECT_NEAR(See(0, 0).r, 25, 3) << "half of it is hidden";  // all depths are 1 without perspective
}

TEST_F(Effects, TheBackOfThingsIsNotSeen) {
  auto& square = AddSquare({}, "Place");
  frames.Run(2);
  EXPECT_EQ(Lit(), 16);
  // Now the back faces the camera, and it isn't drawn.
  square.Owner().SetLocalRotation(Quaternion::Euler({0, 180, 0}));
  frames.Run(2);
  EXPECT_EQ(Lit(), 0);
  square.Owner().SetLocalScale({-1, 1, 1});  // a mirror turns the corners round, but not the thing
  square.Owner().SetLocalRotation({});
  frames.Run(2);
  EXPECT_EQ(Lit(), 16);
}

TEST_F(Effects, ACameraThatRestsSeesTheSame) {
  // This one is in the layer that may be kept while the camera rests; the other is drawn anew.
  AddSquare({-2, 0, 5}, "Place").Owner().SetLayer(StillView::Layer);
  auto& moving = AddSquare({-2, 2, 8}, "Place").Owner();
  auto& still = camera.Owner().Add<StillView>();
  frames.Run(2);
  EXPECT_EQ(Lit(), 32);
  frames.Run(10);
  // The camera no longer clears, as the kept picture takes the place of the sky.
  EXPECT_EQ(camera.settings.clear, CameraClear::Nothing);
  EXPECT_EQ(Lit(), 32);
  // It can only vanish behind the other square if depth is kept along with the colours.
  moving.SetLocalPosition({-2, 0, 8});  // behind the other one
  frames.Run(1);
  EXPECT_EQ(Lit(), 16);
  // A moved camera has to give up the kept picture in the same frame.
  camera.Owner().SetLocalPosition({1, 0, -10});
  frames.Run(1);
  EXPECT_EQ(camera.settings.clear, CameraClear::Sky);
  EXPECT_EQ(Lit(), 16);
  frames.Run(10);
  // Switched off in the middle of a rest, it must leave a camera that draws everything again.
  still.SetEnabled(false);
  frames.Run(1);
  EXPECT_EQ(Lit(), 16);
}

TEST_F(Effects, WhatIsKeptWhileACameraRestsIsNeverAnOldPicture) {
  camera.settings.orthographic = false;
  // At a distance of 10 this angle sees 10 units, so See and Lit still fit things at the depth of
  // 0.
  camera.settings.fieldOfView = 53.13f;
  auto& still = AddSquare({-2, 0, 0}, "Place");
  auto& moving = AddSquare({2, 0, 0}, "Place").Owner();
  // The camera stays while one square goes up and down, so the scene has something to keep and
  // something to redraw. It ends with the moving square at y = 1.
  const auto rest = [&] {
    for (int i = 0; i < 12; ++i) {
      moving.SetLocalPosition({2, float(i % 2), 0});
      frames.Run(1);
    }
  };
  rest();
  EXPECT_EQ(Lit(), 32);
  EXPECT_GT(See(-2, 0.5f).r, 20);
  moving.SetLocalPosition({-2, 0, 1});  // behind the other one
  frames.Run(1);
  EXPECT_EQ(Lit(), 16);
  rest();
  // One frame has to be enough: the old place is empty and the new one filled.
  still.Owner().SetLocalPosition({-2, 3, 0});
  frames.Run(1);
  EXPECT_EQ(See(-2, 0.5f).r, 0);
  EXPECT_GT(See(-2, 3.5f).r, 20);
  rest();
  still.SetHidden(true);
  frames.Run(1);
  EXPECT_EQ(See(-2, 3.5f).r, 0);
  still.SetHidden(false);
  rest();
  // Changes of the material and of the background must reach the picture at once as well.
  still.GetMaterial()->SetFloat("Night", 1);
  camera.settings.background = {0, 1, 0, 1};
  camera.settings.clear = CameraClear::Color;
  frames.Run(1);
  EXPECT_EQ(See(0, 0).g, 255);
  rest();
  // The square at x = -2 is now in the middle of the view.
  camera.Owner().SetLocalPosition({-2, 0, -10});
  frames.Run(1);
  EXPECT_GT(See(0, 3.5f).r, 20);
}

// They take so long that the time of the frame is over.
TEST_F(Effects, SmoothEdgesNeverKeepOthersFromBeingDrawn) {
  // Jumps a second at each look while a target with several samples is bound, and stands still
  // otherwise. Smoothing alone thus seems to use up the 0.5 given to the pace.
  struct SlowToSmooth final : Clock {
    double Seconds() const override {
      GLint samples = 0;
      glGetIntegerv(GL_SAMPLES, &samples);
      return now += samples > 1 ? 1 : 0;
    }
    Utc UtcNow() const override { return {}; }
    Connection After(double, std::function<void()>) override { return {}; }
    mutable double now = 0;
  } clock;
  camera.settings.orthographic = false;
  camera.settings.fieldOfView = 53.13f;
  scene.Drawing().pace = std::make_shared<DrawingPace>(0.5);
  auto& still = AddSquare({-2, 0, 0}, "Place");
  const MeshVertex corners[] = {{{-1, -1, 0}, {}}, {{-1, 1, 0}, {}}, {{1, 1, 0}, {}}};
  std::vector<uint16_t> many;
  for (int i = 0; i < 150'000; ++i) many.insert(many.end(), {0, 1, 2});  // so that somebody looks at the clock meanwhile
  still.SetMesh(Mesh::Create(corners, many));
  auto& moving = AddSquare({2, 0, 0}, "Place").Owner();
  Clock::SetCurrent(&clock);
  for (int i = 0; i < 12; ++i) {
    moving.SetLocalPosition({2, float(i % 2), 0});
    // Runs the loop directly, because frames has a clock of its own.
    frames.loop.RunFrame();
    // The square covers this point at both of its heights, so a dark pixel means that it was left
    // out.
    EXPECT_GT(See(2, 0.5f).r, 20) << "frame " << i;
  }
  // The other clock lives on this function's stack, so it must not stay current.
  Clock::SetCurrent(&frames.clock);
  // Without this the test would pass even if smoothing had never been tried.
  EXPECT_GT(clock.now, 0);
}

TEST_F(Effects, FineLinesHaveNoGapsOnceACameraRests) {
  camera.settings.orthographic = false;
  camera.settings.fieldOfView = 53.13f;
  camera.settings.target = RenderTexture::Create(21, 21, true);  // its quarters overlap
  auto& line = AddSquare({}, "Place").Owner();
  line.SetLocalScale({0.05f, 4, 1});  // a fifth of a pixel wide
  line.SetLocalRotation(Quaternion::Euler({0, 0, 8}));
  frames.Run(15);
  TargetScope scope(camera.settings.target);
  const auto seen = device.ReadPixels();
  // These rows lie well within the 8 units of the line's height. With one sample in a pixel so
  // thin a line would miss some of them.
  for (int y = 3; y < 18; ++y) {
    int light = 0;
    for (int x = 0; x < 21; ++x) light += seen.At(x, y).r;
    EXPECT_GT(light, 0) << y;
  }
}

TEST_F(Effects, EdgesAreSmoothWhereADeviceCanAffordIt) {
  // The right side is at 1.25, the middle of the pixel from 1 to 1.5.
  AddSquare({0.25f, 0, 0}, "Place");  // its sides go through the middle of pixels
  camera.settings.orthographic = false;
  camera.settings.fieldOfView = 53.13f;  // 10 units at that distance
  auto see = [&](float x) { return int(See(x, 0.1f).r); };
  // The setting is shared by everything that draws, so it is put back before any check can fail.
  const auto before = std::exchange(RenderPipeline::Current, {.samples = 4});
  frames.Run(2);
  RenderPipeline::Current = before;
  const int inside = see(0.1f);
  EXPECT_GT(inside, 20);
  // Half of this pixel is covered, so it has half the light. Without several samples, as in the
  // last frame, it can only be full or empty.
  EXPECT_NEAR(see(1.1f), inside / 2, 2);
  EXPECT_EQ(see(1.6f), 0);
  frames.Run(1);
  EXPECT_TRUE(see(1.1f) == 0 || see(1.1f) == inside);
}

}  // namespace Vaziza::Engine
