#include "ui/fields/TextFocusRing.h"

#include "engine/ui/Panel.h"
#include "ui/fields/UITextFieldBase.h"

namespace Vaziza::UI {

namespace {

class TextFocusRing final : public Engine::IFocusRing {
 public:
  explicit TextFocusRing(Engine::Panel& panel) : _panel(panel), _otherwise(*panel.VisualTree()) {}

  Engine::VisualElement* Next(Engine::VisualElement* current, Engine::EventBase& event) override {
    if (event.EventTypeId() != Engine::PointerDownEvent::TypeId()) return _otherwise.Next(current, event);
    const auto target = event.Target();
    for (auto* element = target.get(); element; element = element->PhysicalParent()) {
      if (auto* field = dynamic_cast<UITextFieldBase*>(element)) return field->HasFocus() ? current : field;
      if (dynamic_cast<Engine::TextFieldInput*>(element) || !element->IsFocusable()) continue;
      _panel.Blur();  // later: whoever gets it until then keeps the keyboard up
      return current;
    }
    return current;
  }

 private:
  Engine::Panel& _panel;
  Engine::FocusRing _otherwise;
};

}  // namespace

void InstallTextFocus(Engine::Panel& panel) { panel.Focus().SetRing(std::make_unique<TextFocusRing>(panel)); }

}  // namespace Vaziza::UI
