/*
 * Checks how log lines, exceptions and push events pass between the engine and vendor SDKs, using
 * fakes that write down calls as text. The fakes hand out tasks that stay open until a test
 * finishes them, so a test decides when a service is ready or a question is answered, and then
 * runs frames to let the waiting code go on. The journal tests use real files in a temporary
 * folder instead. The product id and the data path are shared by the whole process, so they are
 * put back after use.
 */
#include <nlohmann/json.hpp>

#include "core/Async.h"
#include "core/Constants.h"
#include "device/AppInfo.h"
#include "device/services/PushServiceProvider.h"
#include "device/services/SdkCrashReportHandler.h"
#include "device/services/ServiceJournal.h"
#include "engine/DataAsset.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

// The handler takes ownership of this object, so what it hears goes into a string of the fixture,
// which a test can read without reaching the SDK. That string has to outlive the SDK.
struct Reports final : ICrashReportSdk {
  explicit Reports(std::string& received) : received(received) {}
  Task<Status> CheckReadiness() override { return ready.GetTask(); }
  void SetReportsUncaughtExceptionsAsFatal(bool fatal) override { received += fatal ? "fatal\n" : ""; }
  void Log(std::string_view line) override { received += fmt::format("{}\n", line); }
  void SetUserId(std::string_view userId) override { received += fmt::format("user {}\n", userId); }
  void SetCustomKey(std::string_view key, std::string_view value) override {
    received += fmt::format("{}={}\n", key, value);
  }
  TaskSource<Status> ready;
  std::string& received;
};

struct CrashReports : testing::Test {
  CrashReports() {
    CrashManager::Load();
    auto sdk = std::make_unique<Reports>(received);
    // Copied before the SDK is moved away. Finishing this copy has to finish the task that
    // CheckReadiness() gave to the handler.
    ready = sdk->ready;
    SdkCrashReportHandler::Load(std::move(sdk));
  }
  ~CrashReports() override { CrashManager::Unload(); }

  AsyncFrames frames;
  std::string received;
  TaskSource<ICrashReportSdk::Status> ready;
};

struct PushSdk final : IPushSdk {
  void Initialize(const std::string& appId) override { calls += "app " + appId; }
  bool HasPermission() override { return permission == Permission::Authorized; }
  Permission NativePermission() override { return permission; }
  // Each request gets a source of its own, so a test can answer them by index and in its own
  // order.
  Task<bool> RequestPermission(bool) override { return answers.emplace_back().GetTask(); }
  void Login(const std::string& userId) override { calls += " user " + userId; }
  void Logout() override { calls += " nobody"; }
  std::optional<Subscription> PushSubscription() override { return std::nullopt; }
  void OptIn() override { calls += " opted in"; }

  std::string calls;
  Permission permission = Permission::NotDetermined;
  std::vector<TaskSource<bool>> answers;
};

struct PushNotifications : testing::Test {
  // Tests change the product id of the one current AppInfo, so the value read when the fixture was
  // made is restored here.
  ~PushNotifications() override { AppInfo::Current().ProductId = productId; }
  const std::string productId = AppInfo::Current().ProductId;
  AsyncFrames frames;
  // The provider's factory wraps this same pointer on each call, so it may run only once per
  // fixture. Tests keep reading through the pointer afterwards, which works only while the
  // provider holds on to the SDK.
  PushSdk* sdk = new PushSdk;
  Ref<PushServiceProvider> provider =
      std::make_shared<PushServiceProvider>([this] { return std::unique_ptr<IPushSdk>(sdk); });
};

void ReadIds(PushServiceProvider& provider, const TemporaryFolder& folder) {
  WriteFile(folder.path / "ids.json", R"({"androidAppId": "1", "betaAppId": "2", "alphaAppId": "3"})");
  Engine::DataReader::ReadFile(folder.path / "ids.json", [&](auto& fields) { provider.ReadFields(fields); });
}

}  // namespace

// Lines come first and metadata after them. Of the two values for "tab" only the later one is
// sent, and "userId" goes to SetUserId() instead of becoming a custom key. Once the service is
// ready, the warning arrives without waiting for another frame.
TEST_F(CrashReports, WhatCameBeforeTheServiceWasReadyFollows) {
  Log::Info("one");
  Log::Write(LogLevel::Verbose, "never");
  Log::Error("two");
  CrashManager::SetMetaData("tab", "feed");
  CrashManager::SetMetaData("tab", "shop");
  CrashManager::SetMetaData("userId", "u1");
  EXPECT_EQ(received, "");
  ready.Finish(ICrashReportSdk::Status::Available);
  frames.RunUntil([&] { return !received.empty(); });
  Log::Warning("three");
  EXPECT_EQ(received, "one\nError: two\ntab=shop\nuser u1\nWarning: three\n");
}

TEST_F(CrashReports, OnlyTheLatestLinesWaitForAServiceThatIsNeverReady) {
  // A level that shuts out Info still lets those lines wait for the crash report. With five more
  // than fit, 0 to 4 are dropped and 5 is the first to arrive.
  Log::SetLevel(LogLevel::Error);
  for (size_t i = 0; i < SdkCrashReportHandler::MaximumPendingLogs + 5; ++i) Log::Info("{}", i);
  Log::SetLevel(LogLevel::Info);
  ready.Finish(ICrashReportSdk::Status::Available);
  frames.RunUntil([&] { return !received.empty(); });
  EXPECT_TRUE(received.starts_with("5\n6\n"));
}

TEST(ServiceJournal, CanBeRead) {
  TemporaryFolder folder;
  auto before = Constants::PersistentDataPath();
  Constants::Initialize(folder.path);
  ServiceJournal journal("test", "Tests");
  journal.Write("a line");
  // What stands before the line ends in Z and differs from run to run, so only the end is
  // compared.
  EXPECT_TRUE(ReadFile(folder.path / "services/test.log").ends_with("Z a line\n"));
  Constants::Initialize(before);
}

TEST(ServiceJournal, CrashReportsHaveTheExceptions) {
  TemporaryFolder folder;
  auto before = Constants::PersistentDataPath();
  Constants::Initialize(folder.path);
  // The path is replaced first, so that the journal lands in the temporary folder. The exception
  // is given only to Log, and has to find its way from there.
  const auto reports = ICrashReportSdk::Local();
  Log::Exception(std::make_exception_ptr(Error("lost")));
  EXPECT_TRUE(ReadFile(folder.path / "services/crash-reports.log").ends_with("Z Exception: Error: lost\n"));
  Constants::Initialize(before);
}

TEST_F(PushNotifications, EachKindOfBuildHasItsId) {
  TemporaryFolder folder;
  provider->Initialize();  // without any it is no error
  EXPECT_EQ(sdk->calls, "");
  ReadIds(*provider, folder);
  for (auto [product, id] : {std::pair("com.vale", "app 1"), {"com.vale2", "app 2"}, {"com.vale2.alpha", "app 3"}}) {
    AppInfo::Current().ProductId = product;
    provider->Initialize();
    // The second call must add nothing: "app 1" is expected once, not twice. After Unload() the
    // next round starts again with another id.
    provider->Initialize();
    EXPECT_EQ(std::exchange(sdk->calls, {}), id);
    provider->Unload();
  }
}

TEST_F(PushNotifications, EventsArriveOnTheMainThread) {
  TemporaryFolder folder;
  ReadIds(*provider, folder);
  provider->Initialize();
  std::string opened;
  auto listening = provider->OnNotification.Add([&](auto& data) {
    EXPECT_TRUE(Async::IsMainThread());
    for (auto& [key, value] : data) opened += key + "=" + value.value_or("none") + " ";
  });
  // The null and the empty object add nothing to the text. In the last one, 5 isn't a string, so
  // "count" comes without a value, and it precedes "roomId" because Json sorts its keys.
  Async::RunInThread([&]() -> Task<> {
    sdk->Clicked.Send(Json());
    sdk->Clicked.Send(Json::object());
    sdk->Clicked.Send(Json{{"roomId", "r1"}, {"count", 5}});
    co_return;
  });
  EXPECT_TRUE(frames.RunUntil([&] { return !opened.empty(); }));
  EXPECT_EQ(opened, "count=none roomId=r1 ");
  bool isShown = true;
  // The provider answers through the argument, and clears it to keep the system from showing the
  // message itself.
  sdk->WillDisplayInForeground.Send(isShown);
  EXPECT_FALSE(isShown);
}

// The first request is answered with true, but a second one has replaced it, so its callback isn't
// called and nothing is opted in. The third gets its answer while the permission is Authorized,
// which reports 2 and opts in once.
TEST_F(PushNotifications, TheLastRequestForPermissionCounts) {
  std::string answers;
  auto ask = [&](std::string name) {
    provider->RequestPermission([&, name](NativePermission answer) { answers += name + std::to_string(int(answer)); });
    // The request has to reach the SDK within these frames, or there would be no entry in its
    // answers to finish.
    frames.Run(2);
  };
  ask("first");
  ask("second");
  sdk->answers[0].Finish(true);
  sdk->answers[1].Finish(false);
  frames.Run(3);
  EXPECT_EQ(answers, "second0");  // the system doesn't know yet
  ask(" third");
  sdk->permission = IPushSdk::Permission::Authorized;
  sdk->answers[2].Finish(true);
  frames.Run(3);
  EXPECT_EQ(answers, "second0 third2");
  EXPECT_EQ(sdk->calls, " opted in");
}

}  // namespace Vaziza
