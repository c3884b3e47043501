#pragma once
#include "core/tween/TweenStyle.h"

namespace Vaziza::UI {

// The movements of the interface. Each puts the element where it begins and gives back a tween that is still to be
// played, alone or as a part of others. Durations are in seconds; right and left change sides with the language.
class UIAnimation {
 public:
  using Element = Engine::VisualElement;

  // The device keeps its full frame rate while it runs.
  static Tween Interactive(Tween tween);

  static Tween UpScaleOutBack(Element& element, float duration = 0.2f, float amplitude = 0.5f, float startScale = 0.1f);
  static Tween DownScaleInBack(Element& element, float duration = 0.2f, float amplitude = 0.5f);
  static Tween UpScaleBounceContract(Element& element, float duration = 0.2f, float contract = 0.9f);
  static Tween DownScale(Element& element, float duration = 0.2f);
  static Tween BounceLoop(Element& element, float duration = 0.2f);
  static Tween FadeIn(Element& element, float duration = 0.2f) { return Fade(element, 0, 1, duration); }
  static Tween FadeOut(Element& element, float duration = 0.2f) { return Fade(element, 1, 0, duration); }
  static Tween Fade(Element& element, float start, float end, float duration = 0.2f);
  static Tween Rotate(Element& element, float from, float to, float duration);  // degrees
  static Tween Rotate360(Element& element, float duration) { return Rotate(element, 0, 360, duration); }
  static Tween ExplanatoryScaleIn(Element& element);
  static Tween ExplanatoryScaleInArrow(Element& element, bool invertX = false);

  // From and to the edges of the screen
  static Tween SlideInLeft(Element& element, float duration = 0.2f) { return SlideIn(element, {-1, 0}, duration); }
  static Tween SlideOutLeft(Element& element, float duration = 0.2f) { return SlideOut(element, {-1, 0}, duration); }
  static Tween SlideInRight(Element& element, float duration = 0.2f) { return SlideIn(element, {1, 0}, duration); }
  static Tween SlideOutRight(Element& element, float duration = 0.2f) { return SlideOut(element, {1, 0}, duration); }
  static Tween SlideInBottom(Element& element, float duration = 0.2f) { return SlideIn(element, {0, 1}, duration); }
  static Tween SlideOutBottom(Element& element, float duration = 0.2f) { return SlideOut(element, {0, 1}, duration); }
  static Tween SlideInTop(Element& element, float duration = 0.2f) { return SlideIn(element, {0, -1}, duration); }
  static Tween SlideOutTop(Element& element, float duration = 0.2f) { return SlideOut(element, {0, -1}, duration); }

  // One element takes the place of another. Direction 1 moves them to the right, -1 to the left. The other two hide the
  // one that leaves.
  static Tween PushTransition(const TweenTarget& target, Element& from, Element& to, float duration, float direction);
  static Tween PushLeft(const TweenTarget& target, Element& left, Element& right, float duration);
  static Tween PushRight(const TweenTarget& target, Element& left, Element& right, float duration);

  struct PopIn {
    float duration = 0.3f, strength = 0.6f;
    bool secondaryBounce = true;
    float startScale = 0.01f, initialDelay = 0;
  };
  static Tween AnimatePopIn(Element& element, PopIn options);
  static Tween AnimatePopIn(Element& element) { return AnimatePopIn(element, {}); }
  static Tween ClaimIndicatorBounce(Element& indicator, float duration = 0.75f, float offsetY = 5);  // for ever

  // All cells of a list at once
  static Tween CellsHidingTween(Element& cells) { return TweenOpacity(cells, 1, 0).Duration(0.1f); }
  static Tween CellsShowingTween(Element& cells) { return TweenOpacity(cells, 0, 1).Duration(0.1f); }

  // What was let go at a speed, in units a second, and keeps a part of it in each millisecond. Invalid if it is too
  // slow to go anywhere. The member is a float of the target:
  //
  //   UIAnimation::Inertia<&UIMap::Angle, &UIMap::SetAngle>(ShareMap(), Angle(), velocity, 0.998f).Play();
  template <auto Get, auto... Set>
  static Tween Inertia(const TweenTargetOf<MemberClass<Get>>& target, float start, float velocity, float decel) {
    return Inertia(MemberTween<Get, Set...>(target), start, velocity, decel);
  }
  // The same between two limits. Beyond them it slows down with another part, and has to be brought back afterwards.
  struct Clamp {
    float min, max;
    float decel = 0.97f;
  };
  template <auto Get, auto... Set>
  static Tween ClampedInertia(const TweenTargetOf<MemberClass<Get>>& target, float start, float velocity, float decel,
                              Clamp clamp) {
    return ClampedInertia(target, MemberTween<Get, Set...>(target), start, velocity, decel, clamp);
  }
  static float VelocityAfter(float way, float velocity, float decel);
  static float EaseInertia(float t, const Vector4& parameters);  // decel, milliseconds, velocity, distance

 private:
  using MakeTween = std::function<Tween(float from, float to)>;
  template <auto Get, auto... Set>
  static MakeTween MemberTween(const TweenTargetOf<MemberClass<Get>>& target) {
    return [&target](float from, float to) { return TweenOf<Get, Set...>(target, from, to); };
  }
  static Tween Inertia(const MakeTween& make, float start, float velocity, float decel);
  static Tween ClampedInertia(const TweenTarget& target, const MakeTween& make, float start, float velocity,
                              float decel, Clamp clamp);
  static Tween Slide(Element& element, Vector3 from, Vector3 to, float duration);
  static Vector3 Beyond(const Element& element, Vector2 edge);
  static Tween SlideIn(Element& element, Vector2 edge, float duration);
  static Tween SlideOut(Element& element, Vector2 edge, float duration);
};

}  // namespace Vaziza::UI
