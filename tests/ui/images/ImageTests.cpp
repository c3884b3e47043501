/*
 * Takes UIImage through what it can show: files by address, bytes, textures, GIF and WebP, video,
 * scenes, and pictures of items and currencies. A picture starts to load when its element is on
 * display and needs frames to arrive, so a test loads, calls Wait and then looks at the texture,
 * the provider or the element's classes. The old texture stays until its successor is ready, and a
 * missing or unreadable file leaves no provider behind. Tasks that the test finishes by hand
 * decide the order in which answers come.
 */
#include "ui/images/UIImage.h"

#include "content/ContentFixture.h"
#include "content/PixelBudget.h"
#include "core/signals/AppSignals.h"
#include "device/SettingsStore.h"
#include "device/audio/AVManager.h"
#include "engine/TestMovie.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"
#include "items/CurrencyDescriptor.h"
#include "items/DescriptorManager.h"
#include "items/GameItem.h"
#include "l10n/EmojiUtils.h"
#include "native/Fixtures.h"
#include "net/RemoteEnvironment.h"
#include "ui/images/ItemImages.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/SceneImages.h"
#include "ui/images/WebPProvider.h"

namespace Vaziza::UI {

namespace {

using namespace Fixtures;

// The device is built from the window and so must follow it. As the first base of Pictures this is
// set up before the fixture and outlives everything in it.
struct Screen {
  Engine::ManualWindow window{{100, 100}};
  Engine::GraphicsDevice device{window};
};

// Shows one image in a panel of its own that the frame loop updates. Members are destroyed in
// reverse order, so the connection to the loop, being last, goes before the panel that its
// callback uses.
class Pictures : protected Screen, public ContentFixture {
 protected:
  Pictures() {
    frames.loop.DrawEvery(1);
    // At this density one unit is one pixel, so the 30 by 20 element gets pictures of 30 by 20.
    panel->SetDisplay({100, 100}, 163);
    _updates = frames.loop.Add(Engine::Phase::Interface, "Panel", [this] { panel->Update(); });
    image->Style().SetWidth(30);
    image->Style().SetHeight(20);
    panel->VisualTree()->Add(image);
  }
  ~Pictures() override {
    image->Unload();
    panel->VisualTree()->Clear();
  }
  std::string Serve(const Bytes& file, const std::string& path) {
    // The handler keeps its own copy of the bytes, since requests come after a temporary file
    // argument is gone.
    server.Route(path, [file = std::string(file.begin(), file.end())](auto&) { return Engine::MakeAnswer(200, file); });
    return server.Address(path);
  }
  bool Wait(const std::function<bool()>& condition) { return frames.RunUntil(condition); }
  // Loads a module of type T and hands the loader to the returned connection, which unloads it
  // when it goes. The caller has to keep the result in a variable for as long as the module is
  // needed.
  template <class T>
  Connection Load() {  // until the connection goes
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<T>());
    auto loader = std::make_shared<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
    Await([=] { return loader->LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
    return Connection([=, this] { Await([=] { return loader->UnloadModulesAsync(); }); });
  }

  SettingsStore settings{folder.path / "settings"};
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  Ref<UIImage> image = Engine::Make<UIImage>();

 private:
  Connection _updates;
};

// Gives its picture when the test wants.
struct SlowProvider : ImageProvider {
  Task<Ref<ImageAsset>> LoadAssetAsync() override { return source.GetTask(); }
  TaskSource<Ref<ImageAsset>> source;
};

// Tells where a currency's picture is when the test wants.
struct Currencies final : DescriptorManager {
  Task<List> Load(std::vector<std::string> ids) override {
    auto currency = std::make_shared<CurrencyDescriptor>();
    // Looks at the first id alone. Reading urls creates the source if there is none, so test and
    // request may come in either order, and a map leaves its sources in place as more are added.
    currency->ThumbnailUrl = co_await urls[ids[0]].GetTask();
    co_return List{currency};
  }
  std::map<std::string, TaskSource<std::string>> urls;
};

}  // namespace

TEST_F(Pictures, AreLoadedWhenTheElementIsShown) {
  int loaded = 0;
  image->SetDisplay(false);
  image->Load(Serve(Png, "/a.png"), {.onLoaded = [&] { ++loaded; }});
  frames.Run(5);
  EXPECT_FALSE(image->GetTexture());
  image->SetDisplay(true);
  ASSERT_TRUE(Wait([&] { return loaded == 1; }));
  EXPECT_EQ(image->GetTexture()->Size(), (Vector2Int{30, 20}));
  EXPECT_TRUE(image->ClassListContains("image-file"));
  image->Unload();
  EXPECT_FALSE(image->GetTexture());
  EXPECT_FALSE(image->ClassListContains("image-file"));
  image->Unload();
}

TEST_F(Pictures, StayUntilTheNextOneIsThere) {
  frames.Run(2);
  auto first = Engine::Texture2D::Create(1, 1), second = Engine::Texture2D::Create(1, 1);
  image->Load(first);
  EXPECT_EQ(image->GetTexture(), first);
  auto slow = std::make_shared<SlowProvider>(), abandoned = std::make_shared<SlowProvider>();
  image->Load(abandoned);
  image->Load(slow);
  frames.Run(3);
  EXPECT_EQ(image->GetTexture(), first);
  // It was replaced by slow before it answered, so its late picture must not show.
  abandoned->source.Finish(std::make_shared<ImageAsset>(Engine::Texture2D::Create(1, 1)));
  frames.Run(3);
  EXPECT_EQ(image->GetTexture(), first);
  slow->source.Finish(std::make_shared<ImageAsset>(second));
  frames.Run(3);
  EXPECT_EQ(image->GetTexture(), second);
}

TEST_F(Pictures, ComeOnceThereIsAConnectionAgain) {
  using Engine::HttpError;
  frames.Run(2);
  auto texture = Engine::Texture2D::Create(1, 1);
  image->Load(Engine::Texture2D::Create(1, 1));
  auto slow = std::make_shared<SlowProvider>();
  image->Load(slow);
  frames.Run(2);
  // The provider gets a fresh source before the old one fails, so the second attempt waits for a
  // new task and not for the failed one.
  std::exchange(slow->source, {}).Fail(std::make_exception_ptr(HttpError(HttpError::Cause::Connection, 0, "Nobody")));
  EXPECT_TRUE(Wait([&] { return !image->GetTexture(); }));
  frames.TakeErrors();
  // The answer is ready, yet nobody asks for it until the signal says that the connection is back.
  slow->source.Finish(ImageAsset::CreateInstance(texture));
  frames.Run(2);
  EXPECT_FALSE(image->GetTexture());
  Signal::Dispatch(Signals::SessionConnectionRestored{});
  EXPECT_TRUE(Wait([&] { return image->GetTexture() == texture; }));
}

TEST_F(Pictures, OnesThatTakeLongSaySo) {
  image->SetHasLoadingIndicator(true);
  auto indicator = image->Q<LoadingIndicator>();
  auto isShown = [&] { return indicator->ResolvedStyle().Transform().opacity > 0; };
  frames.Run(2);
  auto slow = std::make_shared<SlowProvider>();
  image->Load(slow);
  // The indicator holds back at first: it is hidden after 55 frames and shown after 65, so a
  // picture that arrives early never brings it up.
  frames.Run(55);
  EXPECT_FALSE(isShown());
  frames.Run(10);
  EXPECT_TRUE(isShown());
  slow->source.Finish(nullptr);  // there is none
  frames.Run(3);
  EXPECT_FALSE(isShown());
  EXPECT_FALSE(image->Provider());
}

TEST_F(Pictures, GifsPlayThreeTimes) {
  const auto gif = Gif(1, 1, std::array{GifFrame{0, 0, 1, 1, "1"}, GifFrame{0, 0, 1, 1, "2"}});
  int finished = 0;
  image->Load(Serve(gif, "/a.gif"), {.gifLooping = false, .onGifFinished = [&] { ++finished; }});
  ASSERT_TRUE(Wait([&] { return image->IsGifPlaying(); }));
  ASSERT_TRUE(Wait([&] { return finished == 1; }));
  EXPECT_FALSE(image->IsGifPlaying());
  image->PlayGif();
  EXPECT_TRUE(image->IsGifPlaying());
  ASSERT_TRUE(Wait([&] { return finished == 2; }));
  image->Load(Serve({'n', 'o'}, "/b.gif"));
  ASSERT_TRUE(Wait([&] { return !image->Provider(); }));
}

TEST_F(Pictures, FilesWithoutAnExtensionMayMove) {
  image->Load(Serve(MovingWebP, "/moving"));
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
  EXPECT_EQ(image->GetTexture()->Size(), (Vector2Int{4, 2}));  // one that does not would have the size of the element
  frames.Run(20);
  const auto still = Serve(Png, "/still");
  image->Load(still);
  // The moving picture stays until the still one is there, so the texture is not null while this
  // waits.
  ASSERT_TRUE(Wait([&] { return image->GetTexture()->Size() == Vector2Int{30, 20}; }));
  auto shown = image->GetTexture();
  image->Load(MovingWebP);
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != shown; }));
  // The same texture comes back at once, without a frame in between.
  image->Load(still);  // it was kept
  EXPECT_EQ(image->GetTexture(), shown);
}

TEST_F(Pictures, OnlyThoseThatMoveBeforeSomebodysEyesAreDrawnAgain) {
  // Counts in how many of 60 frames something asked for a new drawing: Draw settles the panel, the
  // frame runs, and IsDirty then tells whether anything changed.
  auto countDrawings = [&] {
    int count = 0;
    for (int i = 0; i < 60; ++i) {
      panel->Draw();
      frames.Run();
      count += panel->IsDirty();
    }
    return count;
  };
  const std::array moving{GifFrame{0, 0, 1, 1, "1"}, GifFrame{0, 0, 1, 1, "2"}};
  image->Load(Serve(Gif(1, 1, std::span(moving).first(1)), "/still.gif"));
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
  frames.Run(10);
  EXPECT_EQ(countDrawings(), 0);
  for (auto& file : {Gif(1, 1, moving), MovingWebP}) {
    const auto before = image->GetTexture();
    image->Load(file);  // whoever shows it
    ASSERT_TRUE(Wait([&] { return image->GetTexture() != before; }));
    EXPECT_GT(countDrawings(), 5);
    image->SetDisplay(false);
    frames.Run(2);
    EXPECT_EQ(countDrawings(), 0);
    image->SetDisplay(true);
  }
  image->Load(Serve(Gif(1, 1, moving), "/moving.gif"));
  int drawings = 0;  // its frames come from a worker
  ASSERT_TRUE(Wait([&] { return (drawings += countDrawings()) > 5; }));
  image->SetDisplay(false);
  frames.Run(2);
  EXPECT_EQ(countDrawings(), 0);
  image->SetDisplay(true);
  const auto before = image->GetTexture();
  // A masked GIF stands still, so the panel rests once it has replaced the moving one.
  image->Load(Serve(Gif(1, 1, moving), "/masked.gif"), {.mask = ImageMask::RegularSecretItem()});
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != before; }));
  frames.Run(10);
  EXPECT_EQ(countDrawings(), 0);
}

TEST_F(Pictures, WhereTooMuchMovesTheNextOnesStandStill) {
  // 1 << 24 is 16777216, which leaves the next GIF no room to play. It comes as a still picture
  // instead, fitted into the element: 40 by 40 within 30 by 20 gives 20 by 20.
  auto room = PixelBudget::OfPlaying().TryTake(1 << 24);
  const std::array moving{GifFrame{0, 0, 1, 1, "1"}, GifFrame{0, 0, 1, 1, "2"}};
  image->Load(Serve(Gif(40, 40, moving), "/late.gif"));
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
  EXPECT_FALSE(image->IsGifPlaying());
  EXPECT_EQ(image->GetTexture()->Size(), (Vector2Int{20, 20}));
  room.reset();
  // 8192 * 8192 is 67108864, four times what was taken above, and it is turned away although that
  // share has been given back.
  image->Load(Serve(Gif(8192, 8192, moving), "/large.gif"));
  EXPECT_TRUE(Wait([&] { return !image->Provider(); }));
}

TEST_F(Pictures, ComeBackInTheSizeThatTheElementHasByThen) {
  image->Load(Serve(Png, "/a.png"));
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
  image->SetDisplay(false);
  image->Style().SetWidth(60);
  image->Style().SetHeight(40);
  Signal::Dispatch(Signals::RootGeometryChanged());
  frames.Run(30);
  image->SetDisplay(true);
  EXPECT_TRUE(Wait([&] { return image->GetTexture()->Size() == Vector2Int{60, 40}; }));
}

TEST_F(Pictures, OfWhoeverDressesElsewhereWaitUntilTheyAreSeen) {
  struct Provider : ImageProvider {
    using ImageProvider::Reload;
    // The delay outlasts the test, so no load ends and the counter shows the starts alone.
    Task<Ref<ImageAsset>> LoadAssetAsync() override {
      ++loads;
      co_await Async::Delay(1'000'000);
      co_return nullptr;
    }
    int loads = 0;
  };
  const auto provider = std::make_shared<Provider>();
  image->Load(provider);
  frames.Run(3);
  ASSERT_EQ(provider->loads, 1);
  image->SetDisplay(false);
  frames.Run(3);
  // Reloading while hidden is put off until the element is shown.
  provider->Reload();
  frames.Run(3);
  EXPECT_EQ(provider->loads, 1);
  image->SetDisplay(true);
  EXPECT_TRUE(Wait([&] { return provider->loads == 2; }));
}

TEST_F(Pictures, AddressesNeverLeadToFilesOfTheDevice) {
  WriteFile(folder.path / "secret.png", std::string(Png.begin(), Png.end()));
  for (auto address : {(folder.path / "secret.png").string(), "file:///" + (folder.path / "secret.png").string(),
                       std::string("persistent:///settings")}) {
    image->Load(Engine::Texture2D::Create(1, 1));
    image->Load(address);
    EXPECT_FALSE(image->Provider()) << address;
  }
  // The same path that was refused above works once the caller says that it lies on the device.
  image->Load((folder.path / "secret.png").string(), {.isOnDevice = true});
  EXPECT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
}

TEST_F(Pictures, VideosObeyBeforeTheyAreThere) {
  Engine::AudioMixer mixer{Engine::AudioMixer::Output::Silent};
  std::vector<std::unique_ptr<Module>> modules;
  modules.push_back(std::make_unique<AVManager>());
  ModuleLoader sound({}, std::move(modules));
  Await([&] { return sound.LoadModulesAsync(AsyncContext::Current().shared_from_this()); });
  const auto file = folder.path / "movie.avi";
  WriteFile(file, Engine::MakeMovie(8, true));
  int loaded = 0, finished = 0;
  // The state can be read before the file is open: paused, and at 0.5. The movie lasts about 0.8,
  // so PlayVideo has some 0.3 left until onVideoFinished.
  image->Load(file.string(), {.onLoaded = [&] { ++loaded; }, .isOnDevice = true, .isVideo = true, .timestamp = 0.5, .autoPlay = false,
                              .onVideoFinished = [&] { ++finished; }});
  EXPECT_TRUE(image->IsVideoPaused());
  EXPECT_EQ(image->VideoTimestamp(), 0.5);
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
  EXPECT_EQ(loaded, 1);
  EXPECT_EQ(image->GetTexture()->Size(), (Vector2Int{16, 8}));
  EXPECT_NEAR(image->VideoDuration(), 0.8, 0.01);
  EXPECT_TRUE(image->HasAudio());
  image->PlayVideo();
  EXPECT_TRUE(image->IsVideoPlaying());
  ASSERT_TRUE(Wait([&] { return finished == 1; }));
  EXPECT_TRUE(image->IsVideoPaused());
  image->Load("/nowhere.mp4", {.isOnDevice = true, .isVideo = true});
  ASSERT_TRUE(Wait([&] { return !image->IsDisplayingVideo(); }));
  Await([&] { return sound.UnloadModulesAsync(); });
}

TEST_F(Pictures, ScenesThatAreNotThereShowNothing) {
  frames.Run(2);
  LoadScene(*image, "scenes/Nowhere");
  ASSERT_TRUE(Wait([&] { return !image->Provider(); }));
}

TEST_F(Pictures, EmojisCanBeOnesToo) {
  EXPECT_EQ(EmojiUtils::GetSpriteForEmoji("nothing"), nullptr);
  auto sprite = EmojiUtils::GetSpriteForEmoji("1F534");  // a red circle
  ASSERT_TRUE(sprite);
  // ReadPixels takes no texture and reads from the current target, which this scope sets to the
  // emoji's. The cast gives null unless the emoji was drawn into a render texture.
  Engine::TargetScope scope(std::dynamic_pointer_cast<Engine::RenderTexture>(sprite->texture));
  const auto picture = device.ReadPixels();
  const auto middle = picture.At(picture.width / 2, picture.height / 2);
  EXPECT_GT(middle.r, 150);
  EXPECT_LT(middle.g, 100);
  EXPECT_EQ(picture.At(0, 0).a, 0);
}

TEST(WebP, TellsWhatMoves) {
  // Builds the 12 bytes of a RIFF header and one chunk: its name, its size with the lowest byte
  // first, and a byte of flags. A size of 10 becomes 10, 0, 0, 0. In a VP8X chunk the flag 2
  // stands for animation.
  auto file = [](std::string_view chunk, uint32_t size, uint8_t flags) {
    Bytes bytes{'R', 'I', 'F', 'F', 0, 0, 0, 0, 'W', 'E', 'B', 'P'};
    bytes.insert(bytes.end(), chunk.begin(), chunk.end());
    for (int i = 0; i < 4; ++i) bytes.push_back(static_cast<uint8_t>(size >> 8 * i));
    bytes.push_back(flags);
    return bytes;
  };
  EXPECT_TRUE(WebPProvider::IsAnimatedWebP(MovingWebP));
  EXPECT_TRUE(WebPProvider::IsAnimatedWebP(file("VP8X", 10, 2)));
  EXPECT_FALSE(WebPProvider::IsAnimatedWebP(file("VP8X", 10, 0)));
  // Read with a sign the size is -8, which cancels the 8 bytes of name and size, so a search for
  // the next chunk would stay on this one for ever.
  EXPECT_FALSE(WebPProvider::IsAnimatedWebP(file("VP8 ", 0xFFFFFFF8, 2)));  // leads back, if it is read with a sign
  EXPECT_FALSE(WebPProvider::IsAnimatedWebP(Bytes(10)));
  EXPECT_FALSE(WebPProvider::IsAnimatedWebP(Png));
}

TEST_F(Pictures, ContentServersAreTakenByTheirWholeName) {
  // The environment is shared and has to be put back. The checks below are EXPECT and not ASSERT,
  // so the last line is reached even if one of them fails.
  const auto before = RemoteEnvironment::Current;
  RemoteEnvironment::Current = RemoteEnvironment::Instantiate("test", "https://cdn.example/", "", "");
  // In turn: a longer name that begins like the server's, the server's name as the user part
  // before another host, and the right name without encryption.
  for (auto url : {"https://cdn.example.evil/a.png", "https://cdn.example@evil/a.png", "http://cdn.example/a.png"}) {
    image->LoadFromCdnUrl(url);
    EXPECT_FALSE(image->Provider()) << url;
  }
  image->SetDisplay(false);
  image->LoadFromCdnUrl("https://cdn.example/a.png");
  EXPECT_TRUE(image->Provider());
  RemoteEnvironment::Current = before;
}

TEST_F(Pictures, OfItemsFallBackToWhatIsKnown) {
  const auto descriptors = Load<DescriptorManager>();
  auto pictured = std::make_shared<CurrencyDescriptor>(), large = std::make_shared<CurrencyDescriptor>();
  pictured->Id = "pictured";
  pictured->ThumbnailUrl = "https://a.b/a.png";
  large->Id = "large";
  large->ImageUrl = "https://a.b/a.png";
  Module::Get<IDescriptors>().Remember(pictured);
  Module::Get<IDescriptors>().Remember(large);
  image->SetDisplay(false);
  // Tells the kind of picture by the last class on the element. The element is hidden, so nothing
  // has to be fetched, and the Unload keeps one case out of the next.
  auto nameOf = [&](const GameItem& item, ItemImageOptions options = {}) -> std::string {
    image->Unload();
    LoadItemImage(*image, item, options);
    if (!image->Provider()) return "none";
    return std::string(image->GetClasses().back());
  };
  EXPECT_EQ(nameOf({.Id = "pictured", .Type = GameItemType::Gold}), "image-file");
  // Gold has a picture of its own that goes before the item's address. Grab has none, so there the
  // address is used.
  EXPECT_EQ(nameOf({.Type = GameItemType::Gold, .ImageUrl = "https://a.b/b.png"}), "image-addressable_guid");
  EXPECT_EQ(nameOf({.Type = GameItemType::Grab, .ImageUrl = "https://a.b/b.png"}), "image-file");
  EXPECT_EQ(nameOf({.Id = "gold", .Type = GameItemType::GiftPack}), "image-resource");
  EXPECT_EQ(nameOf({.Id = "glass", .Type = GameItemType::GiftPack}), "none");
  EXPECT_EQ(nameOf({.Type = GameItemType::Clothing}), "image-clothing");
  EXPECT_EQ(nameOf({.Type = GameItemType::Energy}), "image-resource");
  // Its descriptor knows a large picture only, and that one does not step in at small quality.
  EXPECT_EQ(nameOf({.Id = "large", .Type = GameItemType::Emote}, {.quality = ImageQuality::SmallUI}), "none");
}

TEST_F(Pictures, OfSecretItemsAreOnlyOutlines) {
  const auto descriptors = Load<DescriptorManager>();
  const auto own = Serve(Png, "/own.png");
  LoadItemImage(*image, {.Type = GameItemType::Grab, .ImageUrl = own}, {.mask = ImageMask::RegularSecretItem()});
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
  // A plain picture from the net is named after its address, so another name shows that the mask
  // made a new one.
  EXPECT_NE(image->GetTexture()->Name(), own);
}

TEST_F(Pictures, OfCurrenciesAreThoseThatWereWantedLast) {
  const auto currencies = Load<Currencies>();
  auto& urls = static_cast<Currencies*>(Currencies::Instance())->urls;
  auto load = [&](const std::string& id) {
    LoadCurrency(*image, fbs::item::CurrencyType::CustomCurrency, id);
    frames.Run(2);
  };
  const auto old = Serve(Png, "/old.png"), current = Serve(Png, "/current.png");
  load("shells");
  load("pearls");
  // This answer comes after pearls was asked for and must not be shown.
  urls["shells"].Finish(old);
  frames.Run(3);
  EXPECT_FALSE(image->Provider());
  urls["pearls"].Finish(current);
  ASSERT_TRUE(Wait([&] { return image->GetTexture() != nullptr; }));
  EXPECT_EQ(image->GetTexture()->Name(), current);

  load("corals");
  image->Unload();
  urls["corals"].Finish(old);
  frames.Run(3);
  EXPECT_FALSE(image->Provider());
}

}  // namespace Vaziza::UI
