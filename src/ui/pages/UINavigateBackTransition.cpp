/*
 * Moves the two upper pages by one progress, from 0 with the top page in place to 1 with it gone.
 * Drag sets it directly, while Cancel and Complete let a tween carry it to an end, then reset the
 * views and run the given action. Grab comes before Drag, whose distance counts from the progress
 * at that moment.
 */
#include "ui/pages/UINavigateBackTransition.h"

#include "l10n/RightToLeft.h"
#include "ui/UIAnimation.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

UINavigateBackTransition::UINavigateBackTransition(Parts parts) : _parts(std::move(parts)) {
  _parts.LeftView->SetDisplay(true);
  _parts.Background->Style().SetOpacity(1);
}

void UINavigateBackTransition::Grab() {
  Abandon();
  _grabbedAt = _progress;
}

void UINavigateBackTransition::Drag(float distance) { UpdateProgress(_grabbedAt + distance / _parts.Width); }

void UINavigateBackTransition::UpdateProgress(float progress) {
  _progress = std::clamp(progress, 0.0f, 1.0f);
  auto& left = _parts.LeftView->Style();
  // At 0.5 the lower page has opacity 0.55, scale 0.95 and lies a quarter of a width aside.
  left.SetOpacity((9 * _progress + 1) / 10);
  left.SetScale(Engine::Scale(Vector2{1, 1} * ((_progress + 9) / 10)));
  const float way = Localization::RightToLeft::IsEnabled() ? -_parts.Width : _parts.Width;
  left.SetTranslate(Engine::Translate{(_progress - 1) * way / 2, 0});
  _parts.RightView->Style().SetTranslate(Engine::Translate{_progress * way, 0});
  // A drag fades the header out. Once completed from 0.6 it fades in again: 0.8 gives 0.5 and 1
  // gives 1.
  const float header = _completedFrom ? (_progress - *_completedFrom) / (1 - *_completedFrom) : 1 - _progress;
  for (auto& element : _parts.Headers) element->Style().SetOpacity(header);
}

void UINavigateBackTransition::Cancel(std::function<void()> end) {
  MoveTo(0, UINavigationController::PushAnimationDuration * _progress, std::move(end));
}

void UINavigateBackTransition::Complete(float velocity, std::function<void()> end) {
  // With a width of 400, a velocity of 800 halves the duration; a slow finger never lengthens it.
  const float speed = std::max(velocity / _parts.Width, 1.0f);
  const float duration = UINavigationController::PushAnimationDuration * (1 - _progress) / speed;
  // At 1 the header's formula would divide by zero.
  if (_progress < 1) _completedFrom = _progress;
  MoveTo(1, duration, std::move(end));
}

void UINavigateBackTransition::MoveTo(float progress, float duration, std::function<void()> end) {
  auto stop = [this, end = std::move(end)] {
    ResetViews();
    end();
  };
  if (progress == _progress) return stop();
  auto tween = TweenOf<&UINavigateBackTransition::Progress, &UINavigateBackTransition::UpdateProgress>(
      shared_from_this(), _progress, progress);
  _moving = UIAnimation::Interactive(tween).Duration(duration).OnStop(std::move(stop)).Play();
}

void UINavigateBackTransition::Finish() {
  // Stopping the tween this way still runs its end action, unlike Abandon.
  if (_moving.IsValid()) _moving.Stop();
  else ResetViews();
}

void UINavigateBackTransition::Abandon() { _moving.Stop(false); }

void UINavigateBackTransition::ResetViews() {
  _parts.Background->Style().SetOpacity(0);
  _parts.LeftView->SetDisplay(false);
  for (auto* view : {_parts.LeftView.get(), _parts.RightView.get()}) {
    view->Style().SetOpacity(1);
    view->Style().SetScale(Engine::StyleKeyword::Null);
    view->Style().SetTranslate(Engine::StyleKeyword::Null);
  }
  for (auto& element : _parts.Headers) element->Style().SetOpacity(1);
}

}  // namespace Vaziza::UI
