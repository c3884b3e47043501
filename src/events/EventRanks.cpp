/*
 * Turns the servers' answers about ranks and rewards into values the client can keep after the
 * answer is gone. EventRank::Read does the shared part, and both the leaderboard and the local
 * ranks are built from it.
 */
#include "events/EventRanks.h"

#include "avatar/Outfit.h"
#include "items/GameItem.h"
#include "net/WireRead.h"
#include "social/Crew.h"
#include "social/User.h"

namespace Vaziza::Events {

namespace events = fbs::networking::socket::events;

std::optional<EventRank> EventRank::Read(const fbs::events::Rank* table) {
  if (!table) return std::nullopt;
  EventRank rank{.User = Vaziza::User::Get(table->user()),
                 .Crew = Vaziza::Crew::Read(table->crew()),
                 .Rank = table->rank(),
                 .Tickets = table->tickets(),
                 .IconUrl = flatbuffers::GetString(table->icon_url())};
  // Without a look in the table EntryOutfit stays null, as for the place of a user or a crew, so
  // test it before use.
  if (auto* outfit = table->entry_outfit()) rank.EntryOutfit = std::make_shared<Outfit>(Outfit::Read(outfit, nullptr));
  return rank;
}

EventLeaderboard EventLeaderboard::Read(const events::GetLeaderboardResponseV2& table) {
  // Read gives none only for a null table, and the address of a listed rank is never null, so the
  // optional holds a value here.
  return {.Ranks = ReadAll(table.ranks(), [](auto& rank) { return *EventRank::Read(&rank); }),
          .LocalRank = EventRank::Read(table.local_rank()),
          .LocalTicketsToNextRank = table.local_tickets_to_next_rank()};
}

LocalEventRanks LocalEventRanks::Read(const events::GetLocalRanksResponse& table) {
  return {EventRank::Read(table.user()), EventRank::Read(table.crew()), EventRank::Read(table.entry())};
}

TierRank TierRank::Read(const events::GetTierRewardsResponseV2& table) {
  return {.Rank = table.rank(),
          .TicketsToNext = table.tickets_to_next(),
          .Tickets = table.tickets(),
          .Rewards = ReadAll(table.rewards(), [](auto& tier) {
            return TierReward{tier.min(), tier.max(), GameItem::Read(tier.rewards()),
                              flatbuffers::GetString(tier.icon_url())};
          })};
}

}  // namespace Vaziza::Events
