/*
 * Turns the answer to a prank into a plain struct, with its rewards read into items. The answer's
 * table has no part in Wallet, which is null after Read until somebody sets it.
 */
#include "events/PrankResult.h"

#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza::Events {

PrankResult PrankResult::Read(const fbs::networking::socket::events::prank::PrankResponse& table) {
  return {.Success = table.success(),
          .ActionRewards = GameItem::Read(table.action_rewards()),
          .StageIndex = table.stage_ix(),
          .NextPrankChance = table.next_prank_chance(),
          .TicketsWon = table.tickets_won(),
          .Tickets = table.tickets(),
          .RanksAdvanced = table.ranks_advanced(),
          .Rank = table.rank(),
          .CurrentStreak = table.current_streak(),
          .CurrentStreakBonus = table.current_streak_bonus()};
}

}  // namespace Vaziza::Events
