#include "commands/LaunchLinks.h"

#include <thread>

#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

using Lines = std::vector<std::string>;

}  // namespace

TEST(LaunchLinksTest, TheSecondStartHandsItsLinkOver) {
  TemporaryFolder folder;
  {
    LaunchLinks first({"vaziza://inbox"}, folder.path);
    EXPECT_FALSE(first.WereHandedOver());
    EXPECT_TRUE(LaunchLinks({"vaziza://room?id=a"}, folder.path).WereHandedOver());
    EXPECT_TRUE(LaunchLinks({}, folder.path).WereHandedOver());
    EXPECT_TRUE(LaunchLinks({"vaziza://" + std::string(9000, 'a')}, folder.path).WereHandedOver());
    EXPECT_EQ(first.Take(), (Lines{"vaziza://inbox", "vaziza://room?id=a"}));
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
  EXPECT_TRUE(LaunchLinks({"vaziza://inbox"}, deep).WereHandedOver());
  EXPECT_EQ(first.Take(), Lines{"vaziza://inbox"});
}

TEST(LaunchLinksTest, AStartDuringTheEndWaitsForIt) {
  TemporaryFolder folder;
  auto first = std::make_unique<LaunchLinks>(Lines(), folder.path);
  first->StopListening();
  std::atomic<bool> hasEnded = false;
  std::thread second([&] {
    LaunchLinks links({"vaziza://inbox"}, folder.path);
    EXPECT_TRUE(hasEnded);
    EXPECT_EQ(links.Take(), Lines{"vaziza://inbox"});
  });
  hasEnded = true;
  first.reset();
  second.join();
}

}  // namespace Vaziza
