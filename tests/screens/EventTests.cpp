/*
 * Feeds hand-built FlatBuffers messages to the event types and checks what they make of them, from
 * the next order after a donation to energy that refills with the clock.
 */
#include <gtest/gtest.h>

#include "events/EventWallet.h"
#include "items/GameItem.h"
#include "events/DonateResult.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza {

TEST(Events, DonationsTellWhoAsksForWhatNext) {
  namespace donate = fbs::networking::socket::events::donate;
  flatbuffers::FlatBufferBuilder out;
  // The order is finished before the response is begun, because FlatBuffers does not allow one
  // table to be built inside another.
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
  // What the message leaves out must arrive as absent, not as an empty order or a bot without a
  // name.
  EXPECT_FALSE(result.NextOrder->ExpiresAt);
  EXPECT_FALSE(result.BonusBotNextOrder);
  EXPECT_FALSE(result.BonusBot);
  EXPECT_FALSE(result.NextBot);
}

TEST(Events, EnergyComesBackByItself) {
  ManualClock clock;
  // These start with 2, 2 and 7 of at most 5, and the first increase is due after 10 seconds. The
  // clock is already replaced here, so they count from its time.
  Clock::SetCurrent(&clock);
  auto energy = [](uint16_t amount, uint16_t secondsPerIncrease) {
    flatbuffers::FlatBufferBuilder out;
    out.Finish(fbs::events::CreateEnergy(out, amount, 10, 5, secondsPerIncrease));
    return Events::Energy(*flatbuffers::GetRoot<fbs::events::Energy>(out.GetBufferPointer()));
  };
  const auto slow = energy(2, 100), atOnce = energy(2, 0), tooMuch = energy(7, 100);
  const auto start = clock.UtcNow();
  // The seconds add up: 10, 11, 110, 111 and 1111 after the start. An increase counts once its
  // time has passed, so at exactly 10 there are still 2, and at 11 there are 3. At the maximum of
  // 5 the next time stays at 310.
  const std::tuple<int, int, int> cases[] = {{10, 2, 10}, {1, 3, 110}, {99, 3, 110}, {1, 4, 210}, {1000, 5, 310}};
  for (auto& [seconds, amount, next] : cases) {  // later, so much, and more at that time
    clock.Advance(seconds);
    EXPECT_EQ(slow.Amount(), amount);
    EXPECT_EQ(slow.NextIncrementAt(), start + std::chrono::seconds(next));
  }
  EXPECT_EQ(atOnce.Amount(), 5);
  // An amount above the maximum is neither cut down nor increased.
  EXPECT_EQ(tooMuch.Amount(), 7);
  // The clock lives on this test's stack and must not stay the current one.
  Clock::SetCurrent(nullptr);
}

}  // namespace Vaziza
