/*
 * Builds the bar from nested elements and turns the value into a percentage width of the progress
 * element. Each setter that can change the share ends in Show, so the width follows both the range
 * and the value.
 */
#include "engine/ui/ProgressBar.h"

namespace Vaziza::Engine {

ABSTRACT_ELEMENT_CLASS(AbstractProgressBar, BindableElement, {"low-value", &AbstractProgressBar::SetLowValue},
                       {"high-value", &AbstractProgressBar::SetHighValue},
                       {"value", &AbstractProgressBar::SetValueWithoutNotify},
                       {"title", &AbstractProgressBar::SetTitle})
ELEMENT_CLASS(ProgressBar, AbstractProgressBar)

AbstractProgressBar::AbstractProgressBar() : _progress(Make<VisualElement>()), _title(Make<Label>()) {
  AddToClassList(UssClassName);
  // Returns the child so that calls can be nested: the title container goes into the background
  // first, then the title into it.
  auto add = [](VisualElement& parent, Ref<VisualElement> child, std::string_view name) -> VisualElement& {
    child->AddToClassList(name);
    parent.AddPhysical(child);
    return *child;
  };
  auto& container = add(*this, Make<VisualElement>(), ContainerUssClassName);
  auto& background = add(container, Make<VisualElement>(), BackgroundUssClassName);
  add(background, _progress, ProgressUssClassName);
  add(add(background, Make<VisualElement>(), TitleContainerUssClassName), _title, TitleUssClassName);
  Show();
}

void AbstractProgressBar::SetLowValue(float value) {
  _lowValue = value;
  Show();
}

void AbstractProgressBar::SetHighValue(float value) {
  _highValue = value;
  Show();
}

void AbstractProgressBar::SetValue(float value) {
  if (value == _value) return;
  const float previous = _value;
  SetValueWithoutNotify(value);
  if (GetPanel()) SendEvent(*FloatChangeEvent::GetPooled(previous, value));
}

void AbstractProgressBar::SetValueWithoutNotify(float value) {
  _value = value;
  Show();
}

void AbstractProgressBar::Show() {
  // From 50 to 150, a value of 75 gives a share of 0.25 and a width of 25%. An empty or reversed
  // range gives 0 without a division, and so does a share that is not a number.
  const float range = _highValue - _lowValue, share = range > 0 ? (_value - _lowValue) / range : 0;
  _progress->Style().SetWidth(Length::Percent(share > 0 ? std::min(share, 1.0f) * 100 : 0));
}

}  // namespace Vaziza::Engine
