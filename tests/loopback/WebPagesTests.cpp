#include <gtest/gtest.h>

#include "loopback/WebPages.h"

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
  EXPECT_TRUE(read(pages.Admit(ada, "/elsewhere")).contains("no such page"));
  EXPECT_TRUE(pages.Write("www.vaziza.example/terms", {}).contains("<h1>Terms"));
  EXPECT_TRUE(pages.Write("www.vaziza.example/", {{"support", "true"}}).contains("Support center"));

  const auto token = pages.Admit(ada, "/verify-age");
  EXPECT_TRUE(read(token).contains("answer=minor"));
  EXPECT_TRUE(ada.IsAdult());
  EXPECT_TRUE(pages.Write("www.vaziza.example/verify-age", {{"token", token}, {"answer", "minor"}}).contains("Thank you"));
  EXPECT_FALSE(ada.IsAdult());

  EXPECT_TRUE(read("ada").contains("no such page")) << "a name opens nothing";
  const std::string history = "www.vaziza.example/account/transaction-history";
  EXPECT_TRUE(pages.Write(history, {{"token", "ada"}}).contains("no such page"));
}

}  // namespace Vaziza::Loopback
