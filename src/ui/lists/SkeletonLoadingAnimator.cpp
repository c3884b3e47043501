/*
 * Lets elements pulse between full and lower opacity until they are stopped, and fades groups of
 * them out or in once. Running pulses are kept with their elements in _animations, so that
 * StopAnimation can end them and restore the opacity. The single fades are static and leave that
 * list alone.
 */
#include "ui/lists/SkeletonLoadingAnimator.h"

#include "core/tween/TweenStyle.h"
#include "engine/ui/Panel.h"

namespace Vaziza::UI {

namespace {

constexpr float HighOpacity = 1, LowOpacity = 0.6f;
constexpr float LoadedFadeDuration = 0.1f;

// Seconds: the further from the upper left corner, the later.
float DelayOf(const Engine::VisualElement& element) {
  const auto panel = element.GetPanel();
  if (!panel) return 0;
  const Rect place = element.WorldBound();
  const float whole = panel->GetScaledDisplayWidth() + panel->GetScaledDisplayHeight();
  // On a panel of 1000 x 600, an element at (400, 240) waits 640 / 1600 = 0.4 seconds. A panel
  // without size would divide by zero, which the next line turns into no delay.
  const float delay = std::abs((place.x + place.y) / whole);
  return std::isfinite(delay) ? delay : 0;
}

}  // namespace

void SkeletonLoadingAnimator::StartAnimation(const Elements& elements) {
  StopAnimation();
  AddAnimation(elements);
}

void SkeletonLoadingAnimator::AddAnimation(const Elements& elements) {
  for (auto& element : elements) {
    // A second tween on the same element would fight the first over its opacity.
    if (std::ranges::find(_animations, element, &AnimatedElement::element) != _animations.end()) continue;
    const auto pulse = TweenOpacity(*element, HighOpacity, LowOpacity).Delay(DelayOf(*element)).PingPong().Loop();
    _animations.push_back({element, pulse});
    _animations.back().tween.Play();
  }
}

void SkeletonLoadingAnimator::StopAnimation() {
  for (auto& [element, tween] : std::exchange(_animations, {})) {
    tween.Stop();
    // The tween may have stopped anywhere between the two opacities.
    element->Style().SetOpacity(HighOpacity);
  }
}

SkeletonLoadingAnimator::Elements SkeletonLoadingAnimator::GetAnimatableElements(const Elements& elements) {
  Elements found;
  for (auto& element : elements) {
    element->ForEachInHierarchy([&](Engine::VisualElement& each) {
      // If the given elements lie inside each other, one may be found twice; AddAnimation skips
      // the repetition.
      if (each.ClassListContains(UssSkeletonAnimatableClass)) found.push_back(each.Share());
    });
  }
  return found;
}

void SkeletonLoadingAnimator::StartLoadedFadeOutAnimation(const Elements& elements, std::function<void()> onStop) {
  auto all = Tween::Group({});
  for (auto& element : elements) all.Element(TweenOpacity(*element, 1, 0).Duration(LoadedFadeDuration));
  // The callback belongs to the group, not to each element's tween.
  all.OnStop(std::move(onStop)).Play();
}

void SkeletonLoadingAnimator::StartLoadedFadeInAnimation(const Elements& elements) {
  auto all = Tween::Group({});
  for (auto& element : elements) all.Element(TweenOpacity(*element, 0, 1).Duration(LoadedFadeDuration));
  all.Play();
}

}  // namespace Vaziza::UI
