/*
 * Makes a focusable box with an inner content element, where added children go because
 * ContentContainer returns it.
 */
#include "ui/buttons/UIButton.h"

#include "device/gestures/GestureEvents.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIButton, Engine::VisualElement)

UIButton::UIButton() : _content(Engine::Make<VisualElement>()) {
  AddToClassList(UssButton);
  SetFocusable(true);
  _content->AddToClassList(UssButtonContent);
  // A submit event aimed at something inside the button is not taken for its own.
  RegisterCallback<Engine::NavigationSubmitEvent>([this](Engine::NavigationSubmitEvent& event) {
    if (event.Target().get() == this && EnabledInHierarchy()) SendEvent(*PressEvent::GetPooled());
  }).Keep();
  // Add would put the content into itself.
  AddPhysical(_content);
}

UIButton::UIButton(LocalizedString text) : UIButton() { _content->Add(Engine::Make<UILabel>(text)); }

UIButton::UIButton(std::string text) : UIButton() { _content->Add(UILabel::PreLocalized(std::move(text))); }

}  // namespace Vaziza::UI
