/*
 * Tables pairs of ranks against what one crew member may do to another, and then checks that a
 * member without permissions may do none of it.
 */
#include "screens/crews/CrewRanks.h"

namespace Vaziza {

TEST(CrewRanks, SayWhatMayBeDoneAboutAMember) {
  using enum CrewRank;
  using fbs::crew::CrewPermission;
  struct Case {
    CrewRank mine, theirs;
    std::optional<CrewRank> promotion, demotion;
    bool canKickOut;
  };
  // The caller holds both permissions in these rows, so the ranks alone decide. An Admin raises a
  // Member to Senior and may kick them out, yet can do nothing to a Founder.
  for (auto& [mine, theirs, promotion, demotion, canKickOut] : std::vector<Case>{
           {Admin, Admin, std::nullopt, Senior, false},
           {Admin, Member, Senior, std::nullopt, true},
           {Admin, Founder, std::nullopt, std::nullopt, false},
           {Founder, Admin, Founder, Senior, false},
           {Founder, Founder, std::nullopt, Admin, false}}) {
    const auto actions = UI::CrewMemberActions::Of(
        {.Rank = mine, .Permissions = {CrewPermission::Promote, CrewPermission::Kick}}, theirs);
    EXPECT_EQ(actions.Promotion, promotion);
    EXPECT_EQ(actions.Demotion, demotion);
    EXPECT_EQ(actions.CanKickOut, canKickOut);
  }
  // Without Promote and Kick the higher rank does not help.
  const auto none = UI::CrewMemberActions::Of({.Rank = Senior}, Member);
  EXPECT_FALSE(none.Promotion || none.Demotion || none.CanKickOut);
}

}  // namespace Vaziza
