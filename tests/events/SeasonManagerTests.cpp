/*
 * Plays seasons and missions against a loopback town with two accounts: ada, who already has 250
 * XP, and ben, who starts out new. Begin enters an account and waits for its season, Await runs
 * frames until a piece of work is done, and Fails tells whether it ended in an Error. Claims
 * replace the manager's season, so tests read CurrentSeason again after each step, while a pointer
 * taken earlier shows the state before. Tests that claim or buy often end by comparing the
 * client's books with the server's account.
 */
#include "core/signals/UserSignals.h"
#include "events/missions/MissionsManager.h"
#include "events/season/SeasonPassManager.h"
#include "shop/ShopFixture.h"

namespace Vaziza {

namespace {

namespace wire = fbs::networking::socket::user::season;

struct Seasons : ShopFixture {
  SeasonPassManager& manager() { return *SeasonPassManager::Instance(); }
  void Begin(const std::string& name) {
    Enter(name);
    // Throws because a failed assertion in a helper would only leave the helper, and the test
    // would go on to use a season that isn't there.
    if (!Reaches([&] { return manager().CurrentSeason() != nullptr; }, name)) throw std::runtime_error("no season");
  }
  template <class F>
  auto Await(F work) {
    // The work is handed over as a function, along with the way to wait: running frames until the
    // given condition holds.
    return frames.Await(std::move(work), [this](auto& condition) { return frames.RunUntil(condition); });
  }
  template <class F>
  bool Fails(F work) {
    try {
      Await(std::move(work));
      return false;
    } catch (const Error&) {
      return true;
    }
  }
};

}  // namespace

TEST_F(Seasons, GiveEverythingOnce) {
  Begin("ada");
  std::vector<Signals::SeasonUpdated> updates;
  const auto listening = Signal::AddListener<Signals::SeasonUpdated>([&](auto& update) { updates.push_back(update); });

  const auto season = manager().CurrentSeason();
  EXPECT_EQ(season->CollectedXp, 250u);
  const auto tier = season->TierAt(0, 1);  // which begins at 0 XP, as the one before it
  // The tier belongs to the season from before the claim, so what has changed must be read from
  // the current season.
  Await([&] { return manager().ClaimSeasonTierAsync(tier); });
  ASSERT_EQ(updates.size(), 1u);
  EXPECT_EQ(updates[0].TierClaimed->Tier, manager().CurrentSeason()->TierAt(0, 1));
  EXPECT_TRUE(manager().CurrentSeason()->TierAt(0, 1)->BasicCollected);
  // The old tier doesn't know that it was collected, yet claiming it twice has to fail.
  EXPECT_TRUE(Fails([&] { return manager().ClaimSeasonTierAsync(tier); }));

  Await([&] { return manager().ClaimAllTiersAsync(); });
  EXPECT_FALSE(manager().CurrentSeason()->HasUnclaimedStoryRewards());

  Await([&] { return manager().PurchaseTierAsync(4); });
  EXPECT_EQ(manager().CurrentSeason()->CurrentTier().Number, 5);
  // Everything had been claimed before the purchase, so the tiers it opened must have brought
  // their rewards along.
  EXPECT_FALSE(manager().CurrentSeason()->HasUnclaimedStoryRewards());

  Await([&] { return manager().ClaimFreeXpAsync(SeasonPassManager::FreeXpClaimSource::App); });
  // 75 more than the 250 at the start.
  EXPECT_EQ(manager().CurrentSeason()->CollectedXp, 325u);
  EXPECT_FALSE(manager().CurrentSeason()->CanClaimFreeXp());

  auto& account = *server.FindAccount(&Loopback::Account::username, "ada");
  // Waits instead of comparing at once, as the two sides may need some frames to agree.
  EXPECT_TRUE(Reaches([&] { return AreBooksEqual(account); }, "ada")) << Differences(account);
}

TEST_F(Seasons, AreAskedForAnewIfOneBeginsDuringAClaim) {
  Begin("ada");
  const auto write = [](Loopback::Call& call, const char* id) {
    return fbs::season::CreateSeason(call.out, call.Text(id), 0, 0, 0, -10, 1000);
  };
  server.Answer([&](Loopback::Call& call, const wire::GetSeasonRequest&) {
    return wire::CreateGetSeasonResponse(call.out, write(call, "next"));
  });
  server.Answer([&](Loopback::Call& call, const wire::ClaimFreeXpRequest&) {
    // The push goes out while the claim is still being handled, so "next" has begun when the
    // answer with "last" arrives.
    server.Push([&](Loopback::Call& push) { return wire::CreateSeasonUpdatedEvent(push.out, write(push, "next")); });
    return wire::CreateClaimFreeXpResponse(call.out, write(call, "last"));
  });
  Await([&] { return manager().ClaimFreeXpAsync(SeasonPassManager::FreeXpClaimSource::App); });
  // Seeing "next" isn't enough, since a request might still be under way and change the season
  // again.
  EXPECT_TRUE(frames.RunUntil([&] { return manager().CurrentSeason()->Id == "next" && !manager().IsAwaited(); }));
}

TEST_F(Seasons, GiveXpForRequests) {
  Begin("ada");
  Ref<const SeasonRequests> told;
  const auto listening =
      Signal::AddListener<Signals::SeasonRequestsUpdated>([&](auto& update) { told = update.Requests; });
  const auto id = manager().CurrentSeason()->Id;
  const auto requests = Await([&] { return manager().GetSeasonRequestsAsync(id); });
  // Picks the first daily quest that can be repeated.
  const auto again = std::ranges::find_if(requests.DailyQuests->Quests, &SeasonQuest::IsRepeatable);
  Await([&] { return manager().ClaimSeasonQuestAsync(*again, SeasonQuestType::Repeat); });
  // 250 and 20 more: a single claim collects both repeats that were waiting.
  EXPECT_EQ(manager().CurrentSeason()->CollectedXp, 270u) << "both that waited";
  ASSERT_TRUE(told);
  // The update must still carry the story quests, which the claim didn't touch.
  EXPECT_EQ(told->StoryQuests->Quests.size(), requests.StoryQuests->Quests.size());
  EXPECT_TRUE(std::ranges::none_of(told->DailyQuests->Quests, [](auto& quest) {
    return quest->IsRepeatable && quest->IsClaimable();
  }));
}

// The servers may not know yet what was watched, and say when the phone belongs on the screen before they tell of the
// season.
TEST_F(Seasons, ShowThePhoneToWhoKnowsIt) {
  server.Answer([](Loopback::Call& call, const wire::CutsceneActionRequest&) {
    return wire::CreateCutsceneActionResponse(call.out);
  });
  Enter("ben");
  // Told before the season is there, so the manager has to remember it until it can be used.
  Signal::Dispatch(Signals::SeasonPhoneStatusChanged{true});
  ASSERT_TRUE(Reaches([&] { return manager().CurrentSeason() != nullptr; }, "ben"));
  // The status alone doesn't bring the phone up as long as ben hasn't been onboarded.
  EXPECT_FALSE(manager().ShowPhoneOnScreen());
  manager().MarkOnboardingCompleted();
  EXPECT_TRUE(manager().IsUserOnboarded());

  auto& ben = *server.FindAccount(&Loopback::Account::username, "ben");
  // Makes the server send a season that knows nothing of the onboarding. What was marked on the
  // client has to survive that update.
  server.Exclusively([&] { town->Seasons().GiveXp(ben, 10); });
  EXPECT_TRUE(frames.RunUntil([&] { return manager().CurrentSeason()->CollectedXp == 10; }));
  EXPECT_TRUE(manager().IsUserOnboarded());
  EXPECT_TRUE(manager().ShowPhoneOnScreen());

  Begin("ada");  // who begins with a season of their own
  EXPECT_EQ(manager().CurrentSeason()->CollectedXp, 250u);
}

TEST_F(Seasons, OpenTheOtherSideWithThePass) {
  Begin("ada");
  const auto pass = manager().CurrentSeason()->PremiumPass;
  ASSERT_TRUE(pass && pass->Iap);
  // The product must be known to the IapManager before the purchase starts.
  ASSERT_TRUE(frames.RunUntil([&] { return IapManager::Instance()->GetProduct(*pass->Iap->ProductId).has_value(); }));
  Await([&] { return ShopManager::Instance()->MakePurchase(pass->Iap, "", {}, ""); });
  EXPECT_TRUE(Reaches([&] { return manager().CurrentSeason()->HasPremium; }, "ada"));
  // Once the pass has arrived it must no longer count as being on its way.
  EXPECT_FALSE(manager().IsPremiumOnTheWay());
  Await([&] { return manager().ClaimAllTiersAsync(); });
  // Claiming everything now takes the premium side too, even of the very first tier.
  EXPECT_TRUE(manager().CurrentSeason()->TierAt(0, 0)->PremiumCollected);
  auto& account = *server.FindAccount(&Loopback::Account::username, "ada");
  EXPECT_TRUE(Reaches([&] { return AreBooksEqual(account); }, "ada")) << Differences(account);
}

TEST_F(Seasons, GoOnWithTheStory) {
  Begin("ada");
  const auto first = manager().CurrentSeason()->DailyCutsceneId;
  EXPECT_TRUE(manager().IsDailyCallAvailable());
  manager().SendCutsceneAction(first, SeasonPassManager::CutsceneAction::Watch);
  // No frame has run since the action, so the call is gone without waiting for the server.
  EXPECT_FALSE(manager().IsDailyCallAvailable());
  frames.Run(5);

  session->Disconnect();
  // A week passes while nobody is connected, so the next beginning has to bring another call.
  frames.clock.Advance(7 * 86'400);
  Begin("ada");
  EXPECT_TRUE(Reaches([&] { return manager().IsDailyCallAvailable(); }, "ada"));
  EXPECT_NE(manager().CurrentSeason()->DailyCutsceneId, first);
}

TEST_F(Seasons, KnowWhoHasHadACall) {
  Begin("ben");
  const auto first = manager().CurrentSeason();
  manager().SendCutsceneAction(first->DailyCutsceneId, SeasonPassManager::CutsceneAction::Watch);
  frames.Run(5);
  // Disconnecting with an answer outstanding could leave it open whether the server has heard of
  // the action.
  EXPECT_TRUE(frames.RunUntil([&] { return !session->AwaitsAnswers(); }));

  session->Disconnect();
  frames.clock.Advance(30 * 86'400);
  Begin("ben");
  // After 30 days another season runs, and the onboarding must still be known there. The old one
  // stays readable through first.
  EXPECT_NE(manager().CurrentSeason()->Id, first->Id);
  EXPECT_TRUE(manager().IsUserOnboarded());
}

TEST_F(Seasons, EndWhileSomebodyLooks) {
  Begin("ben");
  bool isTold = false;
  // Notes at each update whether the season is gone by then, so an update that still has one
  // leaves this false.
  const auto listening = Signal::AddListener<Signals::SeasonUpdated>([&](auto&) { isTold = !manager().CurrentSeason(); });
  // Works on a copy with a nearer end and hands that to the manager, leaving the current season as
  // it is.
  auto season = std::make_shared<Season>(*manager().CurrentSeason());
  season->ExpiresAt = Clock::Current().UtcNow() + std::chrono::seconds(2);
  manager().UpdateSeason(season);
  // 60 frames stay short of the two seconds, and the 90 after them go past.
  frames.Run(60);
  EXPECT_FALSE(isTold);
  frames.Run(90);
  EXPECT_TRUE(isTold);
}

TEST_F(Seasons, BringMissions) {
  Enter("ben");
  auto& missions = *MissionsManager::Instance();
  ASSERT_EQ(missions.AvailableCampaigns().size(), 1u);
  const auto offer = missions.AvailableCampaigns().front();
  const auto track = offer->Tracks.at(1);
  std::string shortcuts;  // over the room in which one is
  const auto listening = Signal::AddListener<ServerMessage<fbs::networking::socket::user::VWWidgetsUpdatedEvent>>([&](auto& message) {
    for (auto* widget : *message.Content->configuration()->widgets()) {
      // Gives null for a widget of another kind, which is skipped.
      if (auto* shortcut = widget->widget_as_ListWidget()) shortcuts += shortcut->deeplink_url()->str() + " ";
    }
  });
  const auto campaign = Await([&] { return missions.ActivateCampaignAsync(offer->CampaignId, track->Id); });
  EXPECT_TRUE(missions.AvailableCampaigns().empty());
  ASSERT_EQ(missions.Campaigns().size(), 1u);
  EXPECT_EQ(campaign->Rewards->Id, track->Id);
  // The shortcut has to name the campaign just activated, not the offer it came from.
  EXPECT_TRUE(Reaches([&] { return shortcuts.contains(campaign->UserCampaignId); }, "ben")) << shortcuts;

  Enter("ada");  // with 250 XP, and a level at 300
  const auto own = missions.Campaigns().at(0)->UserCampaignId;
  Await([&] { return missions.ClaimQuestAsync(own, 0, 0); });
  // The claimed quest takes ada past the level at 300, so its rewards count here as well.
  EXPECT_EQ(missions.Campaigns()[0]->CollectedTrackRewards().size(), 3u);
  EXPECT_TRUE(Fails([&] { return missions.ClaimQuestAsync(own, 0, 0); }));
  auto& account = *server.FindAccount(&Loopback::Account::username, "ada");
  EXPECT_TRUE(Reaches([&] { return AreBooksEqual(account); }, "ada")) << Differences(account);
}

TEST_F(Seasons, QuestsAreCollectedThoughAnAnswerGotLost) {
  Enter("ada");
  auto& missions = *MissionsManager::Instance();
  const auto own = missions.Campaigns().at(0)->UserCampaignId;
  const int before = missions.CountUncollectedQuests(own);
  server.LeaveUnanswered({"ClaimQuestV2Request"});
  // Started without Await, because this claim ends in an error, which is looked for among the
  // frames' errors below.
  const auto claim = Async::Run([&] { return missions.ClaimQuestAsync(own, 0, 0); });
  EXPECT_TRUE(Reaches([&] { return claim->IsCompleted(); }, "ada"));
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
  server.LeaveUnanswered({});
  // The same claim again must succeed, unlike in the test above, where the first answer had
  // arrived.
  Await([&] { return missions.ClaimQuestAsync(own, 0, 0); });
  // One quest less and not two, although the claim was sent twice.
  EXPECT_EQ(missions.CountUncollectedQuests(own), before - 1);
}

}  // namespace Vaziza
