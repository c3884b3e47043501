/*
 * Feeds the shop and event trackers with purchases, rewards, spins and room signals, and compares
 * what they log with the expected JSON. RunningEvent and Fairground supply the event and the room
 * that the event tracker asks about, and Journal collects the result. Take empties the journal's
 * events, so each comparison covers what happened since the last one, whereas the revenues add up
 * over a test.
 */
#include "analytics/EventTracker.h"
#include "analytics/Journal.h"
#include "analytics/ShopTracker.h"
#include "commands/Items.h"
#include "core/signals/RoomSignals.h"
#include "device/SettingsStore.h"
#include "engine/scene/Scene.h"
#include "events/IEventManager.h"
#include "items/InventorySignals.h"
#include "rooms/IEventRooms.h"
#include "rooms/RoomInfo.h"
#include "shop/Gacha.h"
#include "shop/ItemCollection.h"
#include "shop/PurchaseIapResult.h"
#include "support/LoadedModules.h"
#include "support/TemporaryFolder.h"
#include "support/Wire.h"
#include "world/Room.h"

namespace Vaziza {

namespace {

using Shop::PaymentMethod;

struct RunningEvent final : ModuleOf<RunningEvent, Events::IEventManager, IEventRooms> {
  std::optional<Events::ActiveEvent> ActiveEventData() const override { return event; }
  // The participation percentage is measured against this: 50 tickets give 0.25.
  int64_t MaxParticipationTierTickets() const override { return 200; }
  // Only a room with this address counts as part of the event, so a test enters or avoids the
  // event through SetAddress.
  bool IsEventRoom(const RoomAddress& address) const override { return address.Value == "fair"; }
  Task<> FetchEventRoomDataAsync(std::string) override { co_return; }
  std::optional<Events::ActiveEvent> event;
};

struct Fairground final : VirtualWorld::Room {
  VirtualWorld::IPlayer* LocalPlayer() const override { return nullptr; }
  std::vector<VirtualWorld::IPlayer*> Players() const override { return {}; }
  void BuildNavigation() override {}
  void UpdateWorldBounds() override {}
  // The info is replaced as a whole, so the same room can be loaded again under another address.
  void SetAddress(std::string code) {
    _info = std::make_shared<RoomInfo>("Room", RoomAddress::OfRoom(std::move(code)), "");
  }
};

struct Trackers : testing::Test {
  // What was told since, one event a line.
  std::string Take() {
    std::string lines;
    for (auto& event : Journal::Instance()->Take()) {
      lines += event.Name + " " + Analytics::WriteJson(event.Properties) + "\n";
    }
    return lines;
  }
  static Ref<GameItem> Item(std::string id, GameItemType type, int amount = 1) {
    auto item = std::make_shared<GameItem>();
    item->Id = std::move(id), item->Type = type, item->Amount = amount;
    return item;
  }

  AsyncFrames frames;
  TemporaryFolder folder;
  SettingsStore settings{folder.path};
  LoadedModules<Journal, RunningEvent, ShopTracker, EventTracker> modules{frames};
};

}  // namespace

TEST_F(Trackers, TellWhatWasPaidAtTheStore) {
  // With an empty result the purchase counts as failed and its price is 0, but the currency still
  // comes from Gained.
  const ShopTracker::StorePurchase refused{.Result = {}, .ProductId = "gold_499", .Gained = {CurrencyType::Gold, 500}};
  ShopTracker::TrackPurchase(refused);
  EXPECT_EQ(Take(),
            R"(Shop_BoughtIAP {"success":false,"iap_id":"gold_499","currency_amount":500,"currency_type":"Gold",)"
            R"("usd_price":0.0,"has_additional_rewards":false,"purchase_platform":"android"})"
            "\n");
  // A refused purchase is logged as an event and never as revenue.
  EXPECT_TRUE(Journal::Instance()->revenues.empty());

  // The amount is in cents: 499 becomes the 4.99 that is checked below.
  const Shop::PurchaseIapResult paid{.Success = true, .UsdAmount = 499};
  const Shop::IAPSaleV2 sale = [] {
    Shop::IAPSaleV2 sale;
    sale.SaleId = "spring", sale.RuleNames = {"new", "idle"};
    return sale;
  }();
  std::vector<std::string> names;
  // The same purchase twice: UA_PurchasedFirstIAP comes in the first round only. The refused
  // purchase above has not used it up.
  for (int i = 0; i < 2; ++i) {
    ShopTracker::TrackPurchase({.Result = paid, .ProductId = "gold_499", .Sale = ToAnalyticsData(sale)});
    for (auto& event : Journal::Instance()->Take()) names.push_back(event.Name);
  }
  EXPECT_EQ(names, (std::vector<std::string>{"Shop_BoughtIAP", "UA_PurchasedIAP", "UA_PurchasedFirstIAP",
                                             "Shop_BoughtIAP", "UA_PurchasedIAP"}));
  ASSERT_EQ(Journal::Instance()->revenues.size(), 2);
  EXPECT_EQ(Journal::Instance()->revenues[0].UsdPrice, 4.99);

  const std::vector<Ref<const GameItem>> items{Item("", GameItemType::Gold, 20), Item("hat", GameItemType::Clothing)};
  // The items are summed up by type and amount, not by id, and the payment method is told as iap
  // without its product.
  ShopTracker::TrackSalePurchase("spring", PaymentMethod::WithProductId("gold_499"), items, 4.99);
  EXPECT_EQ(Take(),
            R"(Shop_BoughtSale {"sale_id":"spring","payment_method":"iap","revenue_amount_in_usd":4.99,)"
            R"("purchased_items":"Gold:20, Clothing:1","purchase_platform":"android"})"
            "\n");
}

TEST_F(Trackers, TellWhatWasBoughtFromACollection) {
  using Shop::ItemCollection;
  auto offer = std::make_shared<Shop::ItemCollectionSectionOffer>();
  offer->Rewards = {Item("hat", GameItemType::Clothing), Item("", GameItemType::Gold, 20)};
  offer->Cost = CurrencyCost{CurrencyType::Gold, 20};
  offer->LimitedStockRemaining = 3, offer->LimitedStockTotal = 9;
  const auto now = frames.clock.UtcNow();
  // The clock stands still as long as no frame runs, so the ages below come out to the second.
  ItemCollection collection{.Id = "beach",
                            .Sections = {{.Offers = {offer}}},
                            .StartTime = now - std::chrono::hours(2),
                            .ExpirationTime = now + std::chrono::minutes(90)};
  // Sells three of the same offer under the given sale type and returns the end of the line, from
  // the price on, where the types differ.
  auto told = [&](fbs::shop::LimitedSaleType type) {
    collection.SaleType = type;
    ShopTracker::TrackItemOfferPurchase(collection, 0, 0, 3);
    const auto line = Take();
    // If the key is missing, find gives npos; the min turns that into the length, so substr
    // returns an empty string instead of throwing.
    return line.substr(std::min(line.find(R"("price_currency")"), line.size()));
  };
  using enum fbs::shop::LimitedSaleType;
  // Three at 20 gold each make 60.
  const std::string price = R"("price_currency":"Gold","unit_price":20,"price":60)";
  EXPECT_EQ(told(None), price + "}\n");
  // The stock is told as the offer holds it, 3 of 9; the purchase of three is not taken off.
  EXPECT_EQ(told(LimitedStockItem), price + R"(,"lsis_stock_remaining":3,"lsis_stock_initial":9})" + "\n");
  // Hours are cut to whole ones: the 90 minutes left are 1 hour, but 5400 seconds.
  EXPECT_EQ(told(LimitedTimeItem), price + R"(,"ltis_age":2,"ltis_age_seconds":7200,"ltis_time_remaining":1,)" +
                                       R"("ltis_time_remaining_seconds":5400})" + "\n");
  // The collection has one section with one offer, so an index of 1 finds nothing, and nothing is
  // logged.
  ShopTracker::TrackItemOfferPurchase(collection, 0, 1, 1);  // gone since
  EXPECT_EQ(Take(), "");
}

TEST_F(Trackers, TellWhatFilmsBring) {
  using enum fbs::networking::socket::notification::InventoryChangeSource;
  // ServerReward is sent along to show that it logs nothing: three signals give two lines.
  for (auto source : {ServerReward, RewardVideo, Offerwall}) {
    Signal::Dispatch(Signals::RewardReceived{{Item("", GameItemType::Gold, 5)}, source});
  }
  EXPECT_EQ(Take(),
            R"(Shop_WatchedAd {"item_type":"Gold","item_count":5,"source":"video_ad"})"
            "\n"
            R"(Shop_WatchedAd {"item_type":"Gold","item_count":5,"source":"offerwall"})"
            "\n");
}

TEST_F(Trackers, TellHowASpinWent) {
  using namespace fbs::shop;
  // FlatBuffers cannot build a table, vector or string inside a table that is still open. So the
  // items, vectors and texts are finished first, then the box, and the gacha comes last.
  auto wire = Wire([](WireBuilder& out) {
    auto item = [&](const char* id, GameItemType type) {
      return fbs::item::CreateGameItem(out, out.Text(id), type, 1);
    };
    auto reward = [&](const char* id, GameItemType type) { return CreateGachaReward(out, item(id, type)); };
    const auto rewards = out->CreateVector(
        std::vector{item("hat", GameItemType::Clothing), item("sofa", GameItemType::Furniture),
                    item("cap", GameItemType::Clothing), item("", GameItemType::Gold)});
    const auto rewardsV2 = out->CreateVector(
        std::vector{reward("hat", GameItemType::Clothing), reward("sofa", GameItemType::Furniture),
                    reward("cap", GameItemType::Clothing), reward("", GameItemType::Gold)});
    const auto unseen = out->CreateVector(std::vector{item("cap", GameItemType::Clothing)});
    // Of these five one remains after reading. Besides the repeated hat, cap is still among the
    // unseen rewards, and elsewhere is no reward of this gacha at all.
    const auto won = out->CreateVector(
        std::vector{out.Text("hat"), out.Text("hat"), out.Text("cap"), out.Text(""), out.Text("elsewhere")});
    auto progress = [&](int count, GachaProgressRewardType type) {
      const auto gold = out->CreateVector(std::vector{item("", GameItemType::Gold)});
      return CreateGachaProgressReward(out, gold, uint16_t(count), type);
    };
    // Two tracks in one list: the first two steps count items won, the other two count spins.
    const auto steps = out->CreateVector(
        std::vector{progress(1, GachaProgressRewardType::ItemCount), progress(2, GachaProgressRewardType::ItemCount),
                    progress(5, GachaProgressRewardType::SpinCount), progress(25, GachaProgressRewardType::SpinCount)});
    BlindboxInfoBuilder box(out);
    box.add_unseen_rewards(unseen);
    const auto boxInfo = box.Finish();
    const auto id = out.Text("hats");
    GachaBuilder gacha(out);
    gacha.add_id(id);
    gacha.add_rewards(rewards);
    gacha.add_rewards_v2(rewardsV2);
    gacha.add_items_won(won);
    gacha.add_progress_rewards_v2(steps);
    gacha.add_total_spin_count(57);
    gacha.add_blindbox_info(boxInfo);
    return gacha.Finish();
  });
  const auto gacha = Shop::Gacha::Read(*wire);
  EXPECT_EQ(gacha->ItemsWon, std::vector<std::string>{"hat"});  // once, and nothing that lies in a box or is money

  using enum fbs::networking::socket::shop::FreeSpinType;
  ShopTracker::TrackGachaSpin({.Gacha = gacha, .SpinCount = 2, .FreeSpinType = GachaFreeSpin}, {}, false);
  const auto line = Take();
  // Of the three rewards that are not gold one is won, hence 0.3333, while num_items_in_grab
  // counts all four. One item reaches the step at 1 but not the one at 2. A spin level of 1 fits a
  // track that begins anew after its last step: 57 less twice 25 is 7, past 5 and short of 25.
  for (auto part : {R"("spin_count":2,"completion_pct":0.3333)", R"("unit_price":1,)", R"("total_price":2,)",
                    R"("limited_time_kompu_live":false)", R"("num_items_in_grab":4,)", R"("items_won":1,)",
                    R"("progress_level":1,"spin_progress_level":1,)", R"("source":"daily_free_spin")"}) {
    // Looks for fragments only, so other properties may change without breaking this; a failure
    // prints the fragment and the whole line.
    EXPECT_NE(line.find(part), std::string::npos) << part << line;
  }
}

TEST_F(Trackers, TellOfAStayAtAnEvent) {
  Engine::Scene scene{"Scene"};
  auto& room = scene.AddNode("room").Add<Fairground>();
  auto& event = RunningEvent::Instance()->event;
  auto& tracker = *EventTracker::Instance();
  event = {"e", "Fair", fbs::events::AnyEvent::donate_DonateEvent};
  room.SetAddress("elsewhere");
  Signal::Dispatch(Signals::RoomLoaded{&room});
  // This room is not part of the event, so these 5 tickets are dropped. They don't turn up in the
  // later stay either, which ends with 12 and not 17.
  tracker.EventActionExecuted(5, {}, 0, 0);
  Signal::Dispatch(Signals::RoomUnloaded{});
  EXPECT_EQ(Take(), "");

  room.SetAddress("fair");
  Signal::Dispatch(Signals::RoomLoaded{&room});
  // Tickets add up over the stay, 5 and 7 to 12. The second call brings no participation count,
  // and the 50 of the first one stays valid.
  tracker.EventActionExecuted(5, 50, 1, 0);
  tracker.EventActionExecuted(7, {}, 0, 1);
  tracker.HalfEnergyUsed();
  // 90 frames of one second are the session_time.
  frames.Run(90, 1);
  // The report still names the event after it is gone, so id, type and name have to be kept from
  // earlier in the stay.
  event = std::nullopt;  // it is over
  Signal::Dispatch(Signals::RoomUnloaded{});
  EXPECT_EQ(Take(),
            R"(Event_FinishedSession {"event_id":"e","event_type":"donate","event_name":"Fair",)"
            R"("num_tickets_collected":12,"num_energy_depleted":2,"session_time":90,"max_energy_used":0,)"
            R"("half_energy_used":1,"double_bonus_collectibles_used":1,"regular_collectibles_used":1,)"
            R"("participation_track_completion_pct":0.25})"
            "\n");
}

}  // namespace Vaziza
