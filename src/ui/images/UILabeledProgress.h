#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// "3/10" on a bar. The text has another colour where the bar is full.
class UILabeledProgress : public UIView {
  VIEW(UILabeledProgress)

 public:
  // An increment is shown: the bar comes from the value before.
  void SetProgress(int current, int max, bool animateIncrement = false);
  void SetProgressText(int progressAt, int progressMax);
  void SetColor(const Color& color);  // of the bar

 protected:
  void Bind() override;
  void OnDispose() override { _animation.Stop(); }

 private:
  BIND(UILabel, _progressLabel);
  BIND(UILabel, _progressFillLabel);
  BIND(VisualElement, _progressFill);
  Tween _animation;
};

}  // namespace Vaziza::UI
