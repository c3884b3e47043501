/*
 * Renders shots of places and compares them with the pictures the artists stored. The fixture
 * loads the modules that scenes need and unloads them at the end. In between, Draw loads a place,
 * waits until it has settled and reads its texture back, Read decodes the stored PNG, and Differ
 * gives the share of pixels that match nothing nearby.
 */
#include "avatar/AvatarFixture.h"
#include "native/codecs/Codecs.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/gallery/world/PlaceShot.h"

// What the client shows of a place is what its artists saw, with people in it: art/worlds/draw.
namespace Vaziza {

namespace {

class PlacePictures : public AvatarFixture {
 protected:
  PlacePictures() {
    std::vector<std::unique_ptr<Module>> modules;
    for (auto name : {"Shaders", "VirtualSceneManager", "Scenes"}) modules.push_back(ModuleClass::Make(name));
    _scenes = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    // The constructor waits here, so a test body starts with the modules loaded.
    Await([&] { return _scenes->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
  }
  ~PlacePictures() override {
    // Unloading is asynchronous and has to end within this body, since _scenes is destroyed right
    // after it.
    Await([&] { return _scenes->UnloadModulesAsync(); });
  }

  const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  // Follows links, so if assets is one, the art is looked for beside the real folder and not
  // beside the build. It needs build, which therefore has to be declared first.
  const std::filesystem::path art = std::filesystem::canonical(build / "assets").parent_path() / "art/worlds";

  static Engine::Picture Read(const std::filesystem::path& file) {
    const auto bytes = UI::ReadBytes(file);
    auto* image = ImageLoadSized(bytes.data(), bytes.size(), 0, 0, ImageResizeMode::None, ImageCropArea::Full, false);
    const auto* pixels = reinterpret_cast<const Color32*>(image->rgba);
    // The pixels are copied into the picture here, so the decoded image can be freed on the next
    // line.
    Engine::Picture picture{image->width, image->height, {pixels, pixels + size_t(image->width) * image->height}};
    ImageFree(image);
    return picture;
  }

  Engine::Picture Draw(const std::string& place, const std::string& shot, float night) {
    auto& scene = UI::PlaceScene::Instantiate();
    const auto folder = build / "content/worlds" / place;
    const auto description = UI::ReadBytes(folder / "scene.json"), shots = UI::ReadBytes(art / place / "pictures.json");
    scene.Load({description.begin(), description.end()}, UI::ReadBytes(folder / "scene.model"));
    scene.SetNight(night);
    const auto wanted = UI::PlaceShot::Find({shots.begin(), shots.end()}, shot, false);
    wanted.Show(scene);
    // Twice the size of the shot in both directions; the stored picture must have just that size,
    // which the test asserts.
    scene.SetRenderSize(wanted.size.x * 2, wanted.size.y * 2);
    // Both conditions are needed: no work may be running any more, and the people under the scene
    // must have their clothes on.
    EXPECT_TRUE(frames.RunUntil([&] { return !AsyncContext::AnyRunning() && UI::AreDressed(scene.Owner()); }));
    // A few frames more, so the picture is not taken in the very frame that ended the loading.
    frames.Run(3);
    Engine::TargetScope target(scene.RenderTexture());
    // The pixels are read before Dispose, because the texture belongs to the scene.
    auto picture = device.ReadPixels();
    scene.Dispose();
    return picture;
  }

  // The part of the pixels that look like none of their neighbours there.
  static double Differ(const Engine::Picture& drawn, const Engine::Picture& wanted) {
    // The channel that differs most decides, and alpha is left out: (100, 100, 100) and (100, 100,
    // 141) are not alike, as 41 is more than 40.
    constexpr int aside = 2, near = 40;
    auto isLike = [](Color32 a, Color32 b) {
      return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) <= near;
    };
    int strange = 0;
    for (int y = aside; y < wanted.height - aside; ++y) {
      for (int x = aside; x < wanted.width - aside; ++x) {
        // The same place is tried first; the 5 by 5 square around it is searched only if that
        // fails.
        bool isKnown = isLike(drawn.At(x, y), wanted.At(x, y));
        for (int v = -aside; !isKnown && v <= aside; ++v) {
          for (int u = -aside; !isKnown && u <= aside; ++u) isKnown = isLike(drawn.At(x, y), wanted.At(x + u, y + v));
        }
        strange += !isKnown;
      }
    }
    // Divided by the whole picture, including the margin that the loops skip.
    return double(strange) / double(wanted.pixels.size());
  }

 private:
  std::unique_ptr<ModuleLoader> _scenes;
};

}  // namespace

TEST_F(PlacePictures, AreThoseOfTheArtists) {
  const struct {
    const char *place, *shot, *picture;
    float night;
  } cases[] = {{"harbour/hall", "square", "hall-square-day", 0},
               {"harbour/hall", "square", "hall-square-night", 1},
               {"harbour/garden", "bridge", "garden-bridge", 1},
               {"roofs/roofs", "half-way", "roofs-half-way-night", 1}};
  for (auto& [place, shot, picture, night] : cases) {
    const auto wanted = Read(art / "pictures" / (std::string(picture) + ".png"));
    const auto drawn = Draw(place, shot, night);
    // Differ takes its bounds from the wanted picture and reads the drawn one at the same places,
    // so the sizes must agree first.
    ASSERT_EQ(std::pair(drawn.width, drawn.height), std::pair(wanted.width, wanted.height));
    const double difference = Differ(drawn, wanted);
    EXPECT_LT(difference, 0.02) << picture;
    // Goes on without writing anything when the picture is close enough, unless KEEP asks for it.
    if (difference < 0.02 && !std::getenv("KEEP")) continue;
    std::filesystem::create_directories(build / "pictures");
    drawn.WritePng((build / "pictures" / (std::string(picture) + "-client.png")).string());
    if (std::getenv("KEEP")) fmt::print("{} {:.4f}\n", picture, difference);
  }
}

}  // namespace Vaziza
