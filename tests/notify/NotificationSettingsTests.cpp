/*
 * Checks that changes to the notification settings show at once, reach the server later in one
 * request and are undone when it refuses. The fixture begins a session and loads the settings
 * first, so that Settings() can be read and changed in each test.
 */
#include "notify/NotificationSettingsManager.h"

#include "net/SessionFixture.h"
#include "support/LoadedModules.h"

namespace Vaziza {

namespace {

namespace user = fbs::networking::socket::user;

struct NoticeWishes : SessionFixture {
  NoticeWishes() {
    Begin();
    modules.Do([this]() -> Task<> { co_await manager.GetNotificationSettingsAsync(); });
    // Drops the requests made so far, so that CountSent() starts from nothing.
    server.TakeReceived();
  }
  int CountSent() { return int(std::ranges::count(server.TakeReceived(), "SetNotificationSettingsRequest")); }
  bool IsPushed() { return manager.Settings()->PushEnabled; }
  void Push(bool on) {
    manager.Change([=](auto& settings) { settings.PushEnabled = on; });
  }

  LoadedModules<NotificationSettingsManager> modules{frames};
  NotificationSettingsManager& manager = *NotificationSettingsManager::Instance();
};

}  // namespace

TEST_F(NoticeWishes, AreKeptTogether) {
  Push(false);
  manager.Change([](auto& settings) { settings.Set("messages/new", NotificationSetting::Value::Off); });
  EXPECT_FALSE(IsPushed());
  frames.Run(20);
  Push(false);
  frames.Run(20);
  // Three calls of Change() over 40 frames have sent nothing yet; they go out together below.
  EXPECT_EQ(CountSent(), 0);
  int updates = 0;
  auto listening = Signal::AddListener<NotificationSettingsUpdated>([&](auto&) { ++updates; });
  ASSERT_TRUE(frames.RunUntil([&] { return updates == 1; }));
  EXPECT_EQ(CountSent(), 1);
  modules.Do([this]() -> Task<> { co_await manager.GetNotificationSettingsAsync(); });
  EXPECT_FALSE(IsPushed());
  EXPECT_EQ(manager.Settings()->Find("messages/new")->Current, NotificationSetting::Value::Off);
}

TEST_F(NoticeWishes, GoBackWhenTheyAreRefused) {
  // The lambda only throws, so its return type must be written out; it would be deduced as void.
  server.Answer([](Loopback::Call&, const user::SetNotificationSettingsRequest&)
                    -> flatbuffers::Offset<user::SetNotificationSettingsResponse> { throw Loopback::Refusal{"no"}; });
  Push(false);
  // The refusal brings the old value back, and its error is still reported.
  ASSERT_TRUE(frames.RunUntil([&] { return IsPushed(); }));
  EXPECT_EQ(frames.TakeErrors().size(), 1);
}

}  // namespace Vaziza
