/*
 * Shows three dots and runs endless tweens on them only while the element has a width on a panel.
 * Panel and geometry events arrive in ExecuteDefaultAction and lead to SetPulsing, which acts only
 * when the state changes.
 */
#include "screens/chat/UITypingIndicator.h"

#include "ui/UIAnimation.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UITypingIndicator, Engine::VisualElement)

UITypingIndicator::UITypingIndicator() {
  AddToClassList("typing-indicator");
  for (int i = 0; i < 3; ++i) Add(Engine::Make<VisualElement>());
}

void UITypingIndicator::ExecuteDefaultAction(Engine::EventBase& event) {
  VisualElement::ExecuteDefaultAction(event);
  const auto type = event.EventTypeId();
  if (type == Engine::DetachFromPanelEvent::TypeId()) SetPulsing(false);
  // It has no size while it is not displayed: pulsing would draw frames in which nothing changes.
  const bool mayHaveChanged =
      type == Engine::AttachToPanelEvent::TypeId() || type == Engine::GeometryChangedEvent::TypeId();
  if (mayHaveChanged) SetPulsing(Layout().width > 0);
}

void UITypingIndicator::SetPulsing(bool isPulsing) {
  // Without this, each geometry event while the dots are shown would start the pulse anew.
  if (std::exchange(_isPulsing, isPulsing) == isPulsing) return;
  constexpr float step = 0.4f, pulse = 1.2f;
  float delay = 0;
  for (auto& dot : Children()) {
    Tween::Stop(StyleOf(*dot), 0, false);
    if (!isPulsing) continue;
    TweenOpacity(*dot, 0.25f, 1).Duration(pulse).Delay(delay).EaseInOutQuadratic().PingPong().Loop().Play();
    TweenScale(*dot, 0.6f, 1.2f).Duration(pulse).Delay(delay).EaseInOutQuadratic().PingPong().Loop().Play();
    // The dots start after 0, 0.4 and 0.8 seconds, evenly spread over one pulse of 1.2.
    delay += step;
  }
}

}  // namespace Vaziza::UI
