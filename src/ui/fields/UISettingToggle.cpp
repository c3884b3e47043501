/*
 * Adds a switch to a settings row and lets a press anywhere on the row flip it. The switch alone
 * holds the value, and its changes are sent again in the name of the row.
 */
#include "ui/fields/UISettingToggle.h"

#include "device/audio/PlaySound.h"
#include "ui/fields/UISwitchToggle.h"

namespace Vaziza::UI {

VIEW_CLASS(UISettingToggle, UISettingElement, {"value", &UISettingToggle::SetValueWithoutNotify})

void UISettingToggle::OnCreated() {
  UISettingElement::OnCreated();
  AddToClassList("setting-toggle");
  _toggle = Engine::Make<UISwitchToggle>();
  _toggle->SetName("_toggle");
  Add(_toggle);
  _toggle->AnswerFor(*this);
  _toggle->RegisterCallback<Engine::BoolChangeEvent>([this](Engine::BoolChangeEvent& change) {
    change.StopPropagation();  // listeners hear of it from this view
    SendEvent(*Engine::BoolChangeEvent::GetPooled(change.previousValue, change.newValue));
    // Tied to the event, so a SetValue that changes something is heard too, while
    // SetValueWithoutNotify stays silent.
    PlaySound(change.newValue ? Sounds::ToggleOn() : Sounds::ToggleOff());
  }).Keep();
}

bool UISettingToggle::Value() const { return _toggle->Value(); }
void UISettingToggle::SetValue(bool value) { _toggle->SetValue(value); }
void UISettingToggle::SetValueWithoutNotify(bool value) { _toggle->SetValueWithoutNotify(value); }

}  // namespace Vaziza::UI
