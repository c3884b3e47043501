/*
 * Builds a bar from two nested elements and shows the value as the inner one's width in percent.
 */
#include "ui/images/UIProgressBar.h"

#include "engine/ui/StyleSheet.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIProgressBar, Engine::VisualElement)

UIProgressBar::UIProgressBar() {
  AddToClassList("progress-bar");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/images/UIProgressBar.css"));
  _background->AddToClassList("progress-bar__background");
  _progress->AddToClassList("progress-bar__progress");
  AddPhysical(_background);
  _background->AddPhysical(_progress);
  SetValue(0);
}

void UIProgressBar::SetValue(float value) {
  // Kept within 0 and 1: 1.5 becomes 1, and a negative value or NaN fails the comparison and
  // becomes 0.
  _value = value > 0 ? std::min(value, 1.0f) : 0;
  _progress->Style().SetWidth(Engine::Length::Percent(_value * 100));
}

void UIProgressBar::Setup(const Color& backgroundColor, const Color& progressColor) {
  _background->Style().SetBackgroundColor(backgroundColor);
  _progress->Style().SetBackgroundColor(progressColor);
}

}  // namespace Vaziza::UI
