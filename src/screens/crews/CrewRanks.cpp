/*
 * Names the ranks of a crew and works out what one member may do about another. Of combines the
 * permissions in one's own profile with both ranks, and leaves the steps up and down to
 * PromotedRank and DemotedRank.
 */
#include "screens/crews/CrewRanks.h"

#include "l10n/strings/screens/crews.h"


namespace Vaziza::UI {

using fbs::crew::CrewPermission;
using enum CrewRank;

std::string NameOf(CrewRank rank) {
  switch (rank) {
    case Invited: return Strings::invited;
    case Requested: return Strings::requested;
    case Member: return Strings::member;
    case Senior: return Strings::senior_member;
    case Admin: return Strings::admin;
    case Founder: return Strings::founder;
    default: return Strings::not_available;
  }
}

std::optional<CrewRank> PromotedRank(CrewRank rank) {
  // A founder cannot rise, and ranks below Member are not steps of this ladder.
  if (rank < Member || rank >= Founder) return std::nullopt;
  return CrewRank(int(rank) + 1);
}

std::optional<CrewRank> DemotedRank(CrewRank rank) {
  if (rank <= Member || rank > Founder) return std::nullopt;
  return CrewRank(int(rank) - 1);
}

bool Has(const CrewProfile& mine, CrewPermission permission) { return std::ranges::count(mine.Permissions, permission) > 0; }

CrewMemberActions CrewMemberActions::Of(const CrewProfile& mine, CrewRank rank) {
  CrewMemberActions actions;
  const bool decides = Has(mine, CrewPermission::Promote);
  // Raising needs a rank strictly below one's own, lowering also allows an equal: between two of
  // the same rank, Promotion stays empty.
  if (decides && rank < mine.Rank) actions.Promotion = PromotedRank(rank);
  if (decides && rank <= mine.Rank) actions.Demotion = DemotedRank(rank);
  actions.CanKickOut = Has(mine, CrewPermission::Kick) && CanBeKickedOut(rank);
  return actions;
}

}  // namespace Vaziza::UI
