#pragma once
#include "core/tween/Tween.h"
#include "device/gestures/Gesture.h"
#include "engine/ui/StyleValues.h"

namespace Vaziza {

// Shows that an element is pressed, without ever claiming the touch. A tap that is too short for that shows it
// afterwards; a list that begins to move takes it back.
class PressFeedbackGesture : public Gesture {
 public:
  void NoticeFirstPress() { _firstPressTime = Now(); }
  void SetReleased();  // as if it had been released, for those who animate the element themselves

  void Cancel() override { Release(false); }
  void OnEnabled(bool enabled) override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 protected:
  // An element may have one gesture of each kind: what has an id of its own leaves alone what others show.
  explicit PressFeedbackGesture(double delay, int id = 0) : _delay(delay), _id(id) {}
  void EndTweens(Engine::VisualElement& element) const;
  bool IsPressed() const { return _isPressed; }
  // To be played. What has been shown before is over by then.
  virtual Tween MakePress(Engine::VisualElement& element) = 0;
  virtual Tween MakeRelease(Engine::VisualElement& element) = 0;

 private:
  void Press();
  void Release(bool showShortTap);

  const double _delay;  // seconds; the touch may still become something else
  const int _id;        // of its tweens; 0 ends all tweens of the element
  std::optional<double> _firstPressTime;
  bool _isPressed = false;
};

// The element shrinks under the finger and springs back.
class AnimatedPressAndReleaseGesture final : public PressFeedbackGesture {
 public:
  AnimatedPressAndReleaseGesture() : PressFeedbackGesture(0.04) {}

  Vector2 GetFlippedMultiplier() const;  // mirrored elements stay mirrored
  Engine::StyleScale GetScaledStyle(float scale) const { return Engine::Scale(GetFlippedMultiplier() * scale); }
  Engine::StyleScale PressedScaleStyle() const { return GetScaledStyle(0.95f); }
  Engine::StyleScale ReleasedScaleStyle() const { return GetScaledStyle(1); }

 private:
  Tween MakePress(Engine::VisualElement& element) override;
  Tween MakeRelease(Engine::VisualElement& element) override;
};

// The element's background gets a little lighter; a light one gets darker.
class AnimatedHighlightGesture final : public PressFeedbackGesture {
 public:
  static constexpr Color DefaultHighlightedBackgroundColor{1, 1, 1, 0.05f};
  AnimatedHighlightGesture() : PressFeedbackGesture(0.1, -1) {}

 private:
  Tween MakePress(Engine::VisualElement& element) override;
  Tween MakeRelease(Engine::VisualElement& element) override;

  void EndAtOnce();

  Engine::StyleColor _inlineBackground;  // before the press
  Color _background;                     // the same with sheets
  Tween _release;
  Connection _listening;
};

}  // namespace Vaziza
