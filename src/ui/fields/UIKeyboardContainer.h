#pragma once
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

struct NativeKeyboardSizeChanged;

// Heights are those of the container, in units.
struct KeyboardContainerStateChangeEvent : Engine::EventOf<KeyboardContainerStateChangeEvent> {
  static constexpr std::string_view Name = "KeyboardContainerStateChangeEvent";
  bool IsKeyboardVisible = false;
  float From = 0, To = 0;
  float Duration = 0;  // in seconds
};

// Stands below what has to stay in sight while one types, and grows to what the keyboard covers of its page.
class UIKeyboardContainer : public Engine::VisualElement {
  ELEMENT(UIKeyboardContainer)

 public:
  UIKeyboardContainer();

  std::function<void()> OnAnimationStart, OnAnimationEnd;
  void ForgetCallbacks() override;

 private:
  float ContentHeight();
  void OnKeyboardChanged(const NativeKeyboardSizeChanged& change);
  float TargetHeight(float keyboardHeight) const;
  void SendChange(const KeyboardContainerStateChangeEvent& change);

  Connection _listening;
  std::optional<float> _restoreHeight;  // without a keyboard
  Tween _animation;
};

}  // namespace Vaziza::UI
