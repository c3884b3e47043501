/*
 * Runs the real EventManager against a town inside the test process and checks that both agree on
 * tickets, tokens, energy and ranks. Each test starts the town and the modules, logs in, begins an
 * event on the server and runs frames until the manager has heard of it. The requests then run in
 * coroutines passed to modules->Do, and wallet and theme are read again afterwards, because
 * answers and pushes change them. At the end the modules go first, then the session, then the
 * town.
 */
#include <filesystem>

#include "avatar/Outfit.h"
#include "events/DonateResult.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventRanks.h"
#include "events/EventWallet.h"
#include "events/PrankResult.h"
#include "items/DescriptorManager.h"
#include "items/GameItem.h"
#include "loopback/town/Town.h"
#include "net/SessionFixture.h"
#include "support/LoadedModules.h"

namespace Vaziza::Events {

// The manager and the town's event, which keep the same books.
TEST_F(SessionFixture, TheTownHasEvents) {
  // The link leads to the running test program, so the content is found next to it whatever the
  // working directory is.
  const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  server.KnowItems(build / "content/server/items");
  // The optionals let the test end the town and the modules at a chosen point instead of at the
  // end of the scope.
  std::optional<Loopback::Town> town(std::in_place, server, build / "content");
  std::optional<LoadedModules<BackpackManager, EventManager>> modules(std::in_place, frames);
  auto& manager = *EventManager::Instance();
  Begin();
  EXPECT_FALSE(manager.ActiveEvent());
  server.Exclusively([&] { town->BeginEvent("style"); });
  ASSERT_TRUE(frames.RunUntil([&] { return manager.ActiveEvent() != nullptr; }));
  // Id, tokens and boost are noted before the requests, since the checks after them compare the
  // new state with these values.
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
    // The last reward in the list belongs to the next tier. With 30 tickets and 20 still missing,
    // for example, its Min would have to be 50.
    EXPECT_EQ(tiers.Tickets + tiers.TicketsToNext, tiers.Rewards.back().Min);
    const auto board = co_await manager.GetLeaderboardAsync(id, theme->Index, fbs::events::LeaderboardType::User, 0);
    EXPECT_EQ(board.Ranks.size(), 49u) << "the first page has the ranks 1 to 49";

    co_await manager.BuyBoostAsync(id, theme->Index, 2, false);
    co_await manager.RefillEnergyAsync(id, "energy_refill_max");
    EXPECT_TRUE(co_await manager.StartSuperBoostAsync(id, "stage_bonus_time_1"));
    EXPECT_FALSE(co_await manager.StartSuperBoostAsync(id, "stage_bonus_time_2")) << "one has none";
    const auto& tiersOfChest = info->CrewChestCycle->Tiers;
    // The search compares the State of each tier. The distance from the beginning is the tier's
    // index, which is what the claim request expects.
    const auto ready = std::ranges::find(tiersOfChest, fbs::events::CrewChestTierState::ReadyToClaim, &CrewChestTier::State);
    const auto rewards = co_await manager.ClaimCrewChestTierAsync(id, info->CrewChestCycle->CrewChestId,
                                                                  int(ready - tiersOfChest.begin()));
    EXPECT_EQ(rewards.size(), ready->Rewards.size());
  });
  // Taken together, the requests above cost 20 tokens. The boost is compared with a tolerance
  // because it is a float.
  EXPECT_EQ(manager.Wallet()->LuckyTokens, tokens - 20);
  EXPECT_NEAR(manager.CurrentTheme()->Ltb->Current, boost + 0.2f, 0.001f);
  EXPECT_EQ(manager.Wallet()->Energy.Amount(), manager.Wallet()->Energy.Max());
  // The super boost need not be visible as soon as its request is answered, so frames run until it
  // is.
  EXPECT_TRUE(frames.RunUntil([&] { return manager.IsSuperBoostActive(); }));
  modules.reset();
  session->Disconnect();
  town.reset();
}

// What one does in the event's room costs energy and things, and brings what was said before.
TEST_F(SessionFixture, TheTownPlaysAlong) {
  const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  server.KnowItems(build / "content/server/items");
  std::optional<Loopback::Town> town(std::in_place, server, build / "content");
  std::optional<LoadedModules<DescriptorManager, BackpackManager, EventManager>> modules(std::in_place, frames);
  auto& manager = *EventManager::Instance();
  Begin();
  // Begins an event and waits until the active one has the matching type. Waiting for just any
  // event would not do, as the one before may still be active. A failed assertion in here leaves
  // only the lambda, not the test.
  const auto begin = [&](const std::string& kind) {
    server.Exclusively([&] { town->BeginEvent(kind); });
    const auto type = kind == "prank" ? fbs::events::AnyEvent::prank_PrankEvent
                      : kind == "donate" ? fbs::events::AnyEvent::donate_DonateEvent
                                         : fbs::events::AnyEvent::style_StyleEvent;
    ASSERT_TRUE(frames.RunUntil([&] { return manager.ActiveEvent() && manager.ActiveEvent()->Type == type; }));
  };
  // Asks the wallet anew at each call, so the same name gives the energy before and after a
  // request.
  const auto energy = [&] { return manager.Wallet()->Energy.Amount(); };

  begin("prank");
  const int full = energy();
  modules->Do([&](auto) -> Task<> {
    const auto id = manager.ActiveEvent()->EventId;
    const auto before = (co_await manager.GetInfoAsync())->Tickets;
    const auto result = co_await manager.PrankAsync(id, "ben", EventManager::PrankHelper::TicketHelper);
    // The result holds the new total as well as the gain, and both have to fit the count fetched
    // before the prank.
    EXPECT_EQ(result.Tickets, before + result.TicketsWon);
    EXPECT_EQ(result.StageIndex, result.Success ? 3 : 1);
    EXPECT_EQ(energy(), full - 1);
  });
  begin("donate");
  modules->Do([&](auto) -> Task<> {
    const auto id = manager.ActiveEvent()->EventId;
    const auto tokens = manager.Wallet()->LuckyTokens;
    const auto find = co_await manager.ScavengeAsync(id, "ben");
    EXPECT_EQ(find.Rewards.size(), 1u);
    // Again one less than full, not two: the energy spent on the prank is not missing in the new
    // event.
    EXPECT_EQ(energy(), full - 1);
    const auto carrots = std::make_shared<const GameItem>(
        GameItem{.Id = "carrot", .Type = fbs::item::GameItemType::Collectible, .Amount = 3});
    const auto result = co_await manager.DonateAsync(id, DonateTrack::A, EventManager::DonateHelper::NONE, carrots);
    EXPECT_GT(result.TicketsWon, 12);
    // The donation fulfils the order for carrots, so the next order has to ask for something else.
    EXPECT_NE(result.NextOrder->CollectibleId, "carrot");
    EXPECT_EQ(manager.Wallet()->LuckyTokens, tokens + 2);
  });
  begin("style");
  modules->Do([&](auto) -> Task<> {
    const auto id = manager.ActiveEvent()->EventId;
    const auto pair = co_await manager.GetContestantsAsync(id);
    // The vote goes to the second of the two contestants. Its answer already carries the next
    // pair, which the following request has to return unchanged.
    const auto vote = co_await manager.VoteAsync(id, pair[1].EntryId, false);
    EXPECT_EQ(vote.Combo, 4) << "most think so";
    const auto next = co_await manager.GetContestantsAsync(id);
    EXPECT_EQ(next[0].EntryId, vote.Next[0].EntryId) << "as the vote has announced";
    // The entry's tickets are noted before the outfit is handed in. The loop then lets 16 seconds
    // pass in four steps with a request in each, and by then votes of others must have raised the
    // number.
    const auto before = (co_await manager.GetInfoAsync())->EntryTickets;
    co_await manager.SubmitOutfitAsync(id, manager.CurrentTheme()->Index, std::make_shared<const Outfit>(Outfit::Default()));
    for (int i = 0; i < 4; ++i) {  // at once, it would be a silence in which connections are lost
      frames.clock.Advance(4);
      co_await manager.GetInfoAsync();
    }
    const auto ranks = co_await manager.GetLocalRanksAsync(id, manager.CurrentTheme()->Index);
    EXPECT_GT(ranks.Entry->Tickets, before) << "others vote, too";
  });
  modules.reset();
  session->Disconnect();
  town.reset();
}

}  // namespace Vaziza::Events
