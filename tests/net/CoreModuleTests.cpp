/*
 * Checks the app's core module with a fake device and a fake session in place of the real ones. A
 * question dispatched as a signal makes the module gather device data and send an answer, which
 * the session records for the test to unpack. The others cover screen sizes, stored defaults, the
 * schema version and values that signals derive from their fields. The device is set globally, so
 * a test that installs one has to remove it again.
 */
#include "core/ModuleLoader.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "core/signals/VoiceSignals.h"
#include "device/AppInfo.h"
#include "device/DeviceUtility.h"
#include "device/SettingsStore.h"
#include "net/CoreModule.h"
#include "net/ISession.h"
#include "shop/ShopSignals.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

namespace socket = fbs::networking::socket;

struct TestDevice : Device {
  std::string UniqueIdentifier() override { return "unique"; }
  Vector2Int ScreenSize() override { return size; }
  Task<Text> GetAdId() override { co_return "00000000-0000-0000-0000-000000000000"; }
  // Hands out a task that never ends. The source is kept in silent, so the caller is left waiting
  // and not told of an abandoned task.
  Task<Text> GetAppSetId() override { return silent.emplace_back().GetTask(); }

  Vector2Int size{100, 200};
  std::vector<TaskSource<Text>> silent;
};

// Stands in as the connected session and keeps what is sent, in order.
struct TestSession : ModuleOf<TestSession, ISession> {
  bool IsConnected() const override { return true; }
  Task<Received<void>> RequestAsync(ClientRequest, ExpectedAnswer) override { co_return nullptr; }
  Task<> SendAsync(ClientRequest request) override {
    sent.push_back(std::move(request));
    co_return;
  }
  std::vector<ClientRequest> sent;
};

}  // namespace

TEST(CoreModule, AnswersWithoutIdsThatNeverCome) {
  AsyncFrames frames;
  Device::SetCurrent(std::make_unique<TestDevice>());
  std::vector<std::unique_ptr<Module>> modules;
  modules.push_back(std::make_unique<CoreModule>());
  modules.push_back(std::make_unique<TestSession>());
  ModuleLoader loader({}, std::move(modules));
  // Loading runs as a task, so frames are needed until the loader reports itself ready; a question
  // asked earlier might find no module.
  Async::Run([&](Ref<AsyncContext> context) { return loader.LoadModulesAsync(context); });
  frames.RunUntil([&] { return loader.IsLoaded(); });

  auto ask = [] { Signal::Dispatch(ServerMessage<socket::system::UpdateClientMetadataQuestion>{}); };
  ask();
  auto& sent = TestSession::Instance()->sent;
  // The app set id is still awaited here, so nothing has been sent yet.
  frames.Run(4, 1);
  EXPECT_TRUE(sent.empty());
  // The module stops waiting after a while and answers without the missing id.
  frames.RunUntil([&] { return !sent.empty(); });
  ASSERT_EQ(sent.size(), 1u);
  // Two buffers lie inside each other: the payload of the message is a buffer of its own and is
  // read as one.
  auto message = ReadBuffer<socket::ClientMessage>(sent[0].Payload);
  auto content = ReadBuffer<socket::system::ClientContent>(message->payload());
  auto* metadata = content->content_as_UpdateClientMetadataAnswer()->metadata();
  EXPECT_EQ(metadata->aid()->str(), "unique");
  // The fake device names no manufacturer, which gives this text and not a missing field.
  EXPECT_EQ(metadata->device_manufacturer()->str(), "<unknown>");
  EXPECT_EQ(metadata->gaid(), nullptr);
  EXPECT_EQ(metadata->asid(), nullptr);

  // Once unloaded the module must no longer listen, so asking again leaves the count at 1.
  Async::Run([&] { return loader.UnloadModulesAsync(); });
  frames.Run(2);
  ask();
  frames.Run(10, 1);
  EXPECT_EQ(sent.size(), 1u);
  Device::SetCurrent(nullptr);
}

TEST(CoreModule, TellsOfTheScreenWhenBothSidesChanged) {
  AsyncFrames frames;
  auto owned = std::make_unique<TestDevice>();
  // Taken before ownership moves to Device, and good until SetCurrent(nullptr) at the end.
  auto& device = *owned;
  Device::SetCurrent(std::move(owned));
  CoreModule module;
  (void)module.LoadAsync(nullptr);
  std::vector<int> widths;
  // Has to stay in scope, as the listener fills widths for as long as the sizes change.
  auto listening =
      Signal::AddListener<Signals::ScreenSizeChanged>([&](auto& signal) { widths.push_back(signal.Width); });
  // From 100 x 200 to 150 x 200 only the width changes, as when a window is resized, and nothing
  // is told. 200 x 100 differs on both sides and is told once, its repetition not, and the way
  // back gives 100.
  for (Vector2Int size : {Vector2Int{100, 200}, {150, 200}, {200, 100}, {200, 100}, {100, 200}}) {
    device.size = size;
    frames.Run();
  }
  EXPECT_EQ(widths, (std::vector{200, 100}));
  // The module was loaded without a loader, so it is unloaded by hand, before its device goes.
  module.Unload();
  Device::SetCurrent(nullptr);
}

TEST(CoreModule, KeepsTextsUnderAnyKey) {
  TemporaryFolder folder;
  // CoreModule finds this store without being given it, so it must exist before the first call
  // below. Declared after the folder, it is also destroyed before it.
  SettingsStore settings{folder.path};
  CoreModule::SetUserDefault("text", "kept");
  CoreModule::SetUserDefault("empty", "");
  settings.Values.Set("one", 1);
  settings.Values.Set("two", 2);
  EXPECT_EQ(CoreModule::GetUserDefault("text"), "kept");
  // A number under the key counts as no text, just like an absent key.
  for (auto key : {"empty", "one", "absent"}) EXPECT_EQ(CoreModule::GetUserDefault(key), std::nullopt) << key;
  EXPECT_TRUE(CoreModule::GetUserDefaultBool("one"));
  // A default is true for the number 1 alone; 2 and a text are false and raise no error.
  for (auto key : {"two", "text", "absent"}) EXPECT_FALSE(CoreModule::GetUserDefaultBool(key)) << key;
}

TEST(CoreModule, SpeaksTheVersionOfTheSchema) {
  flatbuffers::FlatBufferBuilder builder;
  // The table is made without a version, so reading it gives the default written in the schema,
  // which the constant in the module has to match.
  builder.Finish(fbs::CreateAPIVersion(builder));
  EXPECT_EQ(flatbuffers::GetRoot<fbs::APIVersion>(builder.GetBufferPointer())->version(), CoreModule::APIVersion);
}

TEST(Signals, DeriveTheirValues) {
  using namespace Signals;
  EXPECT_TRUE((UserUpdated{nullptr, UserProperty::LastActive}).OnlyLastActiveChanged());
  // One more changed property beside LastActive is enough to make it false.
  EXPECT_FALSE((UserUpdated{nullptr, UserProperty::LastActive | UserProperty::Outfit}).OnlyLastActiveChanged());
  EXPECT_TRUE((RoomCountsChanged{50, 50, 0}).IsFull());
  EXPECT_FALSE((RoomCountsChanged{49, 50, 0}).IsFull());
  // A type local to this test, unknown to the signal, still counts as a logout, so it is
  // recognised by its name and not by its class.
  struct LogoutException : Error {};
  EXPECT_FALSE(SessionEnd().Logout());
  EXPECT_FALSE(SessionEnd{.Exception = std::make_exception_ptr(Error("x"))}.Logout());
  EXPECT_TRUE(SessionEnd{.Exception = std::make_exception_ptr(LogoutException())}.Logout());

  VoiceSpeakersUpdated speaking{{{"a", 10}, {"b", 200}, {"c", 120}}, false, nullptr};
  // Gives the Id of the loudest who is not muted. It dereferences the result, so it suits lists in
  // which somebody is loud enough.
  auto loudest = [&](std::string muted) { return speaking.LoudestSpeaker([&](auto& id) { return id == muted; })->Id; };
  EXPECT_EQ(loudest(""), "b");
  EXPECT_EQ(loudest("b"), "c");
  // Levels of 10 and 13 are too quiet to count, so there is no loudest speaker even though nobody
  // is muted.
  speaking.Speakers = {{"a", 10}, {"b", 13}};
  EXPECT_EQ(speaking.LoudestSpeaker([](auto&) { return false; }), nullptr);
}

}  // namespace Vaziza
