/*
 * Checks when a paid plan takes effect and when its gold arrives, by sending receipts or moving
 * the clock, then asking for the subscription status and counting the account's gold. Each step
 * builds on the plan and gold left by the one before.
 */
#include <gtest/gtest.h>

#include "loopback/server/Memory.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace shop = fbs::networking::socket::shop;

// Whoever changes to and fro would get the gold of each plan every time.
TEST(Plans, BringNothingOnTheWayToACheaperOne) {
  Server server;
  auto& ben = server.AddAccount("ben", "ben");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto gold = [&] { return CountFree(ben, {Goods::Type::Gold, 0}); };
  const auto planAfter = [&](const std::string& product) {  // none: it is cancelled
    // Doubled braces are how fmt writes single ones. The product doubles as the transaction, so
    // each plan bought here has a transaction of its own.
    const auto receipt = product.empty() ? R"({"store": "test", "ends": true})"
                                         : fmt::format(R"({{"store": "test", "product": "{0}", "transaction": "{0}"}})", product);
    server.Do(ben, [&](Call& call) { return shop::CreateBuyIAPRequest(call.out, call.Text(receipt)); });
    const auto answer = server.Do(ben, [](Call& call) { return shop::CreateGetUserSubscriptionStatusRequest(call.out); });
    const auto* status = flatbuffers::GetRoot<shop::ServerContent>(answer.data())->content_as_GetUserSubscriptionStatusResponse();
    // Without a subscription this is an empty string. GetString copies, as the answer ends here.
    return status && status->subscription() ? flatbuffers::GetString(status->subscription()->product_id()) : "";
  };
  EXPECT_EQ(planAfter("vaziza_alpha_premium_999"), "vaziza_alpha_premium_999");
  const auto before = gold();
  EXPECT_EQ(planAfter("vaziza_alpha_premium_499"), "vaziza_alpha_premium_999") << "it begins with the next bill";
  EXPECT_EQ(gold(), before);
  // A dearer plan, unlike a cheaper one, replaces the current one at once and brings gold.
  EXPECT_EQ(planAfter("vaziza_alpha_premium_1999"), "vaziza_alpha_premium_1999");
  EXPECT_GT(gold(), before);
  EXPECT_EQ(planAfter(""), "");
  server.StopAnswering();
}

TEST(Plans, BringTheirGoldEveryMonth) {
  // Stands before the server, so that accounts and town begin on the chosen day.
  PastClock clock;
  clock.now = std::chrono::sys_days(std::chrono::year(2026) / 5 / 17);
  Server server;
  auto& cleo = server.AddAccount("cleo", "cleo");  // who pays for one and was given another
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto goldAfter = [&](int days) {
    const auto before = CountFree(cleo, {Goods::Type::Gold, 0});
    clock.now += std::chrono::days(days);
    server.Do(cleo, [](Call& call) { return shop::CreateGetUserSubscriptionStatusRequest(call.out); });
    return CountFree(cleo, {Goods::Type::Gold, 0}) - before;
  };
  // Asking without any time having passed brings nothing.
  EXPECT_EQ(goldAfter(0), 0);
  EXPECT_EQ(goldAfter(30), 7500);
  EXPECT_EQ(goldAfter(1), 0);
  // Two months at once bring twice 7500, so none is lost when nobody asks in between.
  EXPECT_EQ(goldAfter(60), 15000);
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
