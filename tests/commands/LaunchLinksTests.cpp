#include "commands/LaunchLinks.h"

#include <future>
#include <thread>

#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

using Lines = std::vector<std::string>;

// What the first one is told while others start: they wait until it has read it.
Lines ToldBy(LaunchLinks& first, const std::function<void()>& start) {
  Lines told;
  auto others = std::async(std::launch::async, start);
  do std::ranges::move(first.Take(), std::back_inserter(told));
  while (others.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready);
  return told;
}

}  // namespace

TEST(LaunchLinksTest, TheSecondStartHandsItsLinkOver) {
  TemporaryFolder folder;
  {
    LaunchLinks first({"vaziza://inbox"}, folder.path);
    EXPECT_FALSE(first.WereHandedOver());
    const auto told = ToldBy(first, [&] {
      EXPECT_TRUE(LaunchLinks({"vaziza://room?id=a"}, folder.path).WereHandedOver());
      EXPECT_TRUE(LaunchLinks({}, folder.path).WereHandedOver());
      EXPECT_TRUE(LaunchLinks({"vaziza://" + std::string(9000, 'a')}, folder.path).WereHandedOver());
    });
    EXPECT_EQ(told, (Lines{"vaziza://inbox", "vaziza://room?id=a"}));
    EXPECT_EQ(first.Take(), Lines());
    TemporaryFolder other;
    EXPECT_FALSE(LaunchLinks({}, other.path).WereHandedOver());
    auto permissions = std::filesystem::status(folder.path / "links.socket").permissions();
    EXPECT_EQ(permissions & std::filesystem::perms(077), std::filesystem::perms::none);
  }
  EXPECT_FALSE(LaunchLinks({}, folder.path).WereHandedOver());
}

TEST(LaunchLinksTest, FoldersMayLieDeep) {
  TemporaryFolder folder;
  const auto deep = folder.path / std::string(100, 'a') / std::string(100, 'b');
  LaunchLinks first({}, deep);
  EXPECT_EQ(ToldBy(first, [&] { LaunchLinks({"vaziza://inbox"}, deep); }), Lines{"vaziza://inbox"});
}

TEST(LaunchLinksTest, AStartDuringTheEndWaitsForIt) {
  for (bool isKilled : {false, true}) {
    TemporaryFolder folder;
    auto first = std::make_unique<LaunchLinks>(Lines(), folder.path);
    if (!isKilled) first->StopListening();
    std::atomic<bool> hasEnded = false;
    std::thread second([&] {
      LaunchLinks links({"vaziza://inbox"}, folder.path);
      EXPECT_TRUE(hasEnded);
      const auto told = ToldBy(links, [&] { LaunchLinks({"vaziza://feed"}, folder.path); });
      EXPECT_EQ(told, (Lines{"vaziza://inbox", "vaziza://feed"}));
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(isKilled ? 50 : 0));  // it is called once more
    hasEnded = true;
    first.reset();
    second.join();
  }
}

}  // namespace Vaziza
