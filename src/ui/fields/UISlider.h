#pragma once
#include "ui/UIView.h"

namespace Vaziza::Engine {
class SliderInt;
}

namespace Vaziza::UI {

// Chooses a whole number, with a dot for each. Sends an IntChangeEvent.
class UISlider : public UIView {
  VIEW(UISlider)

 public:
  void SetDots(int count) { _dotCount = count; }  // before it is bound; -1: one for each value

  int LowValue() const;
  void SetLowValue(int value);
  int HighValue() const;
  void SetHighValue(int value);
  int Value() const;
  void SetValue(int value);
  void SetValueWithoutNotify(int value);

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void SetUpDots();
  void PlaceKnob();

  BIND(Engine::SliderInt, _slider);
  BIND(Engine::VisualElement, _dotContainer);
  BIND(Engine::VisualElement, _knob);
  BIND(Engine::VisualElement, _foreground);
  int _dotCount = -1;
};

}  // namespace Vaziza::UI
