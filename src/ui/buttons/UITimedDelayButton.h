#pragma once
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// A button that cannot be pressed by accident: it takes no touches until a fill has swept across it.
class UITimedDelayButton : public Engine::VisualElement {
  ELEMENT(UITimedDelayButton)

 public:
  UITimedDelayButton();
  VisualElement& ContentContainer() override { return *_content; }
  void EnableInteraction(bool enable);
  void ForgetCallbacks() override;

 protected:
  void OnCreated() override;

 private:
  static constexpr float Delay = 2;  // seconds

  Ref<VisualElement> _fillContent = Engine::Make<VisualElement>(), _content = Engine::Make<VisualElement>();
  Tween _fillTween;
};

}  // namespace Vaziza::UI
