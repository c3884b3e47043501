/*
 * Plays two users through a season against the loopback server: one from the first call to the
 * bought pass, a new season and a new day, the other through the introduction and on to another
 * room. Both tests begin with StartInSeason, after which Current() is dereferenced unchecked. Each
 * step works on what the one before it left on the screen, so the order within a test matters.
 * Until keeps running frames until its condition holds, and throws if it never does.
 */
#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "core/signals/RoomSignals.h"
#include "events/season/SeasonPassManager.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens.h"
#include "rooms/RoomAddress.h"
#include "screens/ClientTest.h"
#include "screens/season/Settings.h"
#include "screens/season/UIOnboardingOverlay.h"
#include "screens/season/UISeasonApps.h"
#include "screens/season/UISeasonHint.h"
#include "screens/season/UISeasonPass.h"
#include "screens/season/UISeasonRequests.h"
#include "ui/popups/UIPopup.h"
#include "world/Room.h"

namespace Vaziza {

struct SeasonTest : ClientTest {
  static Ref<const Season> Current() { return SeasonPassManager::Instance()->CurrentSeason(); }
  template <class View>
  void TurnTwice() {  // whoever talks goes on
    window->Resize({844, 390});
    // Comes before the look for View: right after Resize, the one from the upright layout could
    // still be found.
    Until("the lying layout", [] { return Find("_feedButton") != nullptr; });
    Until("who talks, there", [] { return Find<View>() != nullptr; });
    window->Resize({390, 844});
    // View alone would end this wait at once, since it is already there in the lying layout;
    // _feedButton has to be gone too.
    Until("the upright layout", [] { return Find<View>() != nullptr && !Find("_feedButton"); });
  }
  void StartInSeason(const std::string& username) {
    StartAtHome([] {
      Settings::ShownContentLanguagePicker.Set(true);
      Settings::SeasonUnfoldingSpeed.Set(1);
    }, username);
    Until("a season", [] { return Current() != nullptr; });
  }
};

// The telephone rings, somebody tells a part of the story, and what was asked for brings rewards; with the pass more.
TEST_F(SeasonTest, IsToldOverTheTelephone) {
  StartInSeason("ada");
  ASSERT_TRUE(SeasonPassManager::Instance()->IsDailyCallAvailable());
  const auto closeRewards = [&] {
    // Without this, the next wait would end at once, because neither element is there before the
    // rewards open.
    Until("what it was", [] { return Find("_rewardAnimation") || Find("_gotItButton"); });
    Until("the telephone again", [&] {
      // The condition itself taps, once a round. Tap runs two frames, so the return below has to
      // look at the screen anew.
      if (const auto done = Find("_gotItButton")) Tap(done->WorldBound().Center());
      else if (Find("_rewardAnimation")) Tap(Vector2{195, 400});
      return !Find("_rewardAnimation") && !Find("_gotItButton");
    });
  };

  Tap("_phoneContainer");
  Until("who calls", [] { return Find<UI::UIUnfoldingLabel>() != nullptr; });
  SavePicture("season-call");
  TurnTwice<UI::UIUnfoldingLabel>();
  Until("the requests, after the story", [&] {
    // Stops tapping once the requests are there, or a tap meant for the story could land on one of
    // them.
    if (!Find<UI::UISeasonRequests>()) Tap(Vector2{195, 300});
    return Find<UI::UISeasonQuestCell>() != nullptr;
  });
  EXPECT_FALSE(SeasonPassManager::Instance()->IsDailyCallAvailable());

  const auto before = Current()->CollectedXp;
  Tap("_claimButton");
  Until("more XP", [&] { return Current()->CollectedXp > before; });

  Tap("_currentLevel");
  Until("the way", [] { return Find<UI::UISeasonPassTierCell>() != nullptr; });
  Tap("a reward", [] {  // its sign moves
    return Search(Screen::Root(), [](auto& element) { return element.ClassListContains("season-tier-item--claimable"); });
  });
  closeRewards();
  // Only one reward was taken; _claimAllButton needs the others further down.
  EXPECT_TRUE(Current()->HasUnclaimedStoryRewards());

  Tap("_activateContainer");
  Tap("_buyButton");
  TapText(Strings::buy);
  Until("the pass", [&] { return Current()->HasPremium; });
  Tap("_claimAllButton");
  closeRewards();
  EXPECT_FALSE(Current()->HasUnclaimedStoryRewards());
  SavePicture("season-claimed");

  // The next season begins while one looks at what is asked for in this one.
  ScheduleCommand(RouteToSeasonPhone{RouteToSeasonPhone::StoryPhonePage::Requests});
  // Has to be seen first, or its absence in the next wait would prove nothing about the new
  // season.
  Until("what is begun", [] { return FindText("1/3") != nullptr; });
  server->Exclusively([&] { town->Seasons().BeginAnew(*server->FindAccount(&Loopback::Account::username, "ada")); });
  Until("other requests", [] { return FindText("0/3") && !FindText("1/3"); });
  EXPECT_TRUE(Current()->IsUserOnboarded());

  // So does another day.
  SeasonQuestGroup yesterday{.ResetsAt = Clock::Current().UtcNow() + std::chrono::seconds(2)};
  // With a ProgressMax of 1 it can't pass for one of today's, which are known by "0/3".
  yesterday.Quests.push_back(std::make_shared<SeasonQuest>(SeasonQuest{.Text = "Yesterday's", .ProgressMax = 1}));
  const SeasonRequests requests{.DailyQuests = std::make_shared<SeasonQuestGroup>(std::move(yesterday))};
  Signal::Dispatch(Signals::SeasonRequestsUpdated{std::make_shared<SeasonRequests>(requests)});
  Until("yesterday's", [] { return FindText("Yesterday's") != nullptr; });
  // The test sends nothing more: the client itself has to replace the group once its two seconds
  // are over.
  Until("today's", [] { return FindText("0/3") && !FindText("Yesterday's"); });
}

TEST_F(SeasonTest, TheFirstTimeSomebodyExplainsTheTelephone) {
  StartInSeason("ben");
  const auto open = [] { ScheduleCommand(RouteToSeasonPhone{RouteToSeasonPhone::StoryPhonePage::Apps}); };
  open();
  Until("who explains", [] { return Find<UI::UIOnboardingOverlay>() != nullptr; });
  SavePicture("season-introduction");
  TurnTwice<UI::UIOnboardingOverlay>();
  Tap("_phoneContainer");
  Settings::SeasonUnfoldingSpeed.Set(10000);  // or all of it is there after a slow frame
  Tap("_requestsApp");
  Ref<UI::UIOnboardingOverlay> told;  // what needs no finger on it
  Until("what requests bring", [&] {
    told = Find<UI::UIOnboardingOverlay>();
    return told && told->ClassListContains("pointer-hidden");
  });
  // Taps the point directly, as the other Tap waits for several still frames, in which the text
  // could unfold to its end.
  Tap(told->WorldBound().Center());  // one wants to read on, and has not read it yet
  // Time for the overlay to go away, if the tap had wrongly closed it. The same object must still
  // be there, with its text complete.
  for (int i = 0; i < 20; ++i) Frame();
  EXPECT_EQ(Find<UI::UIOnboardingOverlay>(), told);
  EXPECT_TRUE(Find<UI::UIUnfoldingLabel>()->IsUnfolded());
  Engine::InputQueue::Current().Press(Engine::Key::Escape);
  Until("the end of it", [] {
    // Leaving early counts as onboarded too, so the next open() leads straight to the apps.
    return !Find<UI::UIOnboardingOverlay>() && !Find<UI::UISeasonApps>() && Current()->IsUserOnboarded();
  });
  open();
  Until("the apps", [] { return Find<UI::UISeasonApps>() != nullptr; });

  // A request may lead elsewhere: one wants to see it then.
  const Engine::Handle home(VirtualWorld::Room::Current());
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(RoomAddress::OfCodeName("arcade-midnight"))});
  // The old room is loaded as well, so the wait holds out until its handle is empty.
  Until("another room", [&] { return !home && VirtualWorld::Room::Current() && VirtualWorld::Room::Current()->IsLoaded(); });
  Until("its buttons", [] { return Find("_historyButton") != nullptr; });
  EXPECT_FALSE(Find<UI::UISeasonApps>());
}

}  // namespace Vaziza
