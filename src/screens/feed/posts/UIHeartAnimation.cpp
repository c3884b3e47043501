/*
 * Pops up a heart at a point of the panel, where it swells, tilts, drifts upwards and fades. Play
 * makes a new view for each heart, and Start runs its animation. When that stops, the view removes
 * and disposes itself, so callers keep nothing.
 */
#include "screens/feed/posts/UIHeartAnimation.h"

#include "core/tween/TweenStyle.h"
#include "engine/Random.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIHeartAnimation, UIView)

void UIHeartAnimation::Play(Vector2 position) {
  auto heart = Instantiate<UIHeartAnimation>();
  AddToScreen(heart);
  heart->Start(position);
}

void UIHeartAnimation::Start(Vector2 position) {
  constexpr float half = 40;
  // A tap at (200, 300) starts the heart's translation at (160, 260).
  const Vector3 from{position.x - half, position.y - half, 0};
  const Vector3 drift{Engine::RandomBetween(-30, 30), Engine::RandomBetween(-40, -10), 0};
  auto& heart = *_heart;
  // The last tweens end together: 0.48 + 0.32 and 0.16 + 0.64 are both 0.8 seconds.
  _animation =
      Tween::Group(StyleOf(heart))
          .Element(TweenScale(heart, 0.1f, 1.3f).Duration(0.48f).EaseOutBack())
          .Element(TweenRotate(heart, Engine::Rotate{{drift.x > 0 ? 15.0f : -15.0f}}).Duration(0.4f).EaseOutBack())
          .Element(TweenScale(heart, 1.3f, 1).Delay(0.48f).Duration(0.32f).EaseOutBack())
          .Element(TweenOpacity(heart, 1, 0).Delay(0.16f).Duration(0.64f))
          .Element(TweenTranslate(heart, from, from + drift).Duration(0.8f).EaseOutBack())
          .OnStop([this] {
            // Leaving the hierarchy may drop the last other reference, and Dispose still needs the
            // view.
            const auto keep = Share();
            RemoveFromHierarchy();
            Dispose();
          })
          .Play();
}

}  // namespace Vaziza::UI
