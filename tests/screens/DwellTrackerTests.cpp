/*
 * Steps a manual clock through one viewing session and checks how the tracker splits its time into
 * total, comments, outfit inspector and plain watching.
 */
#include "screens/feed/looks/FeedLooksDwellTracker.h"
#include "support/Frames.h"

namespace Vaziza {

TEST(DwellTrackerTest, MeasuresEachStretchOfViewing) {
  Frames frames;
  std::vector<DwellStat> committed;
  FeedLooksDwellTracker tracker({}, [&](auto& stat) { committed.push_back(stat); });
  auto pass = [&](double seconds) { frames.clock.Advance(seconds); };

  tracker.SetActive("a");
  // No time passes between the two calls, so "a" is not committed.
  tracker.SetActive("b");  // at once: nothing was seen of the first
  EXPECT_TRUE(committed.empty());
  pass(3);
  tracker.CommentsOpen("b");
  pass(2);
  tracker.OutfitInspectorOpen("b");
  pass(1);
  tracker.CommentsClose();
  pass(4);
  tracker.OutfitInspectorClose();
  pass(5);
  tracker.ReportTap("b", 2);
  tracker.Pause();
  pass(100);
  tracker.Resume();
  pass(1);
  tracker.SetActive("a");

  // Pause commits 3+2+1+4+5 = 15 seconds. The 100 paused seconds are left out, and one more makes
  // the later total 16. Comments take 2+1, the inspector 1+4, and watching with neither open
  // 3+5+1.
  ASSERT_EQ(committed.size(), 2u);
  EXPECT_NEAR(committed[0].TotalMs, 15000, 1);
  auto& b = committed[1];
  EXPECT_EQ(b.PostId, "b");
  EXPECT_EQ(b.Impressions, 1);
  EXPECT_EQ(b.TapCount, 2);
  EXPECT_NEAR(b.TotalMs, 16000, 1);
  EXPECT_NEAR(b.CommentsMs, 3000, 1);
  EXPECT_NEAR(b.OutfitInspectorMs, 5000, 1);
  EXPECT_NEAR(b.ActiveWatchMs, 9000, 1);
}

}  // namespace Vaziza
