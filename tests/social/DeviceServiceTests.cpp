/*
 * Checks the modules that stand between the app and the device: contacts, screenshots, installed
 * apps, age verification, media files and the gallery. Fake plugins take the device's place; the
 * tests steer them through raw pointers, or call the callbacks that the modules registered with
 * them. One more fake module records analytics and counts profile requests, so effects can be read
 * back as text or numbers. The fixture installs the plugins before it loads the modules, and work
 * that needs several frames goes through Run.
 */
#include <fstream>
#include <thread>

#include "analytics/IAnalyticsManager.h"
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "engine/TestMovie.h"
#include "engine/video/MediaError.h"
#include "net/MediaProcessorManager.h"
#include "net/NetworkExceptions.h"
#include "social/Contact.h"
#include "social/IUserManager.h"
#include "social/NativePluginsManager.h"
#include "social/NativeVerifyAgeOpener.h"
#include "social/User.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

using Engine::PluginError;

struct Contacts final : Engine::ContactsProviderPlugin {
  int status = 0;
  std::function<void()> changed;
  Connection RegisterObserver(std::function<void()> call) override {
    changed = std::move(call);
    // The connection empties the callback through this plugin, so the plugin has to outlive
    // whoever holds the connection.
    return Connection([this] { changed = nullptr; });
  }
  Task<std::vector<Contact>> GetContacts() override {
    if (status < 0) throw PluginError(status, "Failed to load contacts");
    co_return {{"1", "Ann", {"+1 555", "555"}}};
  }
};
struct Screenshots final : Engine::ScreenshotTrackerPlugin {
  std::function<void()> taken;
  Connection RegisterTracker(std::function<void()> call) override {
    taken = std::move(call);
    return {};
  }
};
struct Apps final : Engine::InstalledAppsPlugin {
  std::vector<std::string> GetInstalledApps() override { return {"com.facebook.lite", "com.discord.other"}; }
};
struct Ages final : Engine::VerifyAgePlugin {
  // One entry for each flow that was opened, in the order of opening; the tests end a flow by its
  // index.
  std::vector<TaskSource<Result>> flows;
  Task<Result> VerifyAge(std::string) override { return flows.emplace_back().GetTask(); }
};
struct Gallery final : Engine::MediaStorePlugin {
  bool isFull = false;
  std::string saved;
  Task<> SaveMediaToGallery(std::string path, std::string mimeType) override {
    if (isFull) throw PluginError(-4, "full");
    saved += path + " " + mimeType + "\n";
    co_return;
  }
};

struct Others final : ModuleOf<Others, IAnalyticsManager, IUserManager> {
  std::string log;
  int reloaded = 0;
  void Log(const AnalyticsEvent& event, AnalyticsProviderMask) override {
    log += event.Name;
    // Properties are read as strings, and std::get throws if a value holds another type. An event
    // becomes one line, its name followed by " name=value" for each property.
    for (auto& [name, value] : event.Properties) log += fmt::format(" {}={}", name, std::get<std::string>(value));
    log += "\n";
  }
  void SetUserProperty(const std::string& key, const std::optional<std::string>& value) override {
    log += fmt::format("{}={}\n", key, *value);
  }
  void LogRevenue(const Analytics::Revenue&) override {}
  void LogAdRevenue(const Analytics::AdRevenue&) override {}
  void Logout() override {}
  Task<Ref<const UserProfile>> GetUserProfileAsync(std::string userId) override {
    // Counts requests for the user "me" alone, who is the local user in the test about ages.
    reloaded += userId == "me";
    co_return nullptr;
  }
  Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string) override { co_return nullptr; }
};

class DeviceServices : public testing::Test {
 protected:
  DeviceServices() {
    plugins.contacts.reset(contacts);
    plugins.screenshotTracker.reset(screenshots);
    plugins.installedApps = std::make_unique<Apps>();
    plugins.verifyAge.reset(ages);
    plugins.mediaStore.reset(gallery);
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Others>());
    all.push_back(std::make_unique<NativePluginsManager>());
    all.push_back(std::make_unique<MediaProcessorManager>());
    modules = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    // Loading comes last because the modules register their callbacks with the plugins set above,
    // and the tests rely on those callbacks being there.
    Run([this] { return modules->LoadModulesAsync(AsyncContext::CurrentOrNone()); });
  }
  ~DeviceServices() override {
    Run([this] { return modules->UnloadModulesAsync(); });
    User::SetLocal(nullptr);
  }
  void Run(std::function<Task<>()> work) {
    auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  // Passes if the work throws E or something derived from it. An exception of another type isn't
  // caught here, and work that ends normally is reported as a failure.
  template <class E>
  void ExpectError(std::function<Task<>()> work) {
    Run([&]() -> Task<> {
      try {
        co_await work();
        ADD_FAILURE() << "it succeeded";
      } catch (const E&) {
      }
    });
  }
  std::string TakeLog() { return std::exchange(Others::Instance()->log, {}); }

  AsyncFrames frames;
  // Owns the plugins to which the raw pointers below refer. It is declared before the modules, so
  // it is destroyed after them and they can still reach their plugins while they go.
  Engine::Plugins plugins;
  Contacts* contacts = new Contacts;
  Screenshots* screenshots = new Screenshots;
  Ages* ages = new Ages;
  Gallery* gallery = new Gallery;
  std::unique_ptr<ModuleLoader> modules;
};

}  // namespace

TEST_F(DeviceServices, ContactsComeOrTheReasonWhyNot) {
  auto& manager = *NativePluginsManager::Instance();
  Run([&]() -> Task<> {
    EXPECT_EQ(co_await manager.LoadContacts(), (std::vector<Inbox::Contact>{{"1", "Ann", {"+1 555", "555"}}}));
    EXPECT_TRUE(co_await manager.IsContactsPermissionGranted());
    // The same plugin error is told in two ways: for Refused, the question about permission gives
    // false while loading throws an exception of its own. Missing is no answer to that question,
    // so there the plugin's error comes through.
    contacts->status = PluginError::Refused;
    EXPECT_FALSE(co_await manager.IsContactsPermissionGranted());
  });
  ExpectError<ContactsPermissionDeniedException>([&]() -> Task<> { co_await manager.LoadContacts(); });
  contacts->status = PluginError::Missing;
  ExpectError<PluginError>([&]() -> Task<> { co_await manager.IsContactsPermissionGranted(); });

  int changes = 0;
  // Adds 1 for a signal on the main thread and 0 for one elsewhere, so the count of 1 shows both
  // that the signal came and that it came on the right thread.
  auto listening =
      Signal::AddListener<Signals::NativeContactsUpdated>([&](auto&) { changes += Async::IsMainThread(); });
  // The device may call from a thread of its own. Joining it makes sure that the call is over
  // before the frames run that bring the signal.
  std::thread(contacts->changed).join();
  frames.Run();
  EXPECT_EQ(changes, 1);
}

TEST_F(DeviceServices, AnalyticsHearOfAppsAndScreenshots) {
  auto log = TakeLog();
  // Loading the modules has already written eight lines. Of the two checked here,
  // com.facebook.lite counts as Facebook, while com.discord.other isn't taken for Discord.
  EXPECT_EQ(std::ranges::count(log, '\n'), 8);
  EXPECT_TRUE(log.starts_with("Installed Apps - Discord=False\nInstalled Apps - Facebook=True\n")) << log;

  auto takeScreenshot = [&] {
    std::thread(screenshots->taken).join();
    frames.Run();
    return TakeLog();
  };
  EXPECT_EQ(takeScreenshot(), "UA_ScreenshotTaken\n");
  // Screens lie on top of each other: after A and B the top is B, closing a popup brings back A,
  // and closing another leaves no name to report.
  Signal::Dispatch(Signals::DisplayedUIViewChanged{"A"});
  Signal::Dispatch(Signals::DisplayedUIViewChanged{"B"});
  EXPECT_EQ(takeScreenshot(), "UA_ScreenshotTaken screen_name=B\n");
  Signal::Dispatch(Signals::DisplayedUIPopupClosed());
  EXPECT_EQ(takeScreenshot(), "UA_ScreenshotTaken screen_name=A\n");
  Signal::Dispatch(Signals::DisplayedUIPopupClosed());
  EXPECT_EQ(takeScreenshot(), "UA_ScreenshotTaken\n");
}

TEST_F(DeviceServices, TheSessionStaysWhileAnAgeIsVerified) {
  std::vector<VerifyAgeResult> told;
  auto listening = Signal::AddListener<Signals::AgeVerificationEnded>([&](auto& signal) {
    // The flow still counts as in progress while listeners hear of its end, so they can tell that
    // the session has to stay.
    EXPECT_TRUE(NativeVerifyAgeOpener::IsVerifyAgeFlowInProgress());
    told.push_back(signal.Result);
  });
  using enum VerifyAgeResult;
  User::SetLocal(std::make_shared<User>("me", "me"));
  for (int i = 0; i < 4; ++i) NativePluginsManager::Instance()->OpenVerifyAgeFlow("https://age");
  frames.Run();
  ASSERT_EQ(ages->flows.size(), 4u);
  // Of the four flows, the cancelled one and the undetermined one tell nothing, and the other two
  // give Underage and Success. Only Success asks for the profile again, and the flag stays set
  // until the last flow has ended.
  ages->flows[0].Fail(std::make_exception_ptr(OperationCancelled()));
  ages->flows[1].Finish(CannotDetermine);
  ages->flows[2].Finish(Underage);
  EXPECT_EQ(Others::Instance()->reloaded, 0);
  EXPECT_TRUE(NativeVerifyAgeOpener::IsVerifyAgeFlowInProgress());
  ages->flows[3].Finish(Success);
  EXPECT_EQ(Others::Instance()->reloaded, 1);
  EXPECT_EQ(told, (std::vector{Underage, Success}));
  EXPECT_FALSE(NativeVerifyAgeOpener::IsVerifyAgeFlowInProgress());

  NativePluginsManager::Instance()->OpenVerifyAgeFlow("https://age");
  frames.Run();
  ages->flows[4].Finish(CannotDetermine);  // the browser has the pages
  // The servers' word ends the flow that was left to the browser. Told twice, it still adds a
  // single Success.
  for (int i = 0; i < 2; ++i) NativeVerifyAgeOpener::HearFromServers(true);
  EXPECT_EQ(told, (std::vector{Underage, Success, Success}));
  EXPECT_FALSE(NativeVerifyAgeOpener::IsVerifyAgeFlowInProgress());
}

TEST_F(DeviceServices, MediaAreMeasuredAndMadeSmall) {
  TemporaryFolder folder;
  auto path = [&](const char* name) { return (folder.path / name).string(); };
  std::ofstream(path("film.avi"), std::ios::binary) << Engine::MakeMovie(10, true, 64, 32);
  auto& manager = Module::Get<IMediaManager>();
  Run([&]() -> Task<> {
    auto film = co_await manager.GetMetadata(path("film.avi"));
    EXPECT_TRUE(film.IsVideo());
    EXPECT_EQ(film.Size, (Vector2Int{64, 32}));
    EXPECT_EQ(film.Duration, 1);
    // The thumbnail is also the photo of the steps below, so it has to be made first. The
    // rectangle's last two numbers are the width and height of the result: 20 by 16 out of a film
    // of 64 by 32.
    co_await manager.GenerateThumbnail(path("film.avi"), path("small.png"), film, RectInt{0, 0, 20, 16});
    auto photo = co_await manager.GetMetadata(path("small.png"));
    EXPECT_EQ(photo.Type, MediaMetadata::MediaType::Image);
    EXPECT_EQ(photo.Size, (Vector2Int{20, 16}));
    EXPECT_EQ(photo.Rotation, MediaRotation::None);
    co_await manager.ProcessMedia(path("film.avi"), path("sent.mp4"), film, {0, 0, 32, 32});
    EXPECT_EQ((co_await manager.GetMetadata(path("sent.mp4"))).Size, (Vector2Int{32, 32}));
    co_await manager.ProcessMedia(path("small.png"), path("sent.webp"), photo, {0, 0, 10, 10});
    EXPECT_EQ((co_await manager.GetMetadata(path("sent.webp"))).Size, (Vector2Int{10, 10}));
    // Whatever thread did the work, the coroutine is back on the main thread after its last await.
    EXPECT_TRUE(Async::IsMainThread());
  });
  ExpectError<Engine::MediaError>(
      [&] { return manager.ProcessMedia(path("nothing.png"), path("x.png"), {}, {0, 0, 1, 1}); });
}

TEST_F(DeviceServices, TheGalleryTakesFilesIfTheUserLetsIt) {
  struct Refusing : StoragePermissionHandler {
    Task<bool> RequestWritePermission() override { co_return false; }
  };
  using enum fbs::inbox::MessageMediaType;
  auto& manager = Module::Get<IMediaManager>();
  Run([&]() -> Task<> {
    // The last extension decides the type of a picture: "a.GIF.png" is saved as image/png even
    // when sent as a Gif. For a Video the extension gif doesn't count, and the type is video/mp4.
    co_await manager.SaveMediaFileToGallery("a.gif", Image);
    co_await manager.SaveMediaFileToGallery("a.GIF.png", Gif);
    co_await manager.SaveMediaFileToGallery("a.gif", Video);
  });
  EXPECT_EQ(std::exchange(gallery->saved, {}), "a.gif image/gif\na.GIF.png image/png\na.gif video/mp4\n");
  gallery->isFull = true;
  ExpectError<PluginError>([&] { return manager.SaveMediaFileToGallery("a.png", Image); });
  gallery->isFull = false;
  MediaProcessorManager::PermissionHandler = std::make_unique<Refusing>();
  ExpectError<GalleryMediaSaverException>([&] { return manager.SaveMediaFileToGallery("a.png", Image); });
  // The handler is static and outlives the fixture, so the usual one is put back; otherwise later
  // tests in this process would be refused as well.
  MediaProcessorManager::PermissionHandler = std::make_unique<StoragePermissionHandler>();
  EXPECT_EQ(gallery->saved, "");
}

}  // namespace Vaziza
