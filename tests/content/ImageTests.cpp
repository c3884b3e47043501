/*
 * Checks how pictures are loaded from web addresses, cached files, packed names and raw bytes, and
 * what is kept of them. Serve puts bytes behind a local address and counts requests, Load waits
 * for the asset, and TopLeft draws the texture and reads a pixel back to see what is really shown.
 * Other tests cover the pixel budget for large pictures, the timing of moving ones, scenes drawn
 * into textures, and the pictures and presets named in the program.
 */
#include "avatar/CharacterImageOptions.h"
#include "content/AssetManager.h"
#include "content/ContentFixture.h"
#include "content/IVirtualScene.h"
#include "content/ImageAsset.h"
#include "content/Images.h"
#include "content/NativeImage.h"
#include "content/PixelBudget.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"
#include "native/Fixtures.h"

namespace Vaziza {

namespace {

using namespace Fixtures;

struct Screen {
  Engine::ManualWindow window{{8, 6}};
  Engine::GraphicsDevice device{window};
};

// Screen is the first base, so that window and device exist before ContentFixture is built and are
// destroyed after it.
class ImageTest : private Screen, public ContentFixture {
 protected:
  int requests = 0;

  std::string Serve(const Bytes& file) {
    // The handler keeps its own copy of the bytes. Serving again answers the same address with new
    // ones, which the test of failed downloads relies on.
    server.Route("/", [this, file = std::string(file.begin(), file.end())](auto&) {
      ++requests;
      return Engine::MakeAnswer(200, file);
    });
    return server.Address("/picture");
  }
  Ref<ImageAsset> Load(std::string url, ImageOptions options = {}) {
    return Await([&] { return ImageAsset::LoadAsync(url, options); });
  }
  Color32 TopLeft(const ImageAsset& image) {
    auto texture = image.Texture();
    auto target = Engine::RenderTexture::Create(texture->Width(), texture->Height());
    device.Copy(texture, target, Engine::Material("Sprite"));
    Engine::TargetScope scope(target);
    // Rows count from the bottom, so the top row of a picture 2 high is row 1.
    return device.ReadPixels().At(0, texture->Height() - 1);
  }
};

}  // namespace

TEST_F(ImageTest, TheSamePictureIsLoadedOnceForEachSize) {
  auto url = Serve(Png);
  auto own = Load(url);
  EXPECT_EQ(own->Texture()->Size(), (Vector2Int{3, 2}));
  EXPECT_EQ(TopLeft(*own), Red);
  EXPECT_EQ(Load(url), own);
  // A 3 by 2 picture fits into a square of 30 by growing tenfold to 30 by 20; at 4 bytes a pixel
  // that makes 2400.
  auto large = Load(url, {.size = {{30, 30}}});
  EXPECT_EQ(large->Texture()->Size(), (Vector2Int{30, 20}));
  EXPECT_EQ(large->EstimatedSizeInBytes, 30 * 20 * 4);
  // Three loads made one request: the second found the asset, and the resized one was made from
  // the file already downloaded.
  EXPECT_EQ(requests, 1);
  EXPECT_EQ(large->Id(), AssetManager::GetObjectId(
                             AssetType::Image, ImageAsset::GetImageCacheId(url, {.size = {{30, 30}}}).ToString()));

  auto path = *ImageAsset::GetDownloadPath(url);
  EXPECT_EQ(Load(path)->Texture()->Size(), (Vector2Int{3, 2}));
  EXPECT_EQ(ImageAsset::GetDownloadPath("http://a"), "cache:///http/82795F11D2315AC2703B14C5F8020886");
  EXPECT_EQ(ImageAsset::GetDownloadPath("HTTP://a"), std::nullopt);
}

TEST_F(ImageTest, WhatIsNoPictureFails) {
  EXPECT_THROW(Load(Serve({'n', 'o', 'n', 'e'})), InvalidDataException);
  EXPECT_THROW(Load("cache:///nowhere"), FileNotFoundException);
  EXPECT_THROW(Load("addressables://Nowhere"), AssetNotFoundException);
  EXPECT_THROW(Load("addressables://../../assets/pictures/Gold"), AssetNotFoundException);
  EXPECT_EQ(Module::Get<IAssetManager>().DumpMemorySummary(), "");
}

TEST_F(ImageTest, WhatCannotBeReadIsLoadedAnew) {
  auto url = Serve({'a', 'n', ' ', 'e', 'r', 'r', 'o', 'r'});
  EXPECT_THROW(Load(url), InvalidDataException);
  // Had the bad bytes stayed in the cache, the next load would fail although the server now sends
  // a picture.
  Serve(Png);
  EXPECT_TRUE(Load(url));
}

TEST_F(ImageTest, ASmallFileMayAskForMuch) {
  auto file = Gif(8192, 8192, std::array{GifFrame{0, 0, 1, 1, "1"}});
  auto count = [&](ImageResizeMode mode) {
    return ImageCountPixels(file.data(), file.size(), 20, 20, mode, ImageCropArea::Full, true);
  };
  // The larger of source and result counts. Here that is the canvas of 8192 by 8192, not the 20 by
  // 20 made of it; below, 2 by 1 fills a square of 20 by growing to 40 by 20, so there the result
  // counts.
  EXPECT_EQ(count(ImageResizeMode::ScaleToFit), 1 << 26);
  file = Gif(8192, 8192, std::array{GifFrame{0, 0, 1, 1, "1"}, GifFrame{0, 0, 1, 1, "2"}});
  EXPECT_THROW(NativeImage::Load(file, Vector2Int{20, 20}), InvalidDataException);  // one that moves
  file = Gif(2, 1, std::array{GifFrame{0, 0, 1, 1, "1"}});
  EXPECT_EQ(count(ImageResizeMode::ScaleToFill), 40 * 20);

  PixelBudget budget(100);
  std::string order;
  auto work = [&](char name, int64_t pixels) {
    return Async::Run([&, name, pixels]() -> Task<> {
      auto room = co_await budget.Take(pixels);
      order += name;
      co_await Async::Delay(100);
      order += '-';
    });
  };
  work('a', 60);
  // A request beyond the budget is cut down to the whole of it, so b waits until a has returned
  // its 60.
  work('b', 1000);  // all there is
  auto leaving = work('c', 10);
  work('d', 10);
  frames.Run(2);
  // 40 are free, enough for c or d, but b is ahead of them. If small requests could overtake, a
  // large one might wait for good.
  EXPECT_EQ(order, "a");
  EXPECT_FALSE(budget.TryTake(10));
  leaving->Cancel();
  EXPECT_TRUE(RunUntil([&] { return order == "a-b-d-"; })) << order;
  EXPECT_TRUE(RunUntil([&] { return budget.TryTake(100).has_value(); }));
}

TEST_F(ImageTest, MovingPicturesMoveAtTheirOwnPaceWhileSomebodyLooks) {
  frames.Run();
  auto file = NativeImage::Load(MovingWebP);  // red for 70 ms, then blue above green for 30
  auto array = std::dynamic_pointer_cast<Engine::Texture2DArray>(file.ToTexture());
  auto image = std::make_unique<ImageAsset>(array, file.FrameDurations());
  auto moveAfter = [&](double seconds) {
    frames.clock.Advance(seconds);
    return image->Move();
  };
  EXPECT_TRUE(image->IsMoving());
  EXPECT_EQ(TopLeft(*image), Red);
  moveAfter(5);  // nobody looked until now
  // After the pause the steps add up to 60, 80 and 120 ms: still red before 70, blue until 100,
  // then round to red again.
  EXPECT_FALSE(moveAfter(0.06));
  EXPECT_EQ(TopLeft(*image), Red);
  EXPECT_TRUE(moveAfter(0.02));
  EXPECT_EQ(TopLeft(*image), Blue);
  EXPECT_TRUE(moveAfter(0.04));
  EXPECT_EQ(TopLeft(*image), Red);
  EXPECT_EQ(Await([&] { return ImageAsset::LoadAsync(MovingWebP); })->EstimatedSizeInBytes, 4 * 2 * 4 * 3);
}

TEST_F(ImageTest, ShowsScenesOnceOrAsLongAsTheyLive) {
  struct Scene : IVirtualScene {
    explicit Scene(int& renders) : renders(renders) {}
    // Writes to the test's own counter, which thus shows that the scene is gone without touching
    // it.
    ~Scene() override { renders = -1; }
    Ref<Engine::RenderTexture> RenderTexture() const override { return texture; }
    void Render() override { ++renders; }
    int& renders;
    Ref<Engine::RenderTexture> texture = Engine::RenderTexture::Create(5, 4);
  };
  int renders = 0;
  auto still = ImageAsset::CreateInstance(std::make_unique<Scene>(renders));
  // Without the second argument the scene is destroyed before the call returns, while the image
  // keeps the texture.
  EXPECT_EQ(renders, -1);
  EXPECT_EQ(still->Texture()->Size(), (Vector2Int{5, 4}));
  renders = 0;
  auto live = ImageAsset::CreateInstance(std::make_unique<Scene>(renders), true);
  // A live image asks its scene for the texture each time, so a replaced one shows at once.
  static_cast<Scene*>(live->Scene())->texture = Engine::RenderTexture::Create(7, 7);
  EXPECT_EQ(live->Texture()->Width(), 7);
  live = nullptr;
  EXPECT_EQ(renders, -1);
}

TEST_F(ImageTest, EveryNamedPictureAndPresetExists) {
  for (auto picture : {Images::Cash, Images::QuillCoins, Images::PaperGiftBox, Images::WoodGiftBox,
                       Images::BronzeGiftBox, Images::SilverGiftBox, Images::GoldGiftBox, Images::DiamondGiftBox,
                       Images::DefaultRoomIcon}) {
    EXPECT_TRUE(picture());
  }
  for (auto type : fbs::item::EnumValuesCurrencyType()) {
    EXPECT_EQ(Images::CurrencyThumbnail(type) != nullptr, type != fbs::item::CurrencyType::CustomCurrency);
  }
  for (auto url : {Images::RoomVoiceTokenRegularAsset, Images::RoomBoostTokenRegularAsset, Images::ZazedudRegularAsset,
                   Images::BubblesRegularAsset, Images::GoldRegularAsset, Images::PromoTokenRegularAsset,
                   Images::LuckyTokenRegularAsset, Images::GrabTokenRegularAsset, Images::LuckyWheelForeground,
                   Images::LuckyWheelBackground, Images::HomeScreenBackgroundNight, Images::HomeScreenBackgroundDay,
                   Images::HomeScreenBackgroundSunrise}) {
    EXPECT_TRUE(Load(std::string(url)));
  }
  std::set<ObjectId> ids;
  using Options = CharacterImageOptions;
  for (auto preset : {Options::AvatarThumbnail, Options::SavedOutfit, Options::PetLarge, Options::PetLargeNoShadow,
                      Options::PetThumbnail}) {
    ids.insert(preset()->id);
  }
  for (auto quality : {ImageQuality::Standard, ImageQuality::High, ImageQuality::Ultra}) {
    for (auto type : {ClothingType::Shoes, ClothingType::Earrings, ClothingType::Hat, ClothingType::Nose, ClothingType::Glasses}) {
      ids.insert(Options::ForClothing(type, quality)->id);
    }
  }
  // Five types in three qualities would give 15 ids, but two of the types share theirs, which
  // leaves 4 for each quality and 17 in all.
  EXPECT_EQ(ids.size(), 5u + 3 * 4);  // glasses lie in the face
}

}  // namespace Vaziza
