/*
 * Spends and earns in each way the table lists, disturbs it, and counts in the town's books how
 * often it really happened. A Way couples the client call with the beginning of the reason under
 * which the server books it. SpendingTest prepares a new account, taps, and lets Settle wait until
 * client, store and server agree; the number it returns is what the tests judge. The disturbances
 * are a cut line, a killed program, answers that are late, lost or incomplete, and a store that
 * hands over at odd times. As every run has its own account, the entries of one run can't be
 * mistaken for those of another.
 */
#include "shop/ShopFixture.h"

#include "events/season/SeasonPassManager.h"
#include "items/IContainers.h"
#include "loopback/server/Nonsense.h"
#include "net/HttpManager.h"
#include "net/RemoteEnvironment.h"
#include "net/WebPages.h"
#include "rooms/directory/WorldDirectoryManager.h"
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

// Pays with the first method the sale offers. An unknown sale buys nothing, which shows later as a
// count of 0.
Task<> BuySale(std::string id) {
  auto& shop = *ShopManager::Instance();
  const auto sale = co_await shop.GetIapSale(id);
  if (sale) co_await shop.MakePurchase(sale->PaymentMethods.front(), id, {}, "");
}

// Buys a product without a sale: the id that BuySale passes stays empty here.
Task<> BuyProduct(std::string product) {
  const auto method = std::make_shared<Shop::PaymentMethod>(Shop::PaymentMethod::WithProductId(product));
  return ShopManager::Instance()->MakePurchase(method, "", {}, "");
}

// It is global because the ways are plain function pointers and can't capture anything. Prepare
// fetches it once, and it then serves all later runs.
Ref<const Shop::Gacha> machine;  // that stands before the user: both taps meet it

// Has no limit of its own; the frames that the caller is willing to run end the waiting.
Task<Ref<const Season>> WaitForSeason() {
  while (!SeasonPassManager::Instance()->CurrentSeason()) co_await Async::Delay(20);
  co_return SeasonPassManager::Instance()->CurrentSeason();
}

// Every way to spend something or to get it, and what the town's books call it.
struct Way {
  // The reason is compared as a prefix by CountEntries. Ways with overlapping reasons must
  // therefore not share an account.
  const char *name, *reason;
  Task<> (*spend)();
  Task<> (*before)() = nullptr;  // what has to be bought first
};
// Some tests below take ways[0] and expect the purchase of a thing, and others look for "Wheel"
// and "Tip" by name. Put new ways behind the first one.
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
    {"Subscription", "paid for", [] { return BuyProduct("vaziza_alpha_premium_499"); }},
    {"Card", "paid for", [] { return BuyProduct("vaziza_dev_sale_299"); }},
    {"GiftOfTheCard", "was on the card",
     []() -> Task<> { co_await ShopManager::Instance()->ClaimPaymentCardAsync("frog"); },
     [] { return BuyProduct("vaziza_dev_sale_299"); }},
    {"Selling", "sold it", []() -> Task<> {
       // Prepare has put this bar into the account; without it there would be nothing to sell.
       co_await ShopManager::Instance()->SellItems({Thing("gold-bar-500", GameItemType::Furniture)});
     }},
    {"Wheel", "was on the wheel", []() -> Task<> {
       co_await DailyRewardsManager::Instance()->SpinLuckyWheel(fbs::shop::LuckyWheelSpinType::FreeSpin);
     }},
    {"GiftOfTheDay", "gift of the day", []() -> Task<> {
       const auto gifts = co_await DailyRewardsManager::Instance()->GetDailyVideoRewardList();
       co_await DailyRewardsManager::Instance()->ClaimDailyVideoReward(gifts->Rewards.front());
     }},
    {"Spins", "spun", []() -> Task<> {
       // The price goes along with the request: ten times the machine's first cost. The machine
       // must have been loaded by Prepare.
       const auto price = machine->Costs.front().MultipliedBy(10);
       co_await GachaManager::Instance()->RequestSpinGachaAsync(machine->Id, {.Spins = 10, .Cost = price}, {}, true);
     }},
    {"Tip", "tipped", []() -> Task<> {
       // AnotherTipIsGivenToo sends the same tip with another amount, so the 30 here must stay
       // different from the 70 there.
       const auto gold = Thing("Gold", GameItemType::Gold, 30);
       co_await TipManager::Instance()->SendTipAsync({.TipJarId = "jar", .RoomId = "room", .Item = gold, .ReceivedValue = gold});
     }},
    {"Room", "rented a room", []() -> Task<> {
       co_await WorldDirectoryManager::Instance()->CreateOwnedRoomAsync(
           {.WorldId = "harbour", .Title = "Mine", .Language = "en", .MaxUsers = 10, .Access = {.All = true}, .Price = 50});
     }},
    {"Tier", "reached a tier", []() -> Task<> {
       // The season may arrive some time after signing in, and there is no tier to claim before.
       const auto season = co_await WaitForSeason();
       co_await SeasonPassManager::Instance()->ClaimSeasonTierAsync(season->TierAt(0, 0));
     }},
    {"Tiers", "bought tiers", []() -> Task<> {
       co_await WaitForSeason();
       co_await SeasonPassManager::Instance()->PurchaseTierAsync(3);
     }},
    {"Request", "did what was asked", []() -> Task<> {
       const auto season = co_await WaitForSeason();
       const auto requests = co_await SeasonPassManager::Instance()->GetSeasonRequestsAsync(season->Id);
       const auto quest = requests.StoryQuests->Quests.front();
       co_await SeasonPassManager::Instance()->ClaimSeasonQuestAsync(quest, SeasonQuestType::Story);
     }},
};

struct SpendingTest : ShopFixture {
  Loopback::Account* account = nullptr;
  // Everything tapped since the last Settle or restart. Settle waits for all of it.
  std::vector<Ref<AsyncContext>> taps;

  // Ends with both sides equal and no payment noted, so whatever differs afterwards comes from the
  // way under test. It replaces account; who still needs the old one must keep the pointer.
  void Prepare(Task<> (*before)() = nullptr) {
    account = &SignInAnew();
    server.Exclusively([&] {
      Exchange(*account, "saved", {.gets = {{GameItemType::Furniture, 1, "gold-bar-500"}, {GameItemType::Container, 1, "box-lunch"}}});
    });
    // The things were written straight into the server's books, so the client has to ask for them.
    InventoryManager::Instance()->Reload();
    if (before) {
      Async::Run(before);
      // Waits for the store and for the manager: a payment may be completed while the purchase is
      // still being worked on.
      EXPECT_TRUE(Reaches([&] { return !paid.empty() && !ShopManager::Instance()->PurchaseInProgress(); }, account->username));
    }
    EXPECT_TRUE(Reaches([&] { return AreBooksEqual(*account); }, account->username)) << Differences(*account);
    // A payment made by before is booked under another reason. If it stayed in the set, Settle
    // would wait for an entry of this way that need not come.
    paid.clear();
    if (!machine) Do([]() -> Task<> { machine = co_await GachaManager::Instance()->GetGachaAsync("cloakroom"); });
  }
  void Tap(const Way& way) { taps.push_back(Async::Run(way.spend)); }
  void StartAgain() {  // after it was killed
    // The taps belong to the program that ends here, so they are cancelled before its managers are
    // unloaded.
    for (auto& tap : taps) AsyncContext::Cancel(tap);
    taps.clear();
    EndProgram();
    StartProgram();
  }
  // Equal books alone are not enough: they are also equal before anything has happened. So each
  // tap must be over, no purchase open, and each payment at the store must have its entry. For
  // ways that don't use the store the last condition holds with 0 entries, so the result may be 0
  // and the caller has to judge it.
  int Settle(const Way& way) {  // until nothing is on its way any more; says how often it has happened
    auto isSettled = [&] {
      const bool isOver = std::ranges::all_of(taps, &AsyncContext::IsCompleted);
      return isOver && !ShopManager::Instance()->PurchaseInProgress() && AreBooksEqual(*account) &&
             CountEntries(*account, way.reason) >= static_cast<int>(paid.size());
    };
    EXPECT_TRUE(Reaches(isSettled, account->username)) << Differences(*account);
    taps.clear();
    return CountEntries(*account, way.reason);
  }
  // Both taps come before a single frame has run in between, so the second meets the first one
  // unfinished. One entry is right all the same.
  size_t SpendInPeace(const Way& way) {  // and says how much the server has said meanwhile
    Prepare(way.before);
    const size_t before = relay.Said();
    Tap(way);
    Tap(way);  // twice, as people do
    EXPECT_EQ(Settle(way), 1);
    return relay.Said() - before;
  }
  // Breaks the way once the server has said as many bytes as point tells, either by cutting the
  // line or by ending the program. Afterwards it must have happened once or not at all, and in the
  // latter case one more tap must do it.
  void SpendAndBreak(const Way& way, size_t point, bool isKilled) {
    Prepare(way.before);
    const size_t start = relay.Said();
    // Set before the tap, so that a point of 0 lets nothing of the answer through.
    if (!isKilled) relay.CutAfter(point);
    Tap(way);
    if (isKilled) {
      // Also stops when the tap is over, since an answer may be shorter this time than when it was
      // measured. With a point of 0 the program ends right away.
      frames.RunUntil([&] { return relay.Said() - start >= point || taps.front()->IsCompleted(); });
      StartAgain();
      Enter(account->username);
    }
    const int count = Settle(way);
    // The new attempt has to run over a whole line, or it would prove nothing.
    relay.CutAfter(SIZE_MAX);
    if (count == 0) Tap(way);  // the user sees it, and tries again
    // If the first attempt did count, no tap was added, and this shows that nothing has followed
    // it.
    EXPECT_EQ(Settle(way), 1);
    // Errors are to be expected after a break; they are taken away so that the next round starts
    // without them.
    frames.TakeErrors();
  }
};

}  // namespace

// Whatever breaks, and wherever: nobody pays twice, or for nothing, and both sides know the same.
TEST_F(SpendingTest, HappensOnceWhateverBreaks) {
  for (auto& way : ways) {
    SCOPED_TRACE(way.name);
    // This run is not measured. The client may keep what it loads here, so the second run says how
    // much is spoken in the breaking runs, which come later too.
    SpendInPeace(way);
    const size_t most = SpendInPeace(way);  // with what is known by now
    // If 1000 bytes were said, the breaks come after 0, 500 and 999: before any answer, in the
    // middle, and just before the last byte.
    for (const size_t point : {size_t(0), most / 2, most - 1}) {
      for (const bool isKilled : {false, true}) {
        SCOPED_TRACE(fmt::format("{} after {} of {} bytes", isKilled ? "killed" : "cut", point, most));
        SpendAndBreak(way, point, isKilled);
      }
    }
  }
}

TEST_F(SpendingTest, CountsWhenTheAnswerComesTooLate) {
  const Way box{"Box", "opened a box", []() -> Task<> {
                  co_await Module::Get<IContainers>().UseContainerAsync(Thing("box-lunch", GameItemType::Container));
                }};
  for (auto& way : {ways[0], box}) {
    SCOPED_TRACE(way.name);
    Prepare();
    // The client has to end the tap while its answer is still under way. The lateness is lifted
    // afterwards, so Settle can find out what really happened.
    server.SetLateness([] { return 35; });
    Tap(way);
    EXPECT_TRUE(Reaches([&] { return taps.front()->IsCompleted(); }, account->username));
    server.SetLateness(nullptr);
    EXPECT_EQ(Settle(way), 1);
    frames.TakeErrors();
  }
}

TEST_F(SpendingTest, WhatIsLeftIsKnownThoughNobodyAnswers) {
  Prepare();
  // The counter lives in the lambda: the first answer never comes, the later ones come at once. So
  // the purchase is booked, and the client must learn of it by asking for something else.
  server.SetLateness([asked = 0]() mutable { return asked++ == 0 ? INFINITY : 0; });
  Tap(ways[0]);
  EXPECT_TRUE(Reaches([&] { return taps.front()->IsCompleted(); }, account->username));
  EXPECT_EQ(Settle(ways[0]), 1);
  server.SetLateness(nullptr);
  frames.TakeErrors();
}

TEST_F(SpendingTest, WhatAnAnswerLeavesOutIsLookedUp) {
  const Way box{"Box", "opened a box", []() -> Task<> {
                  co_await Module::Get<IContainers>().UseContainerAsync(Thing("box-lunch", GameItemType::Container));
                }};
  // A string_view makes the search compare the letters; two const char* would be compared by
  // address.
  const auto& wheel = *std::ranges::find(ways, std::string_view("Wheel"), &Way::name);
  const std::pair<const char*, const Way*> answers[] = {{"SpinLuckyWheelResponse.won_reward", &wheel},
                                                        {"BuyItemResponse.item", &ways[0]},
                                                        {"UseContainerResponse.rewards", &box}};
  for (auto& [field, way] : answers) {
    SCOPED_TRACE(field);
    Prepare();
    Loopback::Talk(server, {.without = {field}});
    Tap(*way);
    EXPECT_EQ(Settle(*way), 1);
    Loopback::Talk(server, {});
    // A missing prize of the wheel has to be reported as an error, whereas the other two answers
    // are completed without one. In all three cases the thing has happened once.
    EXPECT_EQ(frames.TakeErrors().empty(), way != &wheel);
  }
}

// A tip leaves nothing in the user's hands that would prove it has arrived, so the client must
// find out before it dares to send it again.
TEST_F(SpendingTest, ATipThatNobodyAnswersIsGivenOnce) {
  const auto& tip = *std::ranges::find(ways, std::string_view("Tip"), &Way::name);
  const std::pair<const char*, std::function<double()>> habits[] = {
      {"all late", [] { return 35; }},
      {"one lost", [asked = 0]() mutable { return asked++ == 0 ? INFINITY : 0; }},
      {"all lost", [] { return INFINITY; }}};
  for (auto& [name, habit] : habits) {
    SCOPED_TRACE(name);
    Prepare();
    server.SetLateness(habit);
    Tap(tip);
    EXPECT_TRUE(Reaches([&] { return taps.front()->IsCompleted(); }, account->username));
    server.SetLateness(nullptr);
    // Looked at before Settle, so these are the errors of the tap itself. If all answers are lost,
    // the user is told of a failure although the server has booked the tip.
    const bool isTold = frames.TakeErrors().empty();
    EXPECT_EQ(isTold, name != std::string_view("all lost"));
    EXPECT_EQ(Settle(tip), 1);
    // The same tip once more must be recognised as the one already given, so the count stays at 1.
    if (!isTold) Tap(tip);  // the user tries again
    EXPECT_EQ(Settle(tip), 1);
    frames.TakeErrors();
  }
}

TEST_F(SpendingTest, ATipIsNotGivenAgainAsLongAsNobodyTellsWhetherItArrived) {
  const auto& tip = *std::ranges::find(ways, std::string_view("Tip"), &Way::name);
  Prepare();
  // In the first round the tip itself gets no answer either; in the second it does, but inventory
  // and sales stay silent. The books must show one tip after both.
  for (const bool isAnswered : {false, true}) {
    std::vector<std::string> silent{"GetInventoryRequest", "SellItemsRequest"};
    if (!isAnswered) silent.push_back("SendTipRequest");
    server.LeaveUnanswered(silent);
    Tap(tip);
    // The taps pile up here, as Settle is not called between the rounds, so the newest one is at
    // the back.
    EXPECT_TRUE(Reaches([&] { return taps.back()->IsCompleted(); }, account->username));
    EXPECT_EQ(CountEntries(*account, tip.reason), 1);
  }
  server.LeaveUnanswered({});
  // Now everything is answered again, and this tap must still not add a second tip.
  Tap(tip);
  EXPECT_EQ(Settle(tip), 1);
  frames.TakeErrors();
}

TEST_F(SpendingTest, AnotherTipIsGivenToo) {
  const Way more{"More", "tipped", []() -> Task<> {
                   const auto gold = Thing("Gold", GameItemType::Gold, 70);
                   co_await TipManager::Instance()->SendTipAsync({.TipJarId = "jar", .RoomId = "room", .Item = gold, .ReceivedValue = gold});
                 }};
  Prepare();
  Tap(*std::ranges::find(ways, std::string_view("Tip"), &Way::name));
  Tap(more);
  // Jar and room are the same, and the first tip is still under way, yet another amount makes it
  // another tip. Both are booked as "tipped", hence 2.
  EXPECT_EQ(Settle(more), 2);
}

TEST_F(SpendingTest, AnOfferMayCostWhatItsFirstThingDoes) {
  namespace shop = fbs::networking::socket::shop;
  Prepare();
  // The offer is sent with a reward but without a price. In FlatBuffers nested parts must be
  // finished before the table that holds them is begun, so everything is built from the inside
  // out.
  server.Answer([](Loopback::Call& call, const shop::GetItemCollectionRequest&) {
    auto& out = call.out;
    const std::vector things{fbs::item::CreateGameItem(out, call.Text("hat-crown"), GameItemType::Clothing, 1)};
    const auto rewards = out.CreateVector(things);
    fbs::shop::ItemCollectionSectionOfferBuilder offer(out);
    offer.add_rewards(rewards);
    const std::vector offers{offer.Finish()};
    const auto all = out.CreateVector(offers);
    const std::vector sections{fbs::shop::CreateItemCollectionSection(out, 0, all)};
    const auto list = out.CreateVector(sections);
    fbs::shop::ItemCollectionBuilder collection(out);
    collection.add_sections(list);
    return shop::CreateGetItemCollectionResponse(out, collection.Finish());
  });
  Do([]() -> Task<> {
    const auto collection = co_await ShopCatalogue::Instance()->GetItemCollectionAsync("crowns");
    const auto price = collection->FindOffer(0, 0)->Price();
    EXPECT_TRUE(price && price->Amount > 0) << "servers need not have described it";
  });
}

TEST_F(SpendingTest, BarsAreWorthWhatStandsOnThem) {
  Prepare();
  const auto gold = [] { return InventoryManager::Instance()->GetItemCount(ItemKey::Make(CurrencyCost::OneGold)); };
  const int before = gold();
  Do([]() -> Task<> {
    const auto shop = co_await ShopManager::Instance()->GetCashShop();
    co_await ShopManager::Instance()->SellGoldBars({shop->GoldBarOffers.front().Item});
  });
  // The client's own count is compared before and after, so the 100'000 from signing in don't
  // matter.
  EXPECT_EQ(gold() - before, 500);
}

// The browser opens the page, and the user pays there: the servers push what that brings, whatever becomes of the
// program meanwhile.
TEST_F(SpendingTest, WhatIsPaidOnTheWebComesOnce) {
  // After the purchase has been handed to the browser, the test plays the browser itself: it gets
  // a login token through the session and then loads the page by plain HTTP, where the payment
  // happens.
  const Way web{"web", "paid for", []() -> Task<> {
                  const Shop::PaymentMethod method{.MethodType = Shop::PaymentMethod::Kind::PaymentMethodWeb,
                                                   .RemotePath = "buy/vaziza_9.99"};
                  co_await ShopManager::Instance()->MakePurchase(std::make_shared<Shop::PaymentMethod>(method), "", {}, "");
                  const auto token = co_await WebPageManager::CreateLoginToken("/buy/vaziza_9.99");
                  const auto page = RemoteEnvironment::Current->WebUrl() + "vaziza.example/account/token?token=" + token;
                  co_await HttpManager::SendWebRequestAsync(Engine::HttpRequest(page));
                }};
  for (const size_t point : {size_t(0), size_t(300), size_t(100'000)}) {
    for (const bool isKilled : {false, true}) {
      SCOPED_TRACE(fmt::format("{} after {} bytes", isKilled ? "killed" : "cut", point));
      Prepare();
      if (!isKilled) relay.CutAfter(point);
      Tap(web);
      EXPECT_TRUE(Reaches([&] { return taps.front()->IsCompleted(); }, account->username));
      if (isKilled) StartAgain(), Enter(account->username);
      // No store takes part, so paid stays empty and Settle would be content with 0 entries. The
      // entry has to be awaited first.
      EXPECT_TRUE(Reaches([&] { return CountEntries(*account, web.reason) > 0; }, account->username));
      relay.CutAfter(SIZE_MAX);
      EXPECT_EQ(Settle(web), 1);
      frames.TakeErrors();
    }
  }
}

// It says it twice, or late, or to the next run of the program, when somebody else has signed in.
TEST_F(SpendingTest, StoresMayHandOverAsTheyLike) {
  const Way gold{"gold", "paid for", [] { return BuyProduct("vaziza_9.99"); }};
  for (const auto own : {TestStore::Habit::Twice, TestStore::Habit::Late, TestStore::Habit::NextRun}) {
    SCOPED_TRACE(NameOf(own));
    habit = own;
    // The habit reaches the store when the program starts, so it needs a restart.
    StartAgain();
    Prepare();
    // Prepare will put somebody else into account.
    const auto payer = account;
    hasAsked = false;
    Tap(gold);
    // The purchase must have reached the store before the user changes; otherwise there would be
    // nothing to hand over.
    EXPECT_TRUE(frames.RunUntil([&] { return hasAsked; }));
    if (own != TestStore::Habit::Twice) {
      Prepare();  // somebody else
      if (own == TestStore::Habit::NextRun) StartAgain(), Enter(account->username);
      EXPECT_TRUE(Reaches([&] { return paid.size() == 1; }, account->username));
      frames.Run(10);
      // The store has handed over while the wrong user is signed in. That user must not get it,
      // and ten more frames give a wrong booking the time to show.
      EXPECT_EQ(CountEntries(*account, gold.reason), 0);
      account = payer;
      Enter(payer->username);
    }
    // For Late and NextRun this is the payment already noted while the other user was there. For
    // Twice the set makes one of two.
    EXPECT_TRUE(Reaches([&] { return paid.size() == 1; }, payer->username));
    EXPECT_EQ(Settle(gold), 1);
    StartAgain();  // it is confirmed, and does not come again
    paid.clear();
    frames.Run(10);
    EXPECT_TRUE(paid.empty());
    frames.TakeErrors();
  }
}

}  // namespace Vaziza
