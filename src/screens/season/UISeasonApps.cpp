/*
 * Shows the telephone's page of apps: launchers for requests and rewards, and one that claims free
 * XP. UISeasonApps::Update reads the current season, switches between the apps and the message
 * that there is none, and passes the state on to the launchers. Open checks that an app is
 * installed and the season still live before it pushes a page onto the telephone around it. The
 * rewards app appears installed once the user is onboarded, or after the introduction has run
 * InstallRewardsApp. The free XP launcher also updates itself every second while displayed, for
 * its countdown.
 */
#include "screens/season/UISeasonApps.h"

#include "core/Dates.h"
#include "core/tween/TweenStyle.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/PhoneIntroduction.h"
#include "screens/season/UISeasonPass.h"
#include "screens/season/UISeasonRequests.h"
#include "screens/season/UIStoryPointsAnimation.h"
#include "social/UnseenIndicators.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/RadialProgress.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonAppLauncher, UIView, {"icon-addressable", &UISeasonAppLauncher::SetIconAddressable},
           {"label-key", &UISeasonAppLauncher::SetLabelKey})
VIEW_CLASS(FreeXpAppLauncher, UIView)
VIEW_CLASS(UISeasonApps, UIView)

// --- An app

void UISeasonAppLauncher::Bind() {
  if (!_iconName.empty()) _icon->Load("addressables://" + _iconName);
  if (!_labelKey.empty()) _label->SetKey(_labelKey);
  ShowIndicator(false);
  // Puts the class and the progress ring in line with the state the launcher starts in.
  SetState(_state);
}

void UISeasonAppLauncher::SetState(InstallationState state) {
  _state = state;
  SetEnumClass(*this, "InstallationState", state);
  _progress->SetDisplay(state == InstallationState::Installing);
}

void UISeasonAppLauncher::SetInstalled(bool isInstalled) {
  // An Update during the animation must not cut it short; Install sets the final state itself.
  if (_state == InstallationState::Installing) return;
  SetState(isInstalled ? InstallationState::Installed : InstallationState::NotInstalled);
}

void UISeasonAppLauncher::ShowIndicator(bool isShown) { _indicator->SetDisplay(isShown); }

Task<> UISeasonAppLauncher::Install() {
  // Keeps the launcher alive over the waits; once it is disposed of, the loop ends and nothing
  // more is touched.
  const auto self = std::static_pointer_cast<UISeasonAppLauncher>(Share());
  SetState(InstallationState::Installing);
  _label->SetText(Strings::installing);
  for (float progress = 0; progress < 100 && !self->IsDisposed();) {
    // Slow at both ends: 20 steps to 10, 81 to 91 and 36 to 100, so 137 steps with a delay of 38
    // each, 5206 in all.
    progress += progress < 10 ? 0.5f : progress > 90 ? 0.25f : 1;
    self->_progress->SetProgress(std::min(progress, 100.f));
    co_await Async::Delay(38);
  }
  if (self->IsDisposed()) co_return;
  // Brings back the app's name, which the installing text had replaced.
  self->_label->SetKey(self->_labelKey);
  self->SetState(InstallationState::Installed);
}

// --- Free XP

void FreeXpAppLauncher::Bind() {
  BindPress(*this, [this] { Claim(); });
  Update();
}

void FreeXpAppLauncher::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) { Update(); });
  WhileDisplayed(Schedule([this] { Update(); }, {.every = 1}));
}

void FreeXpAppLauncher::OnDisplayEnd() {
  // Stops the endless tween before the view goes; Update starts it again if a claim is ready.
  Glow(false);
  UIView::OnDisplayEnd();
}

void FreeXpAppLauncher::Update() {
  const auto season = CurrentSeason();
  // Points into the season, which the Ref above keeps alive for the rest of the method.
  const auto* claims = season && season->FreeXpClaimInfo ? &*season->FreeXpClaimInfo : nullptr;
  SetDisplay(claims && !season->StoryPointIconUrl.empty());
  if (!claims) return;
  // exchange returns the previous URL, so the icon is loaded when it changes and not every second.
  if (std::exchange(_iconUrl, season->StoryPointIconUrl) != season->StoryPointIconUrl) _icon->Load(_iconUrl);

  const bool isReady = season->CanClaimFreeXp(), isOut = claims->CurrentClaimsToday >= claims->MaxClaimsPerDay;
  const int left = SecondsUntil(claims->NextClaimAt);
  EnableInClassList("free-xp-app-launcher--claim-ready", isReady);
  EnableInClassList("free-xp-app-launcher--claim-in-cooldown", !isReady);
  EnableInClassList("free-xp-app-launcher--out-of-claims", isOut);
  _iconBackground->Style().SetBackgroundColor(season->Color);
  _claimLabel->SetDisplay(isReady);
  // Once the time is up but nothing can be claimed, only the daily counter remains.
  _timeRemainingLabel->SetDisplay(!isReady && left > 0);
  _timeRemainingLabel->SetPrelocalizedText(LocalizedValue::TimeLeft(left).Value);
  _dailyCounterLabel->SetDisplay(!isReady);
  // Two of five claims read as 2/5, followed by the word for today.
  _dailyCounterLabel->SetPrelocalizedText(fmt::format("{}/{} {}", claims->CurrentClaimsToday, claims->MaxClaimsPerDay,
                                                      std::string(Strings::today)));
  Glow(isReady && IsDisplayed());

  constexpr double pause = 300;
  // Asks only when the day's claims are used up and the countdown is over, and then not again for
  // 300 seconds, though this runs every second.
  if (!isOut || left > 0 || Clock::Current().Seconds() < _nextQuestion) return;
  _nextQuestion = Clock::Current().Seconds() + pause;
  if (IsDisplayed()) Module::Get<SeasonPassManager>().LoadCurrentSeason();  // another day may have begun
}

void FreeXpAppLauncher::Glow(bool isReady) {
  // The tween itself is the state: a second call with the same value neither restarts nor stops
  // it.
  if (isReady == _glow.IsValid()) return;
  if (!isReady) {
    _glow.Stop(false);
    // Stopping leaves icon and background wherever the tween had them, so both are put back.
    _icon->Style().SetTranslate(Engine::Translate{});
    _iconBackground->Style().SetOpacity(1);
    return;
  }
  _glow = Tween::Group(Share())
              .Element(TweenTranslate(*_icon, Vector3{}, Vector3{0, -4, 0}).Duration(2).PingPong().EaseInOutQuadratic())
              .Element(TweenOpacity(*_iconBackground, 1, 0.8f).Duration(2).PingPong().EaseInOutQuadratic())
              .Loop()
              .Play();
}

void FreeXpAppLauncher::Claim() {
  const auto season = CurrentSeason();
  if (!season || !season->CanClaimFreeXp()) return;
  // The old total and the animation are prepared before the wait, while the season they come from
  // is at hand; it plays only if the total has grown.
  Async::Run([before = season->CollectedXp, celebrate = PrepareStoryPoints(*this, season->StoryPointIconUrl)]() -> Task<> {
    co_await Module::Get<SeasonPassManager>().ClaimFreeXpAsync(SeasonPassManager::FreeXpClaimSource::App);
    const auto now = CurrentSeason();
    if (now && now->CollectedXp > before) celebrate();
  });
}

// --- All of them

void UISeasonApps::Bind() {
  BindPress(*_requestsApp, [this] {
    // Passes a function and not a view, so the page is made only after Open's checks.
    Open(*_requestsApp, []() -> Ref<UIView> { return UIView::Instantiate<UISeasonRequests>(); });
  });
  BindPress(*_rewardsApp, [this] {
    Open(*_rewardsApp, []() -> Ref<UIView> { return UIView::Instantiate<UISeasonPass>(); });
  });
  _requestsApp->SetInstalled(true);
  Update();
}

void UISeasonApps::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView.Get()}));
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) { Update(); });
  // Unseen requests have their own source and don't wait for a change of the season.
  WhileDisplayed(Indicators::Follow([this](auto& unseen) {
    _requestsApp->ShowIndicator(unseen.HasUnseenSeasonRequestItems);
  }));
  // The season may have changed while the page wasn't displayed and no signal reached it.
  Update();
}

void UISeasonApps::Update() {
  const auto season = CurrentSeason();
  _inactiveMessage->SetDisplay(!season);
  _mainContainer->SetDisplay(season != nullptr);
  if (!season) return;
  _freeXpApp->Update();
  if (!PhoneIntroduction::IsRunning()) _rewardsApp->SetInstalled(season->IsUserOnboarded());  // else that installs it
  // Comes after SetInstalled, whose result it reads: an app that isn't installed shows no
  // indicator.
  _rewardsApp->ShowIndicator(_rewardsApp->IsInstalled() && season->HasUnclaimedStoryRewards());
}

void UISeasonApps::Open(UISeasonAppLauncher& app, Ref<UIView> (*make)()) {
  if (!app.IsInstalled()) return;
  // The page may still show apps for a moment after the season's end; the press then leads to the
  // handling of that end.
  if (!CurrentSeason()) return Module::Get<SeasonPassManager>().HandleEndOfSeason();
  if (auto* phone = ISeasonPhone::Around(*this)) phone->Push(make());
}

Task<> UISeasonApps::InstallRewardsApp() {
  if (_rewardsApp->IsInstalled()) co_return;
  // Keeps the page alive during the installation, so that IsDisposed can still be asked
  // afterwards.
  const auto self = std::static_pointer_cast<UISeasonApps>(Share());
  co_await _rewardsApp->Install();
  // The indicator was held back while the app wasn't installed; now it can appear.
  if (!IsDisposed()) Update();
}

}  // namespace Vaziza::UI
