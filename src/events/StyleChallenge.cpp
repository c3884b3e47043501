/*
 * Reads the answer to a vote between two looks: how the pair before was judged, what the vote
 * brought, and the pair to judge next. StyleVote::Read uses StyleContestant::Read for both of the
 * next looks. It leaves Wallet null, for somebody else to set.
 */
#include "events/StyleChallenge.h"

#include "avatar/Outfit.h"
#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza::Events {

// A position that wasn't sent becomes a default Vector3 instead of an error, unlike a missing
// contestant.
static Vector3 ReadPosition(const fbs::geometry::Vec3* position) {
  return position ? Vector3{position->x(), position->y(), position->z()} : Vector3();
}

StyleContestant StyleContestant::Read(const fbs::events::style::StyleContestant* table) {
  const auto& contestant = Needed(table);
  return {.EntryId = contestant.entry_id(),
          .Outfit = std::make_shared<Vaziza::Outfit>(Vaziza::Outfit::Read(contestant.outfit(), nullptr)),
          .StartPosition = ReadPosition(contestant.start_pos()),
          .EndPosition = ReadPosition(contestant.end_pos())};
}

StyleVote StyleVote::Read(const fbs::networking::socket::events::style::JudgeContestantsResponse& table) {
  // One contestant alone is no pair: StyleContestant::Read throws of none, and that would lose the
  // result of the vote as well. Then Next has two null outfits, by which one can tell.
  const bool hasNext = table.contestant_a() && table.contestant_b();  // the vote counts all the same
  return {.Usernames = {flatbuffers::GetString(table.previous_username_a()),
                        flatbuffers::GetString(table.previous_username_b())},
          .Percents = {table.previous_pct_a(), table.previous_pct_b()},
          .IsFirstWinner = table.contestant_a_is_winner(),
          .TicketsWon = table.tickets_won(),
          .Tickets = table.tickets(),
          .RanksAdvanced = table.ranks_advanced(),
          .Rank = table.rank(),
          .Combo = table.combo(),
          .CurrentBaseTickets = table.current_base_tickets(),
          .ActionRewards = GameItem::Read(table.action_rewards()),
          .Next = hasNext ? StylePair{StyleContestant::Read(table.contestant_a()), StyleContestant::Read(table.contestant_b())}
                          : StylePair()};
}

}  // namespace Vaziza::Events
