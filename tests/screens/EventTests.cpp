#include <gtest/gtest.h>

#include "items/GameItem.h"
#include "progress/EventWallet.h"
#include "progress/IEventManager.h"
#include "screens/room/events/DonateResult.h"
#include "screens/room/widgets/UIEventHudHead.h"
#include "social/User.h"
#include "support/Frames.h"
#include "support/LoadedModules.h"
#include "support/Wire.h"
#include "ui/TouchTest.h"
#include "ui/texts/UILabel.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza {

using EventHeadTest = UI::TouchTest;

TEST(Events, DonationsTellWhoAsksForWhatNext) {
  namespace donate = fbs::networking::socket::events::donate;
  flatbuffers::FlatBufferBuilder out;
  const auto order = fbs::events::donate::CreateDonateOrder(out, out.CreateString("lamp"), 3, 40, 1, 7);
  donate::DonateResponseBuilder response(out);
  response.add_tickets_won(40);
  response.add_tickets(120);
  response.add_next_order(order);
  out.Finish(response.Finish());
  const auto result = DonateResult::Read(*flatbuffers::GetRoot<donate::DonateResponse>(out.GetBufferPointer()));
  EXPECT_TRUE(result.ActionRewards.empty());
  EXPECT_EQ(result.Tickets, 120);
  ASSERT_TRUE(result.NextOrder);
  EXPECT_EQ(result.NextOrder->CollectibleId, "lamp");
  EXPECT_EQ(result.NextOrder->Amount, 3);
  EXPECT_EQ(result.NextOrder->Level, 7);
  EXPECT_FALSE(result.NextOrder->ExpiresAt);
  EXPECT_FALSE(result.BonusBotNextOrder);
  EXPECT_FALSE(result.BonusBot);
  EXPECT_FALSE(result.NextBot);
}

TEST(Events, EnergyComesBackByItself) {
  using namespace std::chrono_literals;
  Frames frames;
  const Events::EventEnergy energy(*Wire([](auto& out) { return fbs::events::CreateEnergy(out, 3, 100, 5, 600); }));
  const auto begin = frames.clock.UtcNow();
  const std::tuple<int, int, int> cases[] = {{0, 3, 100}, {100, 3, 100}, {101, 4, 700}, {701, 5, 1300}, {9999, 5, 1300}};
  for (auto& [time, amount, next] : cases) {
    frames.clock.Advance(time - (frames.clock.UtcNow() - begin) / 1s);
    EXPECT_EQ(energy.Amount(), amount) << time;
    EXPECT_EQ((energy.NextIncrementAt() - begin) / 1s, next) << time;
  }
}

namespace {

struct RunningEvent final : ModuleOf<RunningEvent, Events::IEventManager> {
  std::optional<Event> ActiveEvent() const override { return event; }
  Ref<const Events::EventWallet> Wallet() const override { return wallet; }
  static inline std::optional<Event> event;
  static inline Ref<const Events::EventWallet> wallet;
};
MODULE_CLASS(RunningEvent)

}  // namespace

TEST_F(EventHeadTest, TellsOfTheRunningEvent) {
  LoadedModules<RunningEvent> modules{frames};
  User::SetLocal(std::make_shared<User>("mika", "Mika"));
  const auto head = UI::UIView::Instantiate<UI::UIEventHudHead>();
  root.Add(head);
  frames.Run(3);
  const auto disc = head->Q("_head");
  EXPECT_FALSE(disc->IsDisplayed());
  RunningEvent::event = {.EndsAt = frames.clock.UtcNow() + std::chrono::hours(2)};
  RunningEvent::wallet = std::make_shared<Events::EventWallet>(*Wire([](auto& out) {
    return fbs::events::CreateEventWallet(out, 7, fbs::events::CreateEnergy(out, 3, 100, 5, 600));
  }));
  std::set<std::string> texts;
  for (int i = 0; i < 10; ++i) {
    frames.Run(60);
    texts.insert(std::string(head->Q<UI::UILabel>("_additionalTextLabel")->Text()));
  }
  EXPECT_TRUE(disc->IsDisplayed());
  EXPECT_TRUE(texts.contains("3/5"));
  EXPECT_GT(texts.size(), 1u);  // when there is more
  User::SetLocal(nullptr);
}

}  // namespace Vaziza
