/*
 * Checks scenes that are rendered into a texture and shown by an interface element: their size,
 * visibility, placement, backdrop and disposal. The fixture loads the scene manager and a
 * stand-alone performance module through the real loader, pumping frames until the asynchronous
 * work is done. The template builds a camera before a red background, so reading a pixel back
 * tells whether a scene was drawn and where. Pixels are read with y growing upwards, while
 * elements are laid out from the top of the window.
 */
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Image.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Panel.h"
#include "engine/window/InputQueue.h"
#include "engine/window/Window.h"
#include "support/AsyncFrames.h"
#include "world/VirtualSceneManager.h"
#include "world/VirtualSceneSkyboxHandler.h"

namespace Vaziza {

namespace {

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

struct EmptyRoom final : VirtualScene {
  using VirtualScene::VirtualScene;
  // Records the size of the texture at each notification, so the tests see both the sizes and how
  // often they changed.
  std::vector<Vector2Int> sizes;
  void OnRenderSizeChange(const Ref<Engine::RenderTexture>& texture) override { sizes.push_back(texture->Size()); }
};

struct EmptyRoomTemplate final : VirtualSceneTemplate {
  void Build(Engine::Node& node) const override {
    auto& scene = node.Add<EmptyRoom>(settings);
    auto& camera = node.AddChild("camera").Add<Engine::SceneCamera>();
    scene.SetCamera(&camera);
    scene.SkyboxHandler().SetBackgroundColor(Red);
  }
};

struct Performance final : ModuleOf<Performance, IPerformanceManager> {
  // Collects the requirements received, which lets a test count how many frames a scene asked for
  // performance.
  std::vector<PerformanceLevel> levels;
  void SetRequirement(PerformanceLevel level) override { levels.push_back(level); }
  float RenderScale() const override { return renderScale; }
  float renderScale = 1;
};

class VirtualScenes : public testing::Test {
 protected:
  VirtualScenes() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<VirtualSceneManager>());
    all.push_back(std::make_unique<Performance>());
    modules = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Run([this](Ref<AsyncContext> context) { return modules->LoadModulesAsync(context); });
  }
  // Unloading needs frames too, so it has to happen here, while the loop and the window still
  // exist.
  ~VirtualScenes() override {
    Run([this](Ref<AsyncContext>) { return modules->UnloadModulesAsync(); });
  }
  // Starts the work and runs frames until its context is completed. Without the frames, anything
  // that waits for the loop would not get on.
  void Run(std::function<Task<>(Ref<AsyncContext>)> work) {
    auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  Ref<Engine::Image> AddImage(float width, float height) {
    auto image = Engine::Make<Engine::Image>();
    image->Style().SetWidth(width);
    image->Style().SetHeight(height);
    panel->VisualTree()->Add(image);
    return image;
  }
  static Ref<Engine::Texture> BlueBelowGreen() {
    auto texture = Engine::Texture2D::Create(1, 2);
    // The first row is the bottom one, so blue comes before green. Point filtering keeps the
    // border sharp, so that pixels near it have a pure colour.
    texture->Upload(std::array<uint8_t, 8>{0, 0, 255, 255, 0, 255, 0, 255});
    texture->SetFilter(Engine::TextureFilter::Point);
    return texture;
  }
  static Color ColorAt(const Engine::Picture& picture, int x, int y) { return ToColor(picture.At(x, y)); }

  AsyncFrames frames;
  Engine::ManualWindow window{{300, 200}, 2};
  Engine::GraphicsDevice device{window};
  Engine::InputQueue input;
  Engine::Interface interface{frames.loop, window, input};
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  std::unique_ptr<ModuleLoader> modules;
  Ref<EmptyRoomTemplate> prefab = Engine::DataAsset::Create<EmptyRoomTemplate>();
};

}  // namespace

TEST(VirtualSceneGroupIds, AreUsedAgainTheLatestFirst) {
  using Store = VirtualSceneGroupIdStore;
  Store::Reset();
  // The braces guarantee evaluation from left to right, so the numbers show the order of the
  // calls. Each group counts for itself.
  EXPECT_EQ((std::array{Store::GetId("a"), Store::GetId("a"), Store::GetId("a"), Store::GetId("b")}),
            (std::array{1, 2, 3, 1}));
  Store::RecycleId("a", 2);
  Store::RecycleId("a", 3);
  // A number given back to one group must not turn up in another. Group a hands out 3 before 2,
  // the reverse of their return, and only then a new 4.
  Store::RecycleId("c", 1);
  EXPECT_EQ((std::array{Store::GetId("a"), Store::GetId("a"), Store::GetId("a")}), (std::array{3, 2, 4}));
}

TEST_F(VirtualScenes, ShowThemselvesInAnElement) {
  auto& scene = VirtualScene::Instantiate<EmptyRoom>(*prefab);
  auto image = AddImage(50.2f, 40);
  EXPECT_EQ(scene.SetRenderTarget(image), nullptr);  // not laid out yet
  frames.Run();
  // The window has two pixels to a unit, and a broken pixel counts as a whole one: 50.2 * 2 =
  // 100.4 becomes 101.
  ASSERT_EQ(scene.sizes, (std::vector<Vector2Int>{{101, 80}}));
  auto texture = scene.RenderTexture();
  EXPECT_EQ(scene.SetRenderTarget(image), texture);
  EXPECT_EQ(image->GetTexture(), texture);
  // The element covers the top 80 of the window's 200 rows, from 120 to 200, so row 160 is its
  // middle.
  EXPECT_EQ(ColorAt(device.ReadPixels(), 50, 160), Red);

  scene.SkyboxHandler().SetBackgroundTexture(BlueBelowGreen(), {});
  device.Present();
  frames.Run();  // the panel is drawn again with each new picture
  EXPECT_EQ(ColorAt(device.ReadPixels(), 50, 180), Green);
  EXPECT_EQ(ColorAt(device.ReadPixels(), 50, 140), Blue);
  image->Style().SetLeft(10);
  frames.Run();
  EXPECT_EQ(scene.RenderTexture(), texture) << "it has only moved";

  Performance::Instance()->renderScale = 0.25f;
  Signal::Dispatch(Signals::PerformanceSettingChanged());
  // The new size is there as soon as the signal returns, before a frame: 100.4 * 0.25 = 25.1 is
  // rounded up to 26, and 80 becomes 20.
  EXPECT_EQ(scene.sizes.back(), (Vector2Int{26, 20}));
  frames.Run();
  // The left edge of 10 units starts at pixel 20, so column 115 lies near the right end of the
  // element. A picture shown at its own width of 26 would not reach it.
  EXPECT_EQ(ColorAt(device.ReadPixels(), 115, 180), Green) << "it still fills the element";
  // Points are given in pixels of the texture, not of the element, so the middle of 26 is 13.
  EXPECT_FLOAT_EQ(scene.PointAt(image->LocalToWorld(image->Layout().Size() / 2)).x, 13) << "in the middle of both";
}

TEST_F(VirtualScenes, AreThereInTheFrameThatMakesThem) {
  frames.Run();
  Engine::Handle<VirtualScene> scene;
  // Makes the scene in the middle of a frame's Update, once only. The single frame below must then
  // lay it out, render it and show it, without an empty picture first.
  auto making = frames.loop.Add(Engine::Phase::Update, "Making", [&] {
    if (scene) return;
    scene = &VirtualScene::Instantiate(*prefab);
    scene->SetRenderTarget(AddImage(50, 50));
  });
  frames.Run();
  EXPECT_EQ(ColorAt(device.ReadPixels(), 50, 150), Red);
}

TEST_F(VirtualScenes, HaveNoPictureWhileNobodySeesThem) {
  auto& levels = Performance::Instance()->levels;
  auto& scene = VirtualScene::Instantiate<EmptyRoom>(*prefab);
  auto parent = Engine::Make<Engine::VisualElement>();
  panel->VisualTree()->Add(parent);
  auto image = AddImage(20, 20);
  // Moves the image from the root to the parent, so that hiding or removing the parent reaches it
  // only through the hierarchy.
  parent->Add(image);
  scene.SetRenderTarget(image);
  auto expectShown = [&](bool isShown, std::string_view when) {
    // Two frames let the change settle before the list is cleared, so the third shows what one
    // steady frame asks for: one requirement when visible, none otherwise.
    frames.Run(2);
    levels.clear();
    frames.Run();
    EXPECT_EQ(scene.RenderTexture() != nullptr, isShown) << when;
    EXPECT_EQ(image->GetTexture() != nullptr, isShown) << when;
    EXPECT_EQ(levels.size(), isShown ? 1u : 0u) << when;
  };
  expectShown(true, "at first");
  parent->SetDisplay(false);
  expectShown(false, "hidden");
  parent->SetDisplay(true);
  expectShown(true, "shown again");
  image->Style().SetWidth(0);
  expectShown(false, "without a width");
  image->Style().SetWidth(30);
  expectShown(true, "wider");
  parent->RemoveFromHierarchy();
  expectShown(false, "taken away");
  panel->VisualTree()->Add(parent);
  expectShown(true, "and put back");

  Engine::Handle<VirtualScene> handle = &scene;
  // With the parent cleared and the last reference here dropped, the scene must cope with its
  // target going away and give up its texture.
  parent->Clear();
  image.reset();
  frames.Run(2);
  EXPECT_EQ(handle->RenderTexture(), nullptr);
}

TEST_F(VirtualScenes, StandApartAndGoAtOnce) {
  prefab->settings.renderWidth = 8;
  prefab->settings.renderHeight = 4;
  auto group = Engine::DataAsset::Create<VirtualSceneGroup>();
  group->origin = {0, 100, 0};
  Engine::Handle<VirtualScene> first = &VirtualScene::Instantiate(*prefab, group);
  auto& second = VirtualScene::Instantiate(*prefab, group);
  // The second number of the group stands 5 along x from the origin, and each instance gets an
  // engine scene of its own as well.
  EXPECT_EQ(second.Owner().Position(), Vector3(5, 100, 0));
  EXPECT_NE(&first->Owner().GetScene(), &second.Owner().GetScene());
  EXPECT_EQ(second.RenderWidth(), 8);
  second.Render();

  // The texture outlives its scene, so it can still be read once the scene is disposed.
  auto texture = second.DisposeAndReturnRenderTexture();
  Engine::TargetScope scope(texture);
  EXPECT_EQ(ColorAt(device.ReadPixels(), 4, 2), Red);
  first->Dispose();
  EXPECT_FALSE(first);
  // Both numbers are free by now. The first scene gave its own back last, so the new one takes
  // that place at the origin.
  EXPECT_EQ(VirtualScene::Instantiate(*prefab, group).Owner().Position(), Vector3(0, 100, 0));

  struct OtherRoom : VirtualScene {};
  // The template builds an EmptyRoom, so asking for another type fails instead of returning a
  // wrongly typed scene.
  EXPECT_THROW(VirtualScene::Instantiate<OtherRoom>(*prefab), Error);
}

TEST_F(VirtualScenes, PutTheirBackdropBack) {
  auto& scene = VirtualScene::Instantiate(*prefab);
  auto& sky = scene.SkyboxHandler();
  scene.SetRenderSize(9, 9);
  // Renders anew and reads from the scene's own texture rather than the window, which the scope
  // redirects until the colour is fetched.
  auto see = [&](int x, int y) {
    scene.Render();
    Engine::TargetScope scope(scene.RenderTexture());
    return ColorAt(device.ReadPixels(), x, y);
  };
  sky.SetBackgroundTexture(BlueBelowGreen(), {});
  sky.SetBackgroundZoomModifier(1);
  sky.SetBackgroundOverlay(0, 0.3f, 9, 0, 0);
  EXPECT_EQ(see(4, 8), Green);
  EXPECT_EQ(see(4, 3), Blue);
  // The overlay darkens only the bottom: row 0 is black, while row 3, still in the lower half of
  // the picture, stays blue.
  EXPECT_EQ(see(4, 0), Color::Black());

  sky.SetBackgroundColors({}, true);  // nothing
  sky.SetBackgroundColors(std::array{Red, Blue}, true);
  // Red, the first colour, is expected in the middle, where an even run from edge to edge would
  // already be a mixture.
  EXPECT_GT(see(4, 4).r, 0.9f);
  sky.SetBackgroundOverlay(1, 0, 0, 0, 0);  // a gradient knows of none
  EXPECT_GT(see(4, 4).r, 0.9f);
  // Brings back the texture together with its overlay, untouched by the overlay call made during
  // the gradient.
  sky.RestoreSavedSettings();
  EXPECT_EQ(see(4, 8), Green);
  EXPECT_EQ(see(4, 0), Color::Black());

  sky.DisableSkybox(true);
  EXPECT_EQ(see(4, 8), Red);
}

}  // namespace Vaziza
