/*
 * Runs a guided tour as one coroutine: a Step pairs a line of speech with the target of an
 * overlay, and show puts up the hint and waits for the overlay's answer. The requests come first,
 * then the mark that onboarding is done, then the installation of the rewards app and the first
 * reward. The season is asked for again at every step, as it may end during any wait. The running
 * flag is up from start to end, and UISeasonApps reads it to leave the rewards app to this tour.
 */
#include "screens/season/PhoneIntroduction.h"

#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/UIOnboardingOverlay.h"
#include "screens/season/UISeasonApps.h"
#include "screens/season/UISeasonHint.h"
#include "screens/season/UISeasonHudContainer.h"
#include "screens/season/UISeasonPhoneContainer.h"

namespace Vaziza::UI {

namespace {

// Format gets these for every step, StoryPoint first and Bubble second, so the texts depend on
// that order.
constexpr std::string_view StoryPoint = "<sprite=\"StoryPoint\" name=\"badge\">", Bubble = "<sprite=\"Bubble\" name=\"badge\">";

struct Step {
  LocalizedString Text;
  UIOnboardingOverlay::Options Target;
  bool IsAside = false;  // the target is where whoever talks may stand
};

const Step Open{Strings::tap_your_phone, {"season-hud-container__phone"}};
// The braces after the text are class, AllowMultipleTargets, ShowPointer and PointUp: the second
// step rings every reward and goes on at a tap anywhere.
const Step Requests[] = {
    {Strings::here_is_app_to_keep_track_of_requests, {"season-apps__app-requests"}},
    {Strings::complete_my_requests_and_ill_give_you, {"season-quest-cell__reward-container", true, false}},
    {Strings::as_our_story_continues_ill_give_you, {"season-requests-section-title--0", false, false}},
    {Strings::also_ill_give_you_daily_requests, {"season-requests-section-title--1", false, false}}};
const Step ClaimRequest{Strings::look_that_request_is_complete, {"season-quest-cell--claimable"}};
const Step Level{Strings::and_now_you_have_enough_to_get_reward, {"season-current-level__label", false, false}};
const Step Back{Strings::speaking_of_lets_download_rewards_app, {"season-phone-container__content-button"}, true};
const Step OpenRewards{Strings::there_open_rewards_app, {"season-apps__app-rewards"}};
const Step TakeReward{Strings::claim_this_reward_now, {"season-tier-item--claimable", false, true, true}};

}  // namespace

Task<> PhoneIntroduction::Run(Ref<UISeasonHudContainer> hud, CutsceneSpeaker speaker) {
  s_isRunning = true;
  // Cleans up at each co_return and also when an exception ends the work, and its Ref keeps the
  // container until then.
  const Connection end([hud] {
    s_isRunning = false;
    hud->EndIntroduction();
  });
  auto& hints = hud->Hints();
  const auto show = [&](const Step& step) -> Task<bool> {
    if (!CurrentSeason()) co_return false;
    hints.EnableInClassList("season-hint--aside", step.IsAside);
    hints.ShowHint(step.Text.Format(StoryPoint, Bubble), speaker, !step.Target.ShowPointer);
    co_return co_await UIOnboardingOverlay::Show(std::static_pointer_cast<UISeasonHintContainer>(hints.Share()), step.Target);
  };
  // What was tapped is answered by the servers; not for ever.
  const auto settle = [&]<class S>(std::type_identity<S>) -> Task<> {
    const auto block = UIView::BlockInput(true, std::static_pointer_cast<UIView>(hud->Phone().Share()));
    const auto answered = std::make_shared<bool>();
    const auto listening = Signal::AddListener<S>([answered](const S&) { *answered = true; });
    // At most 80 waits of 100, so 8000; an answer at 250 is noticed at 300, and with the pause
    // below it ends at 700.
    for (int i = 0; i < 80 && !*answered; ++i) co_await Async::Delay(100);
    co_await Async::Delay(400);
  };

  hud->ShowPhone();
  co_await Async::Delay(700);
  co_await show(Open);
  for (auto& step : Requests) {
    if (!CurrentSeason()) co_return;  // there is nothing to explain any more: the next season begins with it
    // The result is ignored: a target that never comes costs the overlay's patience, then the tour
    // goes on.
    co_await show(step);
  }
  // Who hasn't done anything yet hears nothing of it.
  if (UIOnboardingOverlay::CanShow(hints, ClaimRequest.Target) && co_await show(ClaimRequest)) {
    co_await settle(std::type_identity<Signals::SeasonRequestsUpdated>());
  }
  Module::Get<SeasonPassManager>().MarkOnboardingCompleted();
  const auto hasReward = [] {
    const auto season = CurrentSeason();
    return season && season->HasUnclaimedStoryRewards();
  };
  if (hasReward()) co_await show(Level);
  co_await show(Back);
  // Without the page of apps in the telephone the installation is left out.
  if (const auto apps = hud->Phone().Q<UISeasonApps>()) {
    const auto block = UIView::BlockInput(true);
    hints.ShowHint(Strings::installing, speaker);
    co_await apps->InstallRewardsApp();
  }
  co_await show(OpenRewards);
  // With no reward to claim the last step would wait for a cell that doesn't come.
  if (!hasReward()) co_return;
  if (co_await show(TakeReward)) co_await settle(std::type_identity<Signals::SeasonUpdated>());
}

}  // namespace Vaziza::UI
