#include <filesystem>

#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventRanks.h"
#include "events/EventWallet.h"
#include "items/GameItem.h"
#include "loopback/Town.h"
#include "net/SessionFixture.h"
#include "support/LoadedModules.h"

namespace Vaziza::Events {

// The manager and the town's event, which keep the same books.
TEST_F(SessionFixture, TheTownHasEvents) {
  const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  server.KnowItems(build / "content/server/items");
  std::optional<Loopback::Town> town(std::in_place, server, build / "content");
  std::optional<LoadedModules<BackpackManager, EventManager>> modules(std::in_place, frames);
  auto& manager = *EventManager::Instance();
  Begin();
  EXPECT_FALSE(manager.ActiveEvent());
  server.Exclusively([&] { town->BeginEvent("style"); });
  ASSERT_TRUE(frames.RunUntil([&] { return manager.ActiveEvent() != nullptr; }));
  const auto id = manager.ActiveEvent()->EventId;
  const auto theme = manager.CurrentTheme();
  ASSERT_TRUE(theme);
  const auto tokens = manager.Wallet()->LuckyTokens;
  const auto boost = theme->Ltb->Current;

  modules->Do([&](auto) -> Task<> {
    const auto info = co_await manager.GetInfoAsync();
    const auto ranks = co_await manager.GetLocalRanksAsync(id, theme->Index);
    EXPECT_EQ(ranks.User->Tickets, info->Tickets);
    EXPECT_EQ(ranks.User->Rank, info->Rank);
    const auto tiers = co_await manager.GetTierRewardsAsync(id, theme->Index, fbs::events::TierType::Participation);
    EXPECT_EQ(tiers.Tickets + tiers.TicketsToNext, tiers.Rewards.back().Min);
    const auto board = co_await manager.GetLeaderboardAsync(id, theme->Index, fbs::events::LeaderboardType::User, 0);
    EXPECT_EQ(board.Ranks.size(), 49u) << "the first page has the ranks 1 to 49";

    co_await manager.BuyBoostAsync(id, theme->Index, 2, false);
    co_await manager.RefillEnergyAsync(id, "energy_refill_max");
    EXPECT_TRUE(co_await manager.StartSuperBoostAsync(id, "stage_bonus_time_1"));
    EXPECT_FALSE(co_await manager.StartSuperBoostAsync(id, "stage_bonus_time_2")) << "one has none";
    const auto& tiersOfChest = info->CrewChestCycle->Tiers;
    const auto ready = std::ranges::find(tiersOfChest, fbs::events::CrewChestTierState::ReadyToClaim, &CrewChestTier::State);
    const auto rewards = co_await manager.ClaimCrewChestTierAsync(id, info->CrewChestCycle->CrewChestId,
                                                                  int(ready - tiersOfChest.begin()));
    EXPECT_EQ(rewards.size(), ready->Rewards.size());
  });
  EXPECT_EQ(manager.Wallet()->LuckyTokens, tokens - 20);
  EXPECT_NEAR(manager.CurrentTheme()->Ltb->Current, boost + 0.2f, 0.001f);
  EXPECT_EQ(manager.Wallet()->Energy.Amount(), manager.Wallet()->Energy.Max());
  EXPECT_TRUE(frames.RunUntil([&] { return manager.IsSuperBoostActive(); }));
  modules.reset();
  session->Disconnect();
  town.reset();
}

}  // namespace Vaziza::Events
