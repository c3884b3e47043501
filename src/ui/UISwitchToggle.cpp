/*
 * A switch that holds one bool, flips it on each press and mirrors it in the checked pseudo state.
 */
#include "ui/UISwitchToggle.h"

#include "engine/ui/StyleSheet.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UISwitchToggle, Engine::VisualElement)

UISwitchToggle::UISwitchToggle() {
  AddToClassList("switch-toggle");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/UISwitchToggle.css"));
  auto thumb = Engine::Make<VisualElement>();
  thumb->SetName("_thumb");
  AddPhysical(std::move(thumb));
}

void UISwitchToggle::OnCreated() {
  VisualElement::OnCreated();
  BindPress(*this, [this] { SetValue(!_value); });
}

void UISwitchToggle::SetValue(bool value) {
  // Setting the present value sends no event, so a listener that writes the same value back does
  // not start a loop.
  if (value == _value) return;
  SetValueWithoutNotify(value);
  SendEvent(*Engine::BoolChangeEvent::GetPooled(!value, value));
}

void UISwitchToggle::SetValueWithoutNotify(bool value) {
  _value = value;
  SetCheckedPseudoState(value);
}

}  // namespace Vaziza::UI
