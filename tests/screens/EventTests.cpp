#include <gtest/gtest.h>

#include "items/GameItem.h"
#include "screens/room/events/DonateResult.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza {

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

}  // namespace Vaziza
