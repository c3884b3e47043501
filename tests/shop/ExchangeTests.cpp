/*
 * Plays trades, market sales and gifts between two accounts on a loopback server: one uses the
 * real client, the other speaks to the server in bare requests. Meet has to come first in a test
 * of the fixture, as it makes both accounts, fills their inventories and waits until the client
 * shows what the server holds. Tests then mix steps of both sides and compare the client's books
 * with the server's. The last test does so at random, and checks after each round that the sum of
 * goods is what it was.
 */
#include <random>

#include "items/IContainers.h"
#include "shop/ShopFixture.h"
#include "shop/Showcase.h"
#include "shop/market/MarketplaceManager.h"
#include "social/User.h"
#include "social/inbox/TradeStep.h"
#include "social/inbox/Trades.h"

namespace Vaziza {

namespace {

namespace inbox = fbs::networking::socket::inbox;
namespace market = fbs::networking::socket::shop::marketplace;
using Loopback::Account;
using Loopback::Call;
using Loopback::Goods;
using State = fbs::inbox::TraderState;
using Items = std::vector<std::pair<std::string, int>>;  // furniture

Ref<const GameItem> Piece(const std::string& id, int amount = 1) {
  return std::make_shared<GameItem>(GameItem{.Id = id, .Type = GameItemType::Furniture, .Amount = amount});
}

flatbuffers::Offset<fbs::item::GameItem> Write(Call& call, const std::string& id, int amount = 1) {
  // The string comes first, as FlatBuffers cannot write one while a table is being built.
  const auto name = call.Text(id);
  fbs::item::GameItemBuilder item(call.out);
  item.add_id(name);
  item.add_type(GameItemType::Furniture);
  item.add_amount(amount);
  return item.Finish();
}

// Somebody sits at the client, and the other one somewhere else.
struct ExchangeTest : ShopFixture {
  Account *mine = nullptr, *other = nullptr;

  void Meet() {
    server.AddAccount("other", Password);
    other = server.FindAccount(&Account::username, "other");
    mine = &SignInAnew();
    server.Exclusively([&] {
      for (auto* account : {mine, other}) {
        Exchange(*account, "saved", {.gets = {{Goods::Type::Furniture, 3, "piano"}, {Goods::Type::Furniture, 2, "clock"},
                                              {Goods::Type::Furniture, 1, "globe"}, {Goods::Type::Container, 3, "gift-ribbon"}}});
      }
      Exchange(*other, "saved", {.gets = {{Goods::Type::Gold, 100'000}}});
    });
    InventoryManager::Instance()->Reload();
    EXPECT_TRUE(Reaches([&] { return AreBooksEqual(*mine); }, mine->username)) << Differences(*mine);
  }
  // Adds up both accounts and what is on the way. Goods on the way are in neither account, and
  // without them a move that has not ended would look like a loss.
  Holdings Everything() {
    Holdings all = OnTheServer(*mine);
    for (auto& [name, count] : OnTheServer(*other)) all[name] += count;
    server.Exclusively([&] {
      for (auto& goods : town->OnTheWay()) Add(all, goods.type, goods.id, goods.amount);
    });
    return all;
  }

  // --- What the other one does

  void Say(State state) {
    server.Do(*other, [&](Call& call) { return inbox::CreateSetTraderStateRequest(call.out, call.Text(mine->id), state); });
  }
  void Offer(const Items& items) { Offer(*other, *mine, items); }
  void Offer(Account& who, const Account& to, const Items& items) {
    server.Do(who, [&](Call& call) {
      std::vector<flatbuffers::Offset<fbs::item::GameItem>> offers;
      for (auto& [id, amount] : items) offers.push_back(Write(call, id, amount));
      const auto partner = call.Text(to.id);
      return inbox::CreateSetTradeOfferRequest(call.out, partner, call.out.CreateVector(offers));
    });
  }

  // --- And here

  ITrades& trades = Module::Get<ITrades>();
  // Both need a running trade, as Find gives null once it is over.
  const Trade::Side& Mine() { return trades.Find(other->id)->LocalSide(other->id); }
  const Trade::Side& Theirs() { return trades.Find(other->id)->SideOf(other->id); }
};

}  // namespace

TEST(TradeStep, FollowsFromBothStates) {
  using enum TradeStep;
  // Rows are the local side's state and columns the other's, in the order of the enum. With mine
  // at 1 and theirs at 0 the step is Unlock, as there is nothing to confirm yet; with theirs at 1
  // it is Confirm. Only 3 and 3 make Done.
  const TradeStep steps[4][4] = {{Lock, Lock, Lock, Lock},
                                 {Unlock, Confirm, Confirm, Unlock},
                                 {WaitingToConfirm, WaitingToConfirm, Collect, Collect},
                                 {WaitingToCollect, WaitingToCollect, WaitingToCollect, Done}};
  for (int mine = 0; mine < 4; ++mine) {
    for (int theirs = 0; theirs < 4; ++theirs) EXPECT_EQ(StepOf(State(mine), State(theirs)), steps[mine][theirs]);
  }
}

// Both see the same, and what they agreed to is what changes hands.
TEST_F(ExchangeTest, LateAgreementsToOlderOffersCountForNothing) {
  Meet();
  Do([&] { return trades.Start(other->id); });
  Do([&] { return trades.SetOffered(other->id, Piece("piano"), 2); });
  Offer({{"clock", 2}, {"globe", 1}});
  Say(State::Locked);
  Do([&] { return trades.SetState(other->id, State::Locked); });
  ASSERT_EQ(StepOf(Mine().State, Theirs().State), TradeStep::Confirm);
  ASSERT_EQ(Theirs().Offers.size(), 2u);

  // The globe goes while the agreement is on its way.
  Say(State::NONE);
  Offer({{"clock", 2}});
  Say(State::Locked);
  // This accepts the offer that still had the globe, so it must not count as a yes to the clocks
  // alone.
  Do([&] { return trades.SetState(other->id, State::Accepted); });
  EXPECT_LT(Mine().State, State::Accepted);
  EXPECT_EQ(Theirs().Offers.size(), 1u);
  Say(State::Accepted);
  Say(State::Collected);
  EXPECT_LT(Theirs().State, State::Collected);

  Say(State::Locked);
  Do([&] { return trades.SetState(other->id, State::Locked); });
  Do([&] { return trades.SetState(other->id, State::Accepted); });
  Say(State::Accepted);
  EXPECT_TRUE(frames.RunUntil([&] { return Theirs().State == State::Accepted; }));
  Do([&] { return trades.SetState(other->id, State::Collected); });
  Say(State::Collected);
  EXPECT_TRUE(frames.RunUntil([&] { return !trades.Find(other->id); }));
  EXPECT_TRUE(AreBooksEqual(*mine)) << Differences(*mine);
  // Two clocks from the start and two from the trade; for the other one, three pianos and two.
  EXPECT_EQ(OnTheServer(*mine)["Furniture clock"], 2 + 2);
  EXPECT_EQ(OnTheServer(*other)["Furniture piano"], 3 + 2);
  frames.TakeErrors();
}

TEST_F(ExchangeTest, ATradeIsKnownAgainThoughTheNextSessionBeginsBadly) {
  Meet();
  Do([&] { return trades.Start(other->id); });
  server.SetLateness([] { return -1; });  // refuses all
  Signal::Dispatch(Signals::SessionBegin{});
  EXPECT_FALSE(trades.Find(other->id)) << "nobody has told what came of it";
  // Requests are refused during these frames, so the client has to ask again later by itself: the
  // test does not start the trade a second time.
  frames.Run(60);
  server.SetLateness(nullptr);
  EXPECT_TRUE(frames.RunUntil([&] { return trades.Find(other->id) != nullptr; }));
  frames.TakeErrors();
}

TEST_F(ExchangeTest, GoodsAreLookedForWhenTheOtherOneLeaves) {
  Meet();
  Do([&] { return trades.Start(other->id); });
  Do([&] { return trades.SetOffered(other->id, Piece("piano"), 1); });
  std::atomic asked = 0;
  server.Watch([&](Call&, const fbs::networking::socket::user::GetInventoryRequest&) { ++asked; });
  // An empty answer says that there is no trade any more. It is set before the event, which makes
  // the client ask. The piano that was offered may now be anywhere, so the inventory has to be
  // loaded again.
  server.Answer([](Call& call, const inbox::GetTradeRequest&) { return inbox::CreateGetTradeResponse(call.out); });
  server.Push([](Call& call) { return inbox::CreateTradeUpdateEventV2(call.out); });
  EXPECT_TRUE(frames.RunUntil([&] { return asked > 0; }));
  EXPECT_FALSE(trades.Find(other->id));
}

TEST_F(ExchangeTest, GoodsThatAnotherDeviceOffersAreTakenOutOnce) {
  Meet();
  Do([&] { return trades.Start(other->id); });
  Offer(*mine, *other, {{"piano", 1}});
  EXPECT_TRUE(frames.RunUntil([&] { return Mine().Offers.size() == 1; }));
  // A reload must not take the offered piano off a second time.
  InventoryManager::Instance()->Reload();  // servers say that it has changed
  EXPECT_TRUE(Reaches([&] { return AreBooksEqual(*mine); }, mine->username)) << Differences(*mine);
  Do([&] { return trades.SetOffered(other->id, Piece("clock"), 1); });
  EXPECT_EQ(Mine().Offers.size(), 2u);
  EXPECT_TRUE(AreBooksEqual(*mine)) << Differences(*mine);
}

TEST_F(ExchangeTest, NothingOfItIsLeftForTheNextUser) {
  Meet();
  const auto piano = Piece("piano");
  Do([&] { return trades.Start(other->id); });
  Do([&] { return ChangeShowcaseAsync(piano, true); });
  // Both are there before the logout, or the checks after it would prove nothing.
  EXPECT_TRUE(trades.Find(other->id));
  EXPECT_TRUE(IsInShowcase(*piano));
  session->Logout();
  frames.Run(3);
  EXPECT_FALSE(trades.Find(other->id));
  EXPECT_FALSE(IsInShowcase(*piano));
}

// Two people trade, list, buy, withdraw and give, while connections break: each piece is there once, and no gold has
// appeared or gone.
TEST_F(ExchangeTest, NothingAppearsOrGoes) {
  Meet();
  const auto before = Everything();
  // A fixed seed, so the numbers drawn are the same in each run. They are drawn in the loop below
  // and not inside the acts, whose order depends on timing.
  std::mt19937 random(7);
  const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
  const std::string things[] = {"piano", "clock", "globe"};
  // Ids stay in after a sale or withdrawal, so later acts also try listings that are gone.
  std::vector<std::string> sold, bought;  // listings that somebody here has seen, of both
  auto* sales = MarketplaceManager::Instance();

  const auto act = [&](int what, const std::string& thing, int count) -> Task<> {
    const auto id = other->id;
    switch (what) {
      case 0: co_return co_await trades.Start(id);
      case 1: co_return co_await trades.SetOffered(id, Piece(thing), count);
      case 2: co_return co_await trades.SetState(id, State(count));
      case 3: co_return co_await trades.Cancel(id);
      case 4: {
        const auto listing = co_await sales->CreateListingAsync(Piece(thing), {CurrencyCost::CurrencyType::Gold, 5'000});
        sold.push_back(listing->Id);
        break;
      }
      case 5: {
        const auto found = co_await sales->GetListingsAsync({.Item = Piece(thing)}, 0);
        for (auto& listing : found.Listings) {
          if (!listing->Seller || listing->Seller->Id != id) continue;
          // Noted before the purchase ends, so that the other one may withdraw the listing while
          // it is being bought.
          bought.push_back(listing->Id);
          co_await sales->BuyListingAsync(listing);
          break;
        }
        break;
      }
      case 6:
        // The other one buys the last of these. With one or two listings the middle is also the
        // last, so withdrawal and purchase can meet; with three they differ (1 and 2).
        if (!sold.empty()) co_await sales->RemoveListingAsync(sold[sold.size() / 2]);
        break;
      case 7: co_await sales->CollectAllGoldAsync(); break;
      default: {
        const GameItem box{.Id = "gift-ribbon", .Type = GameItemType::Container};
        co_await Module::Get<IContainers>().UseContainerAsync(std::make_shared<GameItem>(box), id);
      }
    }
  };
  const auto actElsewhere = [&](int what, const std::string& thing, int count) {
    const auto send = [&](auto write) { server.Do(*other, write); };
    const auto price = [](Call& call) { return fbs::item::CreateCurrencyCost(call.out, 4'000, fbs::item::CurrencyType::Gold); };
    switch (what) {
      case 0: Offer({{thing, std::max(count, 1)}}); break;
      case 1: Say(State(count)); break;
      case 2: send([&](Call& call) { return inbox::CreateCancelTradeRequest(call.out, call.Text(mine->id)); }); break;
      case 3:
        send([&](Call& call) {
          const auto item = Write(call, thing);
          return market::CreateCreateListingRequest(call.out, item, price(call));
        });
        break;
      case 4:
        if (!sold.empty()) send([&](Call& call) { return market::CreateBuyListingRequest(call.out, call.Text(sold.back())); });
        break;
      case 5:
        if (!bought.empty()) send([&](Call& call) { return market::CreateRemoveListingRequest(call.out, call.Text(bought.back())); });
        break;
      default:
        send([&](Call& call) {
          const auto none = call.out.CreateVectorOfStrings(std::vector<std::string>());
          return market::CreateCollectListingsPaymentRequest(call.out, none, true);
        });
    }
  };

  std::vector<Ref<AsyncContext>> acts;
  for (int round = 0; round < 40; ++round) {
    SCOPED_TRACE(fmt::format("round {}", round));
    // Rounds 2, 5, 8 and so on may lose the connection at a random point, perhaps in the middle of
    // an answer.
    if (round % 3 == 2) relay.CutAfter(static_cast<size_t>(pick(3'000)));
    const bool repeatsAnswer = round % 5 == 1;  // what comes unasked never comes twice
    if (repeatsAnswer) Loopback::Inject(server, "duplicate");
    for (int i = 0; i < 5; ++i) {
      const int what = pick(9), count = pick(4);
      const auto& thing = things[pick(3)];
      // The acts are not awaited here: with 0 to 2 frames between them, several can run at once.
      // Each gets copies, since the loop's variables may be gone before it ends.
      acts.push_back(Async::Run([&act, what, thing, count] { return act(what, thing, count); }));
      const int elsewhere = pick(7);
      // In rounds with repeated answers the other one keeps still, as what they do could reach the
      // client as events, and those must not be doubled. Rounds 11 and 26 are also cut.
      if (!repeatsAnswer) actElsewhere(elsewhere, things[pick(3)], pick(4));
      frames.Run(pick(3));
    }
    // Finished acts are not enough: the client may still have to learn what the server made of
    // them.
    const auto isSettled = [&] { return std::ranges::all_of(acts, &AsyncContext::IsCompleted) && AreBooksEqual(*mine); };
    ASSERT_TRUE(Reaches(isSettled, mine->username)) << Differences(*mine);
    // Lifts a limit that the round did not reach, so that it does not strike in a later one.
    relay.CutAfter(SIZE_MAX);
    acts.clear();
    ASSERT_EQ(Everything(), before);
    const Goods box(Goods::Type::Container, 1, "gift-ribbon");
    // The sum of both accounts does not show who holds a box, so gifts are checked on their own:
    // with two entries in the books, one of the three boxes must be left.
    server.Exclusively([&] { EXPECT_EQ(CountFree(*mine, box), 3 - CountEntries(*mine, "gave it away")); });
    frames.TakeErrors();
  }
}

}  // namespace Vaziza
