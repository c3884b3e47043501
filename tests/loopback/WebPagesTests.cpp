/*
 * Reads the web pages as HTML text without a browser or a town. `Admit` gives an account a token
 * for one path, and the token page then shows what lies there. Pages that need an account refuse
 * whoever comes without having been admitted, and purchases must happen once however often their
 * page is opened.
 */
#include <gtest/gtest.h>

#include "loopback/server/WebPages.h"

namespace Vaziza::Loopback {

TEST(WebPages, AreThoseOfWhoeverComesFromTheClient) {
  Server server;
  WebPages pages(server);
  const auto& ada = server.AddAccount("ada", "ada");
  auto read = [&](const std::string& token) {
    return pages.Write("www.vaziza.example/account/token", {{"token", token}});
  };
  EXPECT_TRUE(read(pages.Admit(ada, "/account/transaction-history")).contains("+12480 gold"));
  EXPECT_TRUE(read(pages.Admit(ada, "/?support=true")).contains("Support center"));
  // A token is given for any path; that nothing is there shows when it is opened.
  EXPECT_TRUE(read(pages.Admit(ada, "/elsewhere")).contains("no such page"));
  EXPECT_TRUE(pages.Write("www.vaziza.example/terms", {}).contains("<h1>Terms"));
  EXPECT_TRUE(pages.Write("www.vaziza.example/", {{"support", "true"}}).contains("Support center"));

  const auto token = pages.Admit(ada, "/verify-age");
  // Opening the page offers the answer but changes nothing yet. Sending `answer=minor` with the
  // same token does.
  EXPECT_TRUE(read(token).contains("answer=minor"));
  EXPECT_TRUE(ada.IsAdult());
  EXPECT_TRUE(pages.Write("www.vaziza.example/verify-age", {{"token", token}, {"answer", "minor"}}).contains("Thank you"));
  EXPECT_FALSE(ada.IsAdult());

  EXPECT_TRUE(read("ada").contains("no such page")) << "a name opens nothing";
  const std::string history = "www.vaziza.example/account/transaction-history";
  EXPECT_TRUE(pages.Write(history, {{"token", "ada"}}).contains("no such page"));
}

TEST(WebPages, SellToWhoeverOpensThem) {
  namespace shop = fbs::networking::socket::shop;
  Server server;
  WebPages pages(server);
  const auto& ada = server.AddAccount("ada", "ada");
  std::vector<std::string> receipts;
  // The test answers purchases itself and keeps their receipts, so it can count what the pages
  // buy.
  server.Answer([&](Call& call, const shop::BuyIAPRequest& request) {
    receipts.push_back(request.receipt()->str());
    return shop::CreateBuyIAPResponse(call.out);
  });
  const std::string gold = "www.vaziza.example/buy/gold";
  EXPECT_TRUE(pages.Write(gold, {}).contains("no such page")) << "nobody was sent there";
  // Being admitted buys nothing. The token for gold also has to keep its meaning when another one
  // is given for a hat.
  const auto token = pages.Admit(ada, "/buy/gold");
  pages.Admit(ada, "/buy/hat");
  EXPECT_TRUE(receipts.empty());
  // Loading the page again must thank the buyer again without a second purchase.
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(pages.Write("www.vaziza.example/account/token", {{"token", token}}).contains("Thank you"));
    EXPECT_EQ(receipts.size(), 1u);
  }
  EXPECT_TRUE(receipts.front().contains("\"gold\""));
  // A new admission allows one more purchase, this time through the plain address without a token.
  // The receipts go from 1 to 2 and stay there on the second visit.
  pages.Admit(ada, "/buy/gold");
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(pages.Write(gold, {}).contains("Thank you")) << "as the client offers to copy it";
    EXPECT_EQ(receipts.size(), 2u);
  }
}

}  // namespace Vaziza::Loopback
