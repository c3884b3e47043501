#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// Three dots that pulse one after another while they are shown.
class UITypingIndicator : public Engine::VisualElement {
  ELEMENT(UITypingIndicator)

 public:
  UITypingIndicator();

 protected:
  void ExecuteDefaultAction(Engine::EventBase& event) override;

 private:
  void SetPulsing(bool isPulsing);
  bool _isPulsing = false;
};

}  // namespace Vaziza::UI
