/*
 * Takes the retention analytics through several days by running long frames, and compares the
 * names of the logged events after each step. Session signals start and stop the counting. Take
 * empties the journal, so each comparison sees only what is new.
 */
#include "analytics/Journal.h"
#include "analytics/RetentionAnalytics.h"
#include "core/signals/AppSignals.h"
#include "social/User.h"
#include "support/LoadedModules.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

struct Retention : testing::Test {
  Retention() { User::SetLocal(user); }
  ~Retention() override { User::SetLocal(nullptr); }
  // A frame lasts 15 seconds, four to the minute: 9 minutes are 36 frames.
  void PassMinutes(int minutes) { frames.Run(minutes * 4, 15); }
  std::vector<std::string> Take() {
    std::vector<std::string> names;
    for (auto& event : Journal::Instance()->Take()) names.push_back(event.Name);
    return names;
  }

  AsyncFrames frames;
  TemporaryFolder folder;
  SettingsStore settings{folder.path};
  // The id opens with the clock's present second in eight hex digits, as a MongoDB ObjectId does,
  // so the account is as new as the test.
  const Ref<User> user = std::make_shared<User>(
      fmt::format("{:08x}{:016x}",
                  std::chrono::duration_cast<std::chrono::seconds>(frames.clock.UtcNow().time_since_epoch()).count(),
                  1),
      "juno");
  LoadedModules<Journal, RetentionAnalyticsManager> modules{frames};
};
using Names = std::vector<std::string>;

}  // namespace

TEST_F(Retention, ReportsEachStepOnce) {
  Signal::Dispatch(Signals::SessionBegin{.FirstSession = true});
  EXPECT_EQ(Take(), Names{"Session_Count_D1_1"});
  PassMinutes(9);
  EXPECT_EQ(Take(), Names());
  PassMinutes(2);
  EXPECT_EQ(Take(), Names{"Session_Time_D1_10m"});

  // The time between two sessions doesn't count, that of both does.
  Signal::Dispatch(Signals::SessionEnd());
  PassMinutes(60);
  Signal::Dispatch(Signals::SessionBegin());
  EXPECT_EQ(Take(), Names{"Session_Count_D1_2"});
  // 11 minutes from the first session and 11 from this one make 22, which passes the step at 20.
  PassMinutes(11);
  EXPECT_EQ(Take(), Names{"Session_Time_D1_20m"});
  Signal::Dispatch(Signals::SessionEnd());

  PassMinutes(24 * 60);
  Signal::Dispatch(Signals::SessionBegin());
  EXPECT_EQ(Take(), Names{"Session_Count_D2_1"});
  Signal::Dispatch(Signals::SessionEnd());
  // By now some 73 hours have gone by since the first session, and a new one reports nothing.
  PassMinutes(2 * 24 * 60);
  Signal::Dispatch(Signals::SessionBegin());
  EXPECT_EQ(Take(), Names());
}

}  // namespace Vaziza
