/*
 * Shows a count as text and as the width of a bar, either at once or with a tween from one below.
 * Two labels carry the same text, so both are set together.
 */
#include "ui/images/UILabeledProgress.h"

#include "core/tween/TweenStyle.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::Length;

VIEW_CLASS(UILabeledProgress, UIView)

namespace {

Length PartOf(int part, int max) {
  return Length::Percent(max > 0 ? static_cast<float>(part) / static_cast<float>(max) * 100 : 0);
}

}  // namespace

// One text lies exactly over the other.
void UILabeledProgress::Bind() {
  _progressLabel
      ->RegisterCallback<Engine::GeometryChangedEvent>(
          [this](Engine::GeometryChangedEvent& event) { _progressFillLabel->Style().SetWidth(event.newRect.width); })
      .Keep();
}

void UILabeledProgress::SetProgressText(int progressAt, int progressMax) {
  const auto text = fmt::format("{}/{}", progressAt, progressMax);
  _progressLabel->SetPrelocalizedText(text);
  _progressFillLabel->SetPrelocalizedText(text);
}

void UILabeledProgress::SetProgress(int current, int max, bool animateIncrement) {
  _animation.Stop();
  if (!animateIncrement) {
    SetProgressText(current, max);
    _progressFill->Style().SetWidth(PartOf(current, max));
    return;
  }
  // For 3 of 10 the text says "2/10" while the bar grows from 20 to 30 percent, and "3/10" when
  // the tween stops. At 0 it starts from 0.
  const int before = std::max(0, current - 1);
  SetProgressText(before, max);
  _animation = TweenStyle<Engine::StyleProperty::Width>(*_progressFill, PartOf(before, max), PartOf(current, max))
                   .Duration(0.5f)
                   .EaseOutCubic()
                   .OnStop([this, current, max] { SetProgressText(current, max); })
                   .Play();
}

void UILabeledProgress::SetColor(const Color& color) { _progressFill->Style().SetBackgroundColor(color); }

}  // namespace Vaziza::UI
