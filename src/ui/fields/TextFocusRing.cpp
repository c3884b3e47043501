#include "ui/fields/TextFocusRing.h"

#include "engine/ui/Panel.h"
#include "ui/fields/UITextFieldBase.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

// Pages and popups on their way out would take along what is typed in them.
bool IsLeaving(const Engine::VisualElement& field) {
  for (auto* element = &field; element; element = element->PhysicalParent()) {
    auto* popup = dynamic_cast<const UIPopup*>(element);
    if (element->GetUserProperty(LeavingKey) || (popup && popup->IsClosing())) return true;
  }
  return false;
}

class TextFocusRing final : public Engine::IFocusRing {
 public:
  explicit TextFocusRing(Engine::Panel& panel) : _panel(panel) {}

  Engine::VisualElement* Next(Engine::VisualElement* current, Engine::EventBase& event) override {
    const bool isTouch = event.EventTypeId() == Engine::PointerDownEvent::TypeId();
    _panel.VisualTree()->EnableInClassList("keys", !isTouch);  // where the focus is interests only who moves it
    if (!isTouch) return FindByKey(current, event);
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
  // Keys don't reach what lies behind a popup.
  Engine::VisualElement* FindByKey(Engine::VisualElement* current, Engine::EventBase& event) {
    const auto dialog = TopmostDialog(*_panel.VisualTree());
    Engine::FocusRing ring(dialog ? *dialog : *_panel.VisualTree());
    auto* const first = ring.Next(current, event);
    auto* next = first;
    while (next && next != current && IsLeaving(*next)) {
      next = ring.Next(next, event);
      if (next == first) return current;  // there is no other
    }
    return next;
  }

  Engine::Panel& _panel;
};

}  // namespace

void InstallTextFocus(Engine::Panel& panel) { panel.Focus().SetRing(std::make_unique<TextFocusRing>(panel)); }

}  // namespace Vaziza::UI
