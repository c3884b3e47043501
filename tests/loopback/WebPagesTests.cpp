#include <gtest/gtest.h>

#include "loopback/WebPages.h"

namespace Vaziza::Loopback {

TEST(WebPages, AreThoseOfWhoeverComesFromTheClient) {
  Server server;
  const auto& ada = server.AddAccount("ada", "ada");
  auto read = [&](std::string_view page) {
    return WriteWebPage(server, "www.vaziza.example/account/token", {{"token", WebToken(ada, page)}});
  };
  EXPECT_TRUE(read("/account/transaction-history").contains("+12480 gold"));
  EXPECT_TRUE(read("/?support=true").contains("Support center"));
  EXPECT_TRUE(read("/elsewhere").contains("no such page"));
  EXPECT_TRUE(WriteWebPage(server, "www.vaziza.example/terms", {}).contains("<h1>Terms"));
}

}  // namespace Vaziza::Loopback
