/*
 * Follows gifts from the shop to the friend who opens them. Ada looks at a gift, buys it and sends
 * it to ben, who redeems it and gives its contents back for gold. What the shop named is compared
 * with what arrived, and what ben gains with what ada spent. A second test watches a widget of
 * ben's that is there while a gift waits.
 */
#include <gtest/gtest.h>

#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;

// Whoever gives sees what they give, it arrives whole, and two friends who exchange their gifts get no richer.
TEST(Gifts, HoldWhatTheyNameAndAreWorthTheirPrice) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &ben = server.AddAccount("ben", "ben");
  ben.isNew = true;
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const Goods gold(Goods::Type::Gold, 0);
  // Has to last for the three gifts.
  Exchange(ada, "saved", {.gets = {{Goods::Type::Gold, 10'000}}});
  for (const std::string gift : {"gift-paper", "gift-ribbon", "gift-crate"}) {
    SCOPED_TRACE(gift);
    // Written anew for each request, as an offset is good only in the buffer it was made in.
    const auto write = [&](Call& call) {
      return fbs::item::CreateGameItem(call.out, call.Text(gift), fbs::item::GameItemType::Container, 1);
    };
    // Taken anew in each round, because ben keeps the gold of the gifts before.
    const int64_t adaHad = CountFree(ada, gold), benHad = CountFree(ben, gold);
    const auto details = server.Do(ada, [&](Call& call) { return shop::CreateGetItemDetailsRequest(call.out, write(call)); });
    std::vector<std::string> named;
    // The ids are copied in the order in which the shop names them, and the comparison below minds
    // that order.
    for (auto* one : *flatbuffers::GetRoot<shop::ServerContent>(details.data())
                          ->content_as_GetItemDetailsResponse()->container_details()->container_items()) {
      named.push_back(one->item()->id()->str());
    }
    EXPECT_FALSE(named.empty());
    ASSERT_FALSE(server.Do(ada, [&](Call& call) { return shop::CreateBuyItemRequest(call.out, write(call)); }).empty());
    const auto sent = server.Do(ada, [&](Call& call) {
      const auto box = write(call);
      return user::CreateUseContainerRequest(call.out, box, call.Text(ben.id));
    });
    ASSERT_FALSE(sent.empty());
    const auto opened = server.Do(ben, [](Call& call) { return inbox::CreateRedeemUnclaimedGiftsRequest(call.out); });
    const auto* gifts = flatbuffers::GetRoot<inbox::ServerContent>(opened.data())
                            ->content_as_RedeemUnclaimedGiftsResponse()->gifts();
    // One in each round: the gifts redeemed before don't turn up again.
    ASSERT_EQ(gifts->size(), 1u);
    std::vector<std::string> found;
    for (auto* one : *gifts->Get(0)->rewards()) found.push_back(one->id()->str());
    EXPECT_EQ(found, named);
    const auto exchanged = server.Do(ben, [&](Call& call) {
      std::vector<flatbuffers::Offset<fbs::item::GameItem>> items;
      // These point into the bytes of "opened", which therefore has to live until the exchange is
      // written.
      for (auto* one : *gifts->Get(0)->rewards()) {
        items.push_back(fbs::item::CreateGameItem(call.out, call.Text(one->id()->str()), one->type(), 1));
      }
      const auto all = call.out.CreateVector(items);
      const std::vector given{inbox::CreateGiftToExchange(call.out, call.Text(gifts->Get(0)->id()->str()), all)};
      return inbox::CreateExchangeGiftRequest(call.out, call.out.CreateVector(given));
    });
    ASSERT_FALSE(exchanged.empty());
    EXPECT_GT(CountFree(ben, gold), benHad);
    // If ada had spent 100, ben might get from 1 to 99. With 100 or more, two friends could send
    // gifts to and fro without loss, or even at a profit.
    EXPECT_LT(CountFree(ben, gold) - benHad, adaHad - CountFree(ada, gold));
  }
  // The town is destroyed before the server, so the answers have to stop first.
  server.StopAnswering();
}

// Otherwise there would be nothing to do.
TEST(Gifts, HaveAShortcutWhileOneWaits) {
  Server server;
  auto& ben = server.AddAccount("ben", "ben");
  ben.isNew = true;
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto hasShortcut = [&] {
    const auto answer = server.Do(ben, [](Call& call) { return user::CreateGetVWWidgetsRequest(call.out); });
    const auto* widgets = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetVWWidgetsResponse();
    // The widgets are of several kinds; for one that is no list the cast gives null, and it is
    // passed over.
    return std::ranges::any_of(*widgets->configuration()->widgets(), [](auto* widget) {
      const auto* list = widget->widget_as_ListWidget();
      return list && list->id()->str() == "gifts";
    });
  };
  // Asked three times: before there is a gift, while it waits, and once it is redeemed.
  EXPECT_FALSE(hasShortcut());
  auto& ada = server.AddAccount("ada", "ada");
  const auto write = [](Call& call) {
    return fbs::item::CreateGameItem(call.out, call.Text("gift-paper"), fbs::item::GameItemType::Container, 1);
  };
  Exchange(ada, "saved", {.gets = {{Goods::Type::Gold, 10'000}}});
  ASSERT_FALSE(server.Do(ada, [&](Call& call) { return shop::CreateBuyItemRequest(call.out, write(call)); }).empty());
  ASSERT_FALSE(server.Do(ada, [&](Call& call) {
    const auto box = write(call);
    return user::CreateUseContainerRequest(call.out, box, call.Text(ben.id));
  }).empty());
  EXPECT_TRUE(hasShortcut());
  server.Do(ben, [](Call& call) { return inbox::CreateRedeemUnclaimedGiftsRequest(call.out); });
  EXPECT_FALSE(hasShortcut());
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
