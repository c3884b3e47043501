#include "ui/popups/PopupKeys.h"

#include <ranges>

#include "engine/ui/Panel.h"
#include "ui/buttons/UIButton.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

Ref<UIPopup> TopmostPopup(const Engine::VisualElement& below) {
  for (auto& child : std::views::reverse(below.Children())) {
    if (!child->IsDisplayed()) continue;
    if (auto inside = TopmostPopup(*child)) return inside;
    auto popup = std::dynamic_pointer_cast<UIPopup>(child);
    if (popup && !popup->IsClosing()) return popup;
  }
  return nullptr;
}

void AnswerWithReturn(Engine::VisualElement& buttons) {
  buttons.Schedule([&buttons] {
    const auto panel = buttons.GetPanel();
    if (!panel || panel->Focus().FocusedElement()) return;
    for (auto& child : buttons.Children()) {
      if (dynamic_cast<UIButton*>(child.get()) && child->CanGrabFocus()) return child->Focus();
    }
  }).Keep();
}

}  // namespace Vaziza::UI
