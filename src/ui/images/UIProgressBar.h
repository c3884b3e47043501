/*
 * A plain horizontal bar whose value is a fraction, not a percentage; SetProgress and SetValue do
 * the same.
 */
#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

class UIProgressBar : public Engine::VisualElement {
  ELEMENT(UIProgressBar)

 public:
  UIProgressBar();

  float Value() const { return _value; }  // 0 to 1
  void SetValue(float value);
  void SetProgress(float progress) { SetValue(progress); }
  void Setup(const Color& backgroundColor, const Color& progressColor);

 private:
  // Made along with the object, so the constructor can already style and nest them.
  Ref<VisualElement> _background = Engine::Make<VisualElement>(), _progress = Engine::Make<VisualElement>();
  float _value = 0;
};

}  // namespace Vaziza::UI
