#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// Lets the grey shapes pulse that stand for content while it loads: everything with the class "skeleton-animatable".
// The pulse sweeps over the screen from its upper left corner.
class SkeletonLoadingAnimator {
 public:
  using Elements = std::vector<Ref<Engine::VisualElement>>;
  static constexpr std::string_view UssSkeletonAnimatableClass = "skeleton-animatable";

  SkeletonLoadingAnimator() = default;
  SkeletonLoadingAnimator(const SkeletonLoadingAnimator&) = delete;
  ~SkeletonLoadingAnimator() { StopAnimation(); }

  void StartAnimation(const Elements& elements);  // of these alone
  void StartAnimationOnAnimatable(const Elements& elements) { StartAnimation(GetAnimatableElements(elements)); }
  void AddAnimation(const Elements& elements);  // to those that pulse already
  void StopAnimation();

  static Elements GetAnimatableElements(const Elements& elements);  // these, or what is inside them

  // From the shapes to what has been loaded
  static void AnimateLoadedFadeOut(const Elements& elements, std::function<void()> onStop) {
    StartLoadedFadeOutAnimation(GetAnimatableElements(elements), std::move(onStop));
  }
  static void AnimateLoadedFadeIn(const Elements& elements) {
    StartLoadedFadeInAnimation(GetAnimatableElements(elements));
  }
  static void StartLoadedFadeOutAnimation(const Elements& elements, std::function<void()> onStop);
  static void StartLoadedFadeInAnimation(const Elements& elements);

 private:
  struct AnimatedElement {
    Ref<Engine::VisualElement> element;
    Tween tween;
  };
  std::vector<AnimatedElement> _animations;
};

}  // namespace Vaziza::UI
