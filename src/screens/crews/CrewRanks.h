#pragma once
#include "social/CrewRecords.h"

// What the ranks of a crew are called, and what follows from them.
namespace Vaziza::UI {

std::string NameOf(CrewRank rank);
std::optional<CrewRank> PromotedRank(CrewRank rank);
std::optional<CrewRank> DemotedRank(CrewRank rank);
inline bool IsFull(const Crew& crew) { return crew.MaxMembers > 0 && crew.MembersCount >= crew.MaxMembers; }
constexpr bool CanBeKickedOut(CrewRank rank) { return rank == CrewRank::Member; }

// What somebody may do about a member, who may be their equal.
struct CrewMemberActions {
  std::optional<CrewRank> Promotion{}, Demotion{};
  bool CanKickOut = false;
  static CrewMemberActions Of(const CrewProfile& mine, CrewRank rank);
};
bool Has(const CrewProfile& mine, fbs::crew::CrewPermission permission);

}  // namespace Vaziza::UI
