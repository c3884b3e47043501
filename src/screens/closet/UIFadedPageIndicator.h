#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// A row of dots, one for each page. If there are too many, those far from the current one fade away, and the row slides
// so that the current one stays near the middle.
class UIFadedPageIndicator : public UIView {
  ELEMENT(UIFadedPageIndicator)

 public:
  // For markup
  void SetMaxCount(int count) { _maxIndicatorCount = count; }
  void SetDotSize(float size) { _dotSize = size; }
  void SetDotSpacing(float spacing) { _dotSpacing = spacing; }

  void SetUp(int pageCount);
  void UpdateSelectedIndex(int index);

  static float OpacityOf(int index, int selected, int pageCount, int maxCount);
  float ShiftFor(int selected) const;  // of the row, to the right

 private:
  int _pageCount = 0, _maxIndicatorCount = 5;
  float _dotSize = 6, _dotSpacing = 4;
};

}  // namespace Vaziza::UI
