/*
 * Shows how far the player is between two season tiers, and explains in a popup how the season
 * goes on. BindSeason turns the season into a range of XP, a percentage and a level, then sets
 * them at once or moves the bar there from what the previous call left in _progress and _tier. The
 * popup fits its row of steps to the width whenever its geometry changes, and scales the parts in
 * one after another the first time it is displayed.
 */
#include "screens/season/UISeasonCurrentLevel.h"

#include "core/tween/TweenStyle.h"
#include "device/audio/PlaySound.h"
#include "l10n/RightToLeft.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/Percent.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/texts/TextDirection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonCurrentLevel, UIView)
VIEW_CLASS(UISeasonInfo, UIView)

using Engine::Length;
using Engine::StyleProperty;

void UISeasonCurrentLevel::Bind() { SetTooltip(FixDirection(Strings::next_progress_reward, nullptr)); }

void UISeasonCurrentLevel::BindSeason(const Season& season) {
  // With tiers at 100 and 250 XP and 160 collected, lower is 100 and upper 250, so the label reads
  // "60/150".
  const auto current = season.CurrentTier(), next = season.NextTier();
  int64_t at = season.CollectedXp, lower = current.Tier ? current.Tier->MinXp : 0;
  int64_t upper = next.Tier ? next.Tier->MinXp : at;
  const bool isMaxed = upper == lower;
  if (isMaxed) {
    // A negative progress counts as 0, so the label doesn't start below zero.
    at = std::max(season.FinalRewardProgressXp(), 0);
    lower = 0;
    upper = season.FinalRewardRepeatXp;
  }
  EnableInClassList("season-current-level--maxed", isMaxed);
  _progressFill->Style().SetBackgroundColor(season.Color);
  _progressLabel->SetPrelocalizedText(fmt::format("{}/{}", at - lower, upper - lower));

  const float progress = Percent(at - lower, upper - lower);
  const auto level = fmt::to_string(next.Number);
  const auto move = [this](float from, float to) {
    return TweenStyle<StyleProperty::Width>(*_progressFill, Length::Percent(from), Length::Percent(to)).Duration(0.4f);
  };
  // The earlier move has to end first, as both would set the width of the same fill.
  _moving.Stop(false);
  // The first call has nothing to move from, and out of sight a move would be wasted.
  if (_progress < 0 || !IsDisplayed()) {
    _progressFill->Style().SetWidth(Length::Percent(progress));
    _levelLabel->SetPrelocalizedText(level);
  } else if (_tier < current.Number) {
    // From 80 percent of one tier to 30 of a later one, the bar runs 80 to 100, then 0 to 30.
    // Tiers skipped in between get no run of their own. The new level appears when the bar is
    // full, not before.
    _moving = Tween::Sequence(Share())
                  .Element(move(_progress, 100).OnStop([this, level] {
                    _levelLabel->SetPrelocalizedText(level);
                    PlaySound("season/Tier");
                  }))
                  .Element(move(0, progress))
                  .Play();
  } else {
    _levelLabel->SetPrelocalizedText(level);
    _moving = move(_progress, progress).Play();
  }
  // These are the goals, not what is on the screen: a call during a move starts from where that
  // move was to end.
  _progress = progress;
  _tier = current.Number;
}

// --- How it works

void UISeasonInfo::Bind() {
  const auto season = CurrentSeason();
  _titleLabel->SetEmojiPrelocalizedText(season ? season->Title : "");
  if (season) _xpIcon->Load(season->StoryPointIconUrl);
  BindPress(*_gotItButton, [this] { ClosePopupOrNavigateBack(*this); });
}

// The steps keep their places; where there is less room, all of them are smaller.
void UISeasonInfo::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  constexpr float width = 358, edges = 32;
  // A width of 211 gives (211 - 32) / 358 = 0.5; from 390 on it stays 1.
  const float scale = std::min((event.newRect.width - edges) / width, 1.f);
  // Without room the scale would be zero or negative, and a negative one mirrors, which is wanted
  // only from right to left, and only sideways.
  if (scale > 0) _way->Style().SetScale(Engine::Scale(Vector2(Localization::RightToLeft::IsEnabled() ? -scale : scale, scale)));
}

void UISeasonInfo::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (std::exchange(_hasPlayed, true)) return;
  VisualElement* parts[] = {&*_completeStep, &*_arrowOne, &*_getXpStep, &*_arrowTwo, &*_rewardsStep};
  // Each part has to vanish before the sequence starts, or it would be seen until its turn comes.
  for (auto* part : parts) part->Style().SetScale(Engine::Scale(Vector2()));
  _entrance = Tween::Sequence(Share())
                  .Element(UIAnimation::ExplanatoryScaleIn(*_completeStep))
                  .Element(Tween::Wait(Share(), 0.55f))
                  .Element(UIAnimation::ExplanatoryScaleInArrow(*_arrowOne))
                  .Element(Tween::Wait(Share(), 0.1f))
                  .Element(UIAnimation::ExplanatoryScaleIn(*_getXpStep))
                  .Element(Tween::Wait(Share(), 0.55f))
                  .Element(UIAnimation::ExplanatoryScaleInArrow(*_arrowTwo))
                  .Element(Tween::Wait(Share(), 0.1f))
                  .Element(UIAnimation::ExplanatoryScaleIn(*_rewardsStep))
                  .Play();
}

}  // namespace Vaziza::UI
