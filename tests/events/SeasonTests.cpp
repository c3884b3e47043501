/*
 * Checks the season and mission models on hand-built data: where an XP total stands among the
 * tiers, what each row of the track offers, how time decides what can be claimed, and how quests
 * and rewards are sorted. Make turns bare lists of XP thresholds into a season, and the tests
 * compare the values derived from it. No server or module takes part. The tests that depend on
 * time read the shared Clock once and set their dates relative to that reading.
 */
#include "events/missions/Campaign.h"
#include "events/season/SeasonRewards.h"
#include "events/season/SeasonTrack.h"

namespace Vaziza {

namespace {

Ref<const GameItem> Some(GameItemType type, int amount = 1, std::string id = {}, ItemRarity rarity = {}) {
  return std::make_shared<GameItem>(
      GameItem{.Id = std::move(id), .Type = type, .Amount = amount, .Rarity = rarity});
}

// With something for everybody in each tier.
Season Make(std::vector<std::vector<uint32_t>> sections, uint32_t xp, int repeatXp = 0) {
  Season season{.FinalRewardRepeatXp = repeatXp, .CollectedXp = xp};
  for (auto& tiers : sections) {
    auto section = std::make_shared<SeasonSection>();
    // The size is read before the section is pushed, so indexes count from 0. Tier indexes below
    // work the same way and start again in each section, unlike the tier numbers the season
    // reports.
    section->SectionIndex = int(season.Sections.size());
    for (auto minXp : tiers) {
      section->Tiers.push_back(std::make_shared<SeasonSectionTier>(
          SeasonSectionTier{.SectionIndex = section->SectionIndex,
                            .Index = int(section->Tiers.size()),
                            .MinXp = minXp,
                            .BasicRewards = {Some(GameItemType::Gold)},
                            .PremiumRewards = {Some(GameItemType::Gold)}}));
    }
    season.Sections.push_back(section);
  }
  return season;
}

}  // namespace

TEST(Season, KnowsWhereSomebodyIs) {
  constexpr uint32_t most = std::numeric_limits<uint32_t>::max();
  // The numbers run through all sections and start at 1. A current of -1 means that no tier is
  // reached yet, and a progress of -1 that the last tier is still ahead.
  struct Case {
    std::vector<std::vector<uint32_t>> sections;
    uint32_t xp;
    int repeatXp;
    int current, next, progress;
    bool isBonusReached;
  } const cases[] = {
      {{}, 250, 100, -1, 0, 50, false},
      {{}, 250, 0, -1, 0, 250, false},
      {{{0, 100}, {200}}, 150, 0, 2, 3, -1, false},
      {{{100, 200}}, 50, 0, -1, 1, -1, false},
      {{{100}, {200}}, 200, 0, 2, 2, 0, true},
      {{{0, 0, 1000}}, 1650, 300, 3, 3, 50, true},
      {{{1000}}, 900, 300, -1, 1, -1, false},
      {{{0}}, most, 0, 1, 1, std::numeric_limits<int>::max(), true},
  };
  // Progress counts the XP beyond the last tier, modulo the repeat step if there is one: 1650 XP
  // with a last tier at 1000 and a step of 300 leaves 650, which is 50 into the third round. With
  // a step of 0 the whole surplus counts, cut to the largest int in the last case. A season
  // without sections measures from 0, so 250 XP and a step of 100 give 50.
  for (auto& each : cases) {
    SCOPED_TRACE(&each - cases);
    const auto season = Make(each.sections, each.xp, each.repeatXp);
    EXPECT_EQ(season.CurrentTier().Number, each.current);
    // The tier pointer is null exactly when the number is -1, so callers have to check it before
    // they read the tier.
    EXPECT_EQ(season.CurrentTier().Tier != nullptr, each.current > 0);
    EXPECT_EQ(season.NextTier().Number, each.next);
    EXPECT_EQ(season.FinalRewardProgressXp(), each.progress);
    EXPECT_EQ(season.IsBonusTierReached(), each.isBonusReached);
  }
}

TEST(Season, RowsSayWhatCanBeClaimed) {
  using enum SeasonTierDisplayItem::TierState;
  using enum SeasonTierDisplayItem::TierClaimingState;
  const auto statesAt = [](uint32_t xp) {
    std::vector<SeasonTierDisplayItem::TierState> states;
    for (auto& row : SeasonTrack(Make({{0, 100}, {200}}, xp))) states.push_back(row.State);
    return states;
  };
  // Three tiers make four rows, because the track ends with one more row after the last tier. At
  // 100 XP the second tier is the current one. At 200 the third is reached, and the last two rows
  // change their states together.
  EXPECT_EQ(statesAt(100), (std::vector{Reached, Current, LastRegular, Last}));
  EXPECT_EQ(statesAt(50), (std::vector{Current, NotReached, LastRegular, Last}));
  EXPECT_EQ(statesAt(200), (std::vector{Reached, Reached, LastRegularReached, LastReached}));

  // The first tier asks for 0 XP, so it is reached and claimable before anything was collected.
  auto season = Make({{0, 100}}, 0);
  EXPECT_TRUE(season.HasUnclaimedStoryRewards());
  // The row is a copy, so the premium flag can be switched on below without touching the season.
  auto row = SeasonTrack(season).front();
  EXPECT_EQ(row.BasicClaimingState(), Claimable);
  EXPECT_EQ(row.PremiumClaimingState(), NotClaimable);  // without the pass
  row.UserHasPremium = true;
  EXPECT_EQ(row.PremiumClaimingState(), Claimable);
  // The new tier has no rewards on either side. The basic side is therefore not claimable, while
  // the premium side says Claimed because the collected flag counts even without rewards.
  row.Tier = std::make_shared<SeasonSectionTier>(SeasonSectionTier{.PremiumCollected = true});
  EXPECT_EQ(row.BasicClaimingState(), NotClaimable) << "there is nothing";
  EXPECT_EQ(row.PremiumClaimingState(), Claimed);
}

TEST(Season, LastsAndGivesXpByTheClock) {
  using namespace std::chrono_literals;
  const auto now = Clock::Current().UtcNow();
  Season season{.StartsAt = now - 1h, .ExpiresAt = now + 1h};
  EXPECT_TRUE(season.IsLive());
  EXPECT_FALSE(season.CanClaimFreeXp());
  // Half a second ahead still counts as due, while the minute further down does not.
  season.FreeXpClaimInfo = {now + 500ms, 2, 3};
  EXPECT_TRUE(season.CanClaimFreeXp());
  season.FreeXpClaimInfo = {now + 1min, 2, 3};
  EXPECT_FALSE(season.CanClaimFreeXp());
  // The time has come, but 3 of 3 claims are used up, so the count alone forbids another one.
  season.FreeXpClaimInfo = {now - 1min, 3, 3};
  EXPECT_FALSE(season.CanClaimFreeXp());
  season.ExpiresAt = now - 1s;
  EXPECT_FALSE(season.IsLive());

  season.OnboardingCutsceneId = "hello";
  // With one minute left an unwatched cutscene no longer matters; with an hour left it does, until
  // a cutscene with this id is marked as watched.
  season.ExpiresAt = now + 1min;
  EXPECT_TRUE(season.IsUserOnboarded()) << "it ends before anybody could explain it";
  season.ExpiresAt = now + 1h;
  EXPECT_FALSE(season.IsUserOnboarded()) << "nobody can have watched what is missing";
  season.Cutscenes = {{.Id = "hello", .Status = Cutscene::CutsceneStatus::WATCHED}};
  EXPECT_TRUE(season.IsUserOnboarded());
}

TEST(Season, ListsRequestsAsTheyAreWanted) {
  const auto quest = [](std::string id, int at, int max, bool isCollected = false, bool isRepeatable = false) {
    return std::make_shared<SeasonQuest>(SeasonQuest{.QuestId = std::move(id),
                                                     .ProgressAt = at,
                                                     .ProgressMax = max,
                                                     .IsCollected = isCollected,
                                                     .IsRepeatable = isRepeatable});
  };
  SeasonQuestGroup group;
  // They are given in an order that differs from the expected one: what can be claimed comes
  // first, then what is running, then what is collected. The repeatable quest stands at 5 of 5,
  // yet it gets no row and is not claimable.
  group.Quests = {quest("collected", 1, 1, true), quest("running", 1, 2), quest("again", 5, 5, false, true), quest("done", 2, 2)};
  std::string order;
  for (auto& row : SeasonQuestRows(group, SeasonQuestType::Daily)) {
    order += fmt::format("{}{}{} ", row.IsFirst ? "[" : "", row.Quest->QuestId, row.IsLast ? "]" : "");
  }
  EXPECT_EQ(order, "[done running collected] ");
  EXPECT_FALSE(group.Quests[2]->IsClaimable()) << "none of them waits";
}

TEST(Season, JoinsAndOrdersRewards) {
  using enum GameItemType;
  const auto grouped = GroupedRewards({
      Some(Furniture, 1, "piano", ItemRarity::Legendary), Some(Clothing, 1, "cap", ItemRarity::Common), Some(Gold, 100, "gold"),
      Some(Container, 1, "box"), Some(Clothing, 1, "crown", ItemRarity::Mythical), Some(Bubbles, 5, "bubbles"),
      Some(Gold, std::numeric_limits<int>::max(), "gold")});
  std::string order;
  for (auto& item : grouped) order += fmt::format("{}{} ", item->Id, item->Amount);
  // Both gold items become one, and 100 plus the largest int stays at the largest int instead of
  // overflowing. Type goes before rarity: the common cap precedes the legendary piano, and only
  // among clothes does the mythical crown come first.
  EXPECT_EQ(order, "gold2147483647 bubbles5 box1 crown1 cap1 piano1 ");
}

TEST(Missions, KnowHowTheyStand) {
  const auto state = [](int at, int max, bool isCollected, bool isLocked) {
    return QuestV2{.ProgressAt = at, .ProgressMax = max, .IsCollected = isCollected, .IsLocked = isLocked}.State();
  };
  // 0 of 0 counts as complete. A lock turns that into InProgress, but a collected quest stays
  // Collected even when it is locked.
  EXPECT_EQ(state(0, 0, false, false), QuestV2State::Completed);
  EXPECT_EQ(state(0, 0, false, true), QuestV2State::InProgress);
  EXPECT_EQ(state(0, 5, true, true), QuestV2State::Collected);

  const auto soon = Clock::Current().UtcNow() + std::chrono::hours(1);
  EXPECT_TRUE(Chapter{}.IsLocked());
  EXPECT_TRUE((Chapter{.StartedAt = soon}.IsLocked()));
  EXPECT_FALSE((Chapter{.StartedAt = soon, .HasBegun = true}.IsLocked())) << "the user's clock is slow";

  CampaignV2 campaign;
  // Without chapters nothing is left to do, so an empty campaign is complete. One uncollected
  // quest is enough to change that.
  EXPECT_TRUE(campaign.IsCompleted());
  campaign.Chapters = {{.Quests = {{.IsCollected = true}, {}}}};
  EXPECT_FALSE(campaign.IsCompleted());
  campaign.Rewards = std::make_shared<CampaignRewards>(CampaignRewards{.Rewards = {{"a"}, {"b"}, {"c"}}, .RewardsReplaced = 3});
  campaign.RewardIntervals = {{100, false}, {200, true}};
  // Intervals and rewards are matched by position: only the second interval is collected, so only
  // "b" is returned. The assertion stops the test before front() could be called on an empty list.
  ASSERT_EQ(campaign.CollectedTrackRewards().size(), 1u);
  EXPECT_EQ(campaign.CollectedTrackRewards().front().ImageUrl, "b");
  EXPECT_TRUE(campaign.Rewards->IsCompleted());
  EXPECT_FALSE(campaign.Rewards->IsPreviouslyStarted());
}

}  // namespace Vaziza
