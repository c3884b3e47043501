/*
 * Shows the state of the season on a button and opens its telephone, or a toast when there is no
 * season. Update derives everything from the current season and the unseen indicators: the dot,
 * the expired look and the coach mark for free XP. It runs on season and popup changes and once a
 * second. A press on the coach mark claims the XP and plays the points that were gained.
 */
#include "screens/season/UIPhoneTopBarButton.h"

#include "commands/Events.h"
#include "commands/Toasts.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/UIStoryPointsAnimation.h"
#include "social/UnseenIndicators.h"
#include "ui/VisualElementExtensions.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UICoachMark.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPhoneTopBarButton, UIView)

void UIPhoneTopBarButton::Bind() {
  BindPress(*this, [] {
    if (CurrentSeason()) ScheduleCommand(RouteToSeasonPhone{RouteToSeasonPhone::StoryPhonePage::Apps});
    else ScheduleCommand(ShowIconTextToast{Strings::next_season_coming_soon, "icon-hourglass-white"});
  });
}

void UIPhoneTopBarButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) { Update(); });
  ListenWhileDisplayed<PopupsChanged>([this](auto&) { Schedule([this] { Update(); }).Keep(); });
  // The end of a season and the next free claim depend on the clock, so signals alone aren't
  // enough.
  WhileDisplayed(Schedule([this] { Update(); }, {.every = 1}));
  // Runs when the display ends, so that the mark doesn't outlive the button on screen.
  WhileDisplayed(Connection([this] { ShowCoachMark(false); }));
}

void UIPhoneTopBarButton::Update() {
  const auto season = CurrentSeason();
  const auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>();
  const auto unseen = indicators ? indicators->Unseen() : Indicators::UnseenIndicators();
  const bool isNew = season && (season->HasUnclaimedStoryRewards() || unseen.HasUnseenSeasonRequestItems);
  _indicator->SetDisplay(isNew);
  EnableInClassList("phone-top-bar-button__expired", !season);
  ShowCoachMark(season && season->CanClaimFreeXp() && !DialogOver(*this));  // the telephone itself has it, too
}

void UIPhoneTopBarButton::ShowCoachMark(bool isShown) {
  // Update calls this every second; without a change nothing is made or removed.
  if (isShown == bool(_coachMark)) return;
  if (!isShown) {
    // The member is cleared first, so it never refers to a mark that is disposed of.
    const auto mark = std::exchange(_coachMark, nullptr);
    mark->RemoveFromHierarchy();
    return mark->Dispose();
  }
  // Showing needs a live season; Update asks for it only when there is one.
  const auto season = CurrentSeason();
  _coachMark = UICoachMark::AttachToView(*this, {.Text = Strings::claim,
                                                 .Position = UICoachMark::Position::Right,
                                                 .IconUrl = season->StoryPointIconUrl,
                                                 .BackgroundColor = season->Color});
  _coachMark->AddToClassList("season-pass-coach-mark");
  _coachMark->SetPicking(Engine::PickingMode::Position);  // others only point at something
  BindPress(*_coachMark, [this] { ClaimFreeXp(); });
}

void UIPhoneTopBarButton::ClaimFreeXp() {
  const auto season = CurrentSeason();
  if (!season || !season->CanClaimFreeXp()) return;
  // Places and XP are taken before the wait, as an Update during it may remove the mark.
  Async::Run([from = _coachMark->WorldBound().Center(), to = WorldBound().Center(), before = season->CollectedXp]() -> Task<> {
    co_await Module::Get<SeasonPassManager>().ClaimFreeXpAsync(SeasonPassManager::FreeXpClaimSource::Popover);
    const auto now = CurrentSeason();
    // From 120 to 170 plays 50 points; the same or a lower total plays none.
    if (now && now->CollectedXp > before) UIEarnedPoints::Play(*now, now->CollectedXp - before, from, to);
  });
}

}  // namespace Vaziza::UI
