/*
 * Checks two things that the shop remembers for each user: which contents they haven't seen yet,
 * and whether today's gift was taken. The first test follows the server's own list of unseen
 * contents to the pages it names, reports them all as seen and then looks for leftovers. The
 * second moves a clock across midnight.
 */
#include <gtest/gtest.h>

#include "loopback/server/Memory.h"
#include "loopback/town/Town.h"
#include "net/WireRead.h"

namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;
namespace videos = fbs::networking::socket::shop::daily_videos;

// Otherwise a dot leads to nothing, and stays.
TEST(ShopPages, ShowWhatIsNewUntilItWasSeen) {
  Server server;
  auto& ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Hands the decoded page to `look` while the answer still exists; nothing that `look` receives
  // may be kept beyond the call.
  const auto visit = [&](const std::string& page, auto look) {
    const auto answer = server.Do(ben, [&](Call& call) { return shop::CreateGetShopPageRequest(call.out, call.Text(page)); });
    look(*flatbuffers::GetRoot<shop::ServerContent>(answer.data())->content_as_GetShopPageResponse());
  };
  // Calls `look` once for each tab that still has something new, with the page, the tab and the
  // unseen ids.
  const auto findNew = [&](auto look) {
    const auto answer = server.Do(ben, [](Call& call) { return user::CreateGetUnseenIndicatorsRequest(call.out); });
    const auto* told = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetUnseenIndicatorsResponse();
    for (auto* tab : Entries(told->unseen_shop_tabs())) {
      look(tab->shop_page_id()->str(), tab->shop_tab_id()->str(), Texts(tab->unseen_content_ids()));
    }
  };
  std::vector<std::string> seen;
  std::set<std::string> pages;
  findNew([&](const std::string& page, const std::string& tab, auto ids) {
    seen.insert(seen.end(), ids.begin(), ids.end());
    pages.insert(page);
    visit(page, [&](auto& shown) {
      // A tab may carry the id of the page itself, which needs no entry in the page's list of
      // tabs. Other ids have to be found there.
      bool isThere = tab == page;
      for (auto* each : Entries(shown.tabs())) isThere |= each->tab_id()->str() == tab;
      EXPECT_TRUE(isThere) << page << " has no " << tab;
    });
  });
  EXPECT_FALSE(seen.empty());
  server.Do(ben, [&](Call& call) { return shop::CreateSetSeenItemsRequest(call.out, call.out.CreateVectorOfStrings(seen)); });
  // Here the callback itself is the failure: after everything was reported as seen, no tab may be
  // left to call it for.
  findNew([](const std::string& page, const std::string& tab, auto) { ADD_FAILURE() << page << " " << tab; });
  // The pages were noted in the first round, since the server names none any more. Their links
  // must have lost the `New` badge as well.
  for (auto& page : pages) {
    visit(page, [&](auto& shown) {
      for (auto* link : Entries(shown.page()->links())) {
        for (auto badge : Entries(link->badges())) {
          EXPECT_NE(fbs::shop::ShopBadge(badge), fbs::shop::ShopBadge::New) << link->link_id()->str();
        }
      }
    });
  }
  server.StopAnswering();
}

TEST(ShopDays, BringGiftsOnce) {
  PastClock clock;
  // Starts at 22:00 UTC, two hours before the day changes.
  clock.now = std::chrono::sys_days(std::chrono::year(2026) / 5 / 17) + std::chrono::hours(22);
  Server server;
  auto& ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // The time is added to the clock for good, so the calls add up.
  const auto hasClaimedAfter = [&](std::chrono::minutes time) {
    clock.now += time;
    const auto answer = server.Do(ben, [](Call& call) { return videos::CreateGetDailyVideoRewardRequest(call.out); });
    const auto* root = flatbuffers::GetRoot<shop::ServerContent>(answer.data());
    return root->content_as_daily_videos_GetDailyVideoRewardResponse()->rewards()->Get(0)->claimed();
  };
  EXPECT_FALSE(hasClaimedAfter({}));
  server.Do(ben, [](Call& call) { return videos::CreateClaimDailyVideoRewardRequest(call.out, 0); });
  // 22:00 plus 119 minutes is 23:59, where the gift still counts as taken. One minute more is
  // 00:00, and the new day offers it again.
  EXPECT_TRUE(hasClaimedAfter(std::chrono::minutes(119)));
  EXPECT_FALSE(hasClaimedAfter(std::chrono::minutes(1)));
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
