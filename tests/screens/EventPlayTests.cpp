/*
 * Checks the numbers and words that event screens show, through small functions that need no
 * screen. Each test is a table of inputs and expected results, covering stage names, vote shares,
 * boost steps and ticket sums. The stage names need loaded strings, the others work on plain
 * values. The rows sit mostly at the limits, where rounding or a changed name would show first.
 */
#include <gtest/gtest.h>

#include "events/EventRoom.h"
#include "events/StyleChallenge.h"
#include "l10n/LoadedStrings.h"
#include "screens/events/UIEventAction.h"
#include "screens/events/UIEventBoost.h"
#include "screens/events/UIStyleChallengeVoting.h"

namespace Vaziza::UI {

TEST(EventPlay, StagesAreCountedAsUsersDo) {
  AsyncFrames frames;
  const LoadedStrings strings(frames);
  // Numbers run on from 1 to 14, but users see three groups: 11 is bonus stage 1, 13 is bonus
  // stage 3, and 14 has a name of its own.
  const std::pair<int, const char*> names[] = {
      {1, "Stage 1/10"}, {10, "Stage 10/10"}, {11, "Bonus stage 1"}, {13, "Bonus stage 3"}, {14, "Final stage"}};
  for (auto& [number, name] : names) EXPECT_EQ(StageText(number), name);
  struct Case {
    int before, now;
    bool success;
    const char* text;
  };
  // Staying on the same stage says nothing, and neither does the success that leads from the final
  // stage back to 1.
  const Case cases[] = {{5, 5, false, ""},
                        {5, 3, false, "You’re back at stage 3"},
                        {10, 11, true, "You’ve reached bonus stage 1!"},
                        {13, 14, true, "You’ve reached the final stage!"},
                        {14, 13, false, "You’re back at bonus stage 3"},
                        {14, 1, true, ""}};
  for (auto& [before, now, success, text] : cases) EXPECT_EQ(StageChangeText(before, now, success), text) << before << now;
}

TEST(EventPlay, NobodyIsLevelInAVote) {
  struct Case {
    int first, second;
    bool isFirstWinner;
    int share;
  };
  // The share is first / (first + second), so 1 against 3 gives 25. A tie would give 50, and is
  // moved to 51 or 49 so that the bar agrees with the winner. With no votes at all there is
  // nothing to divide, and the loser still gets 49.
  const Case cases[] = {{3, 3, true, 51}, {3, 3, false, 49}, {1, 3, false, 25}, {99, 1, true, 99}, {0, 0, false, 49}};
  for (auto& [first, second, isFirstWinner, share] : cases) {
    Events::StyleVote vote;
    vote.Percents = {first, second};
    vote.IsFirstWinner = isFirstWinner;
    EXPECT_EQ(ShareOfFirst(vote), share) << first;
  }
}

// One step, and as many as can be paid: ten at most, never a single one.
TEST(EventPlay, BoostsAreOfferedInSteps) {
  struct Case {
    int64_t tokens;
    int bought, cost;
    int many;
    bool canBuyOne, canBuyMany;
  };
  // 25 tokens at 10 each pay for 2 steps. 15 pay for one, so the larger offer falls back to 10 and
  // can't be bought. With 19 of 20 bought a single step is left, and a cost of 0 means that
  // nothing is on sale.
  const Case cases[] = {{25, 3, 10, 2, true, true},     {15, 3, 10, 10, true, false}, {1000, 3, 10, 10, true, true},
                        {1000, 20, 10, 10, false, false}, {1000, 19, 10, 10, true, false}, {5, 3, 10, 10, false, false},
                        {1000, 3, 0, 10, false, false}};
  for (auto& [tokens, bought, cost, many, canBuyOne, canBuyMany] : cases) {
    const Events::LuckyTokenBoost boost{.Current = 1 + 0.1f * float(bought), .NumIncrements = bought, .IncrementCost = cost,
                                        .MaxIncrements = 20, .Increments = {0.1f}};
    const auto steps = FindBoostSteps(boost, tokens);
    EXPECT_EQ(steps[1].Count, many) << tokens;
    EXPECT_EQ(steps[0].CanBuy, canBuyOne) << tokens << " " << bought;
    EXPECT_EQ(steps[1].CanBuy, canBuyMany) << tokens << " " << bought;
  }
}

TEST(EventPlay, TicketsAreRoundedUpOnce) {
  struct Case {
    Events::TicketSum sum;
    int64_t result;
  };
  // 7 * 1.5 is 10.5 and becomes 11. The third row is 3 * 1.5 * 1.6 * 3.75 = 27, whereas rounding
  // up after each factor would give 5, 8 and then 30. Factors that aren't set leave the base as it
  // is.
  const Case cases[] = {{{.Base = 10, .Boost = 1.5f}, 15},
                        {{.Base = 7, .SuperBoost = 1.5f, .Boost = 1.f}, 11},
                        {{.Base = 3, .SuperBoost = 1.5f, .Combo = 1.6f, .Boost = 3.75f}, 27},
                        {{.Base = 5}, 5}};
  for (auto& [sum, result] : cases) EXPECT_EQ(sum.Result(), result);
}

}  // namespace Vaziza::UI
