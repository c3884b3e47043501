/*
 * Runs a switch that is on or off. A press on it, or on a row given to AnswerFor, flips it through
 * SetValue, which sends an event if the value differs.
 */
#include "ui/fields/UISwitchToggle.h"

#include "engine/ui/StyleSheet.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UISwitchToggle, Engine::VisualElement)

UISwitchToggle::UISwitchToggle() {
  AddToClassList("switch-toggle");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/fields/UISwitchToggle.css"));
  auto thumb = Engine::Make<VisualElement>();
  thumb->SetName("_thumb");
  AddPhysical(std::move(thumb));
}

void UISwitchToggle::OnCreated() {
  VisualElement::OnCreated();
  BindPress(*this, [this] { SetValue(!_value); });
}

void UISwitchToggle::AnswerFor(Engine::VisualElement& row) {
  BindPress(row, [this] {
    // The row can still be pressed while the switch is hidden or disabled, so this is asked at
    // each press.
    if (IsDisplayed() && EnabledInHierarchy()) SetValue(!_value);
  }, {.effect = PressEffect::NONE});
}

void UISwitchToggle::SetValue(bool value) {
  if (value == _value) return;
  SetValueWithoutNotify(value);
  // Equal values have returned above, so the previous one can only be the opposite.
  SendEvent(*Engine::BoolChangeEvent::GetPooled(!value, value));
}

void UISwitchToggle::SetValueWithoutNotify(bool value) {
  _value = value;
  SetCheckedPseudoState(value);
}

// A finger can hit a little above and below what is seen.
bool UISwitchToggle::ContainsPoint(Vector2 local) const {
  constexpr float Touch = 44;
  // A switch 28 high gets (44 - 28) / 2 = 8 more on either side; one of 44 or higher gets nothing.
  const float width = Layout().width, height = Layout().height, beyond = std::max(Touch - height, 0.0f) / 2;
  return Rect{0, -beyond, width, height + 2 * beyond}.Contains(local);
}

}  // namespace Vaziza::UI
