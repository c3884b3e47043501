/*
 * Converts the server's answers to donating and scavenging into plain values, which
 * EventManager::TakeDonation uses to update the room's bots and their orders.
 */
#include "events/DonateResult.h"

#include "events/EventRoom.h"
#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza {

DonateResult DonateResult::Read(const fbs::networking::socket::events::donate::DonateResponse& table) {
  return {.ActionRewards = GameItem::Read(table.action_rewards()),
          .TicketsWon = table.tickets_won(),
          .Tickets = table.tickets(),
          .RanksAdvanced = table.ranks_advanced(),
          .Rank = table.rank(),
          .NextOrder = Events::DonateOrder::Read(table.next_order()),
          .BonusBotNextOrder = Events::DonateOrder::Read(table.bonus_bot_next_order()),
          .BonusBot = Events::MeetBot(table.bonus_bot()),
          .NextBot = Events::MeetBot(table.next_bot())};
}

ScavengeResult ScavengeResult::Read(const fbs::networking::socket::events::donate::ScavengeResponse& table) {
  return {GameItem::Read(table.rewards())};
}

}  // namespace Vaziza
