/*
 * Runs a button that ignores the pointer for its first 2 seconds. The constructor stacks a fill
 * and the content and turns picking off; OnCreated then widens the fill from 0 to 100 percent, and
 * when that tween stops, picking is turned on.
 */
#include "ui/buttons/UITimedDelayButton.h"

#include "engine/ui/StyleSheet.h"
#include "ui/UIAnimation.h"
#include "ui/buttons/UIButton.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UITimedDelayButton, Engine::VisualElement)

UITimedDelayButton::UITimedDelayButton() {
  AddToClassList(UIButton::UssButton);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/buttons/UITimedDelayButton.css"));
  SetFocusable(true);
  _fillContent->AddToClassList("button-timed-fill-element");
  _content->AddToClassList(UIButton::UssButtonContent);
  AddPhysical(_fillContent);
  AddPhysical(_content);
  EnableInteraction(false);
}

void UITimedDelayButton::OnCreated() {
  using Engine::Length;
  VisualElement::OnCreated();
  const auto fill =
      TweenStyle<Engine::StyleProperty::Width>(*_fillContent, Length::Percent(0), Length::Percent(100)).Duration(Delay);
  _fillTween = UIAnimation::Interactive(Tween::Group(Share()).Element(fill).OnStop([this] {
    EnableInteraction(true);
    _fillContent->Style().SetOpacity(0);  // what can be pressed looks like it
  })).Play();
}

void UITimedDelayButton::EnableInteraction(bool enable) {
  const auto mode = enable ? Engine::PickingMode::Position : Engine::PickingMode::Ignore;
  // The pointer may hit any of the three layers, so each gets the mode.
  for (auto* element : {static_cast<VisualElement*>(this), _content.get(), _fillContent.get()}) {
    element->SetPicking(mode);
  }
}

void UITimedDelayButton::ForgetCallbacks() {
  // The tween's stop handler uses this element, so the tween ends before the callbacks go.
  _fillTween.Stop(false);
  VisualElement::ForgetCallbacks();
}

}  // namespace Vaziza::UI
