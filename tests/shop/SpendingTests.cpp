#include "shop/ShopFixture.h"

#include "shop/CashShop.h"
#include "shop/DailyRewards.h"
#include "shop/ItemCollection.h"
#include "shop/ItemCollectionReward.h"
#include "social/User.h"

namespace Vaziza {

namespace {

using Bought = std::vector<Ref<const GameItem>>;

Ref<const GameItem> Thing(std::string id, GameItemType type, int amount = 1) {
  return std::make_shared<GameItem>(GameItem{.Id = std::move(id), .Type = type, .Amount = amount});
}

Task<> BuySale(std::string id) {
  auto& shop = *ShopManager::Instance();
  const auto sale = co_await shop.GetIapSale(id);
  if (sale) co_await shop.MakePurchase(sale->PaymentMethods.front(), id, {}, "");
}

Task<> BuyProduct(std::string product) {
  const auto method = std::make_shared<Shop::PaymentMethod>(Shop::PaymentMethod::WithProductId(product));
  return ShopManager::Instance()->MakePurchase(method, "", {}, "");
}

// Every way to spend something or to get it, and what the town's books call it.
struct Way {
  const char *name, *reason;
  Task<> (*spend)();
};
const Way ways[] = {
    {"Thing", "bought it", []() -> Task<> {
       co_await ShopManager::Instance()->BuyItem(Thing("hat-crown", GameItemType::Clothing));
     }},
    {"Offer", "bought it in", []() -> Task<> {
       const auto collection = co_await ShopCatalogue::Instance()->GetItemCollectionAsync("shoulders-down");
       co_await ShopManager::Instance()->RequestBuyOfferAsync(collection, 0, 1, 2);
     }},
    {"SaleForGold", "bought the sale", [] { return BuySale("bath-day"); }},
    {"FreeSale", "bought the sale", [] { return BuySale("hello"); }},
    {"SaleAtStore", "paid for", [] { return BuySale("beach-day"); }},
    {"GoldAtStore", "paid for", [] { return BuyProduct("vaziza_9.99"); }},
    {"Selling", "sold it", []() -> Task<> {
       co_await ShopManager::Instance()->SellItems({Thing("gold-bar-500", GameItemType::Furniture)});
     }},
    {"Wheel", "was on the wheel", []() -> Task<> {
       co_await DailyRewardsManager::Instance()->SpinLuckyWheel(fbs::shop::LuckyWheelSpinType::FreeSpin);
     }},
    {"GiftOfTheDay", "gift of the day", []() -> Task<> {
       const auto gifts = co_await DailyRewardsManager::Instance()->GetDailyVideoRewardList();
       co_await DailyRewardsManager::Instance()->ClaimDailyVideoReward(gifts->Rewards.front());
     }},
    {"Tip", "tipped", []() -> Task<> {
       const auto gold = Thing("Gold", GameItemType::Gold, 30);
       co_await TipManager::Instance()->SendTipAsync({.TipJarId = "jar", .RoomId = "room", .Item = gold, .ReceivedValue = gold});
     }},
};

struct WaysToSpend : ShopFixture, testing::WithParamInterface<Way> {
  const Way& way = GetParam();
  Loopback::Account* account = nullptr;
  std::vector<Ref<AsyncContext>> taps;

  void Prepare() {
    account = &SignInAnew();
    server.Exclusively([&] { Exchange(*account, "saved", {.gets = {{GameItemType::Furniture, 1, "gold-bar-500"}}}); });
    InventoryManager::Instance()->Reload();
    EXPECT_TRUE(Reaches([&] { return AreBooksEqual(*account); }, account->username)) << Differences(*account);
    paid.clear();
  }
  void Tap() { taps.push_back(Async::Run(way.spend)); }
  int Count() { return CountEntries(*account, way.reason); }
  void Settle() {  // until nothing is on its way any more
    auto isSettled = [&] {
      const bool isOver = std::ranges::all_of(taps, &AsyncContext::IsCompleted);
      return isOver && !ShopManager::Instance()->PurchaseInProgress() && AreBooksEqual(*account) &&
             Count() >= static_cast<int>(paid.size());
    };
    EXPECT_TRUE(Reaches(isSettled, account->username)) 
        << Differences(*account) << Count() << " of " << paid.size() << " "
        << (ShopManager::Instance()->PurchaseInProgress() != nullptr);
    taps.clear();
  }
};

}  // namespace

// Whatever breaks, and wherever: nobody pays twice, or for nothing, and both sides know the same.
TEST_P(WaysToSpend, HappensOnceWhateverBreaks) {
  Prepare();
  const size_t before = relay.Said();
  Tap();
  Tap();  // twice, as people do
  Settle();
  EXPECT_EQ(Count(), 1);
  const size_t most = relay.Said() - before;

  for (const size_t point : {size_t(0), most / 3, most * 2 / 3, most - 1}) {
    for (const bool isKilled : {false, true}) {
      SCOPED_TRACE(fmt::format("{} after {} of {} bytes", isKilled ? "killed" : "cut", point, most));
      Prepare();
      const size_t start = relay.Said();
      if (!isKilled) relay.CutAfter(point);
      Tap();
      if (isKilled) {
        frames.RunUntil([&] { return relay.Said() - start >= point; });
        for (auto& tap : taps) AsyncContext::Cancel(tap);
        taps.clear();
        EndProgram();
        StartProgram();
        Enter(account->username);
      }
      Settle();
      relay.CutAfter(SIZE_MAX);
      EXPECT_LE(Count(), 1);
      if (Count() == 0) {  // the user sees it, and tries again
        Tap();
        Settle();
      }
      EXPECT_EQ(Count(), 1);
      frames.TakeErrors();
    }
  }
}

INSTANTIATE_TEST_SUITE_P(All, WaysToSpend, testing::ValuesIn(ways), [](auto& info) { return std::string(info.param.name); });

}  // namespace Vaziza
