#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// On or off. Sends a BoolChangeEvent.
class UISwitchToggle : public Engine::VisualElement {
  ELEMENT(UISwitchToggle)

 public:
  UISwitchToggle();

  bool Value() const { return _value; }
  void SetValue(bool value);
  void SetValueWithoutNotify(bool value);
  void AnswerFor(Engine::VisualElement& row);  // in which it stands beside its words: they are as good as it
  bool ContainsPoint(Vector2 local) const override;

 protected:
  void OnCreated() override;

 private:
  bool _value = false;
};

}  // namespace Vaziza::UI
