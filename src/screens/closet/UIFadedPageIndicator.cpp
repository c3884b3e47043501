/*
 * Makes one dot for each page, then marks the current page by the opacity of the dots and by a
 * shift that they all share. SetUp has to come before UpdateSelectedIndex, which only restyles the
 * dots that SetUp made. Dot size and spacing are read while the dots are made.
 */
#include "screens/closet/UIFadedPageIndicator.h"

#include "l10n/RightToLeft.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIFadedPageIndicator, UIView, {"max-count", &UIFadedPageIndicator::SetMaxCount},
              {"dot-size", &UIFadedPageIndicator::SetDotSize}, {"dot-spacing", &UIFadedPageIndicator::SetDotSpacing})

void UIFadedPageIndicator::SetUp(int pageCount) {
  Clear();
  _pageCount = pageCount;
  SetDisplay(pageCount > 1);
  for (int i = 0; i < pageCount; ++i) {
    auto dot = Engine::Make<VisualElement>();
    dot->AddToClassList("faded-page-indicator-marker");
    dot->Style().SetWidth(_dotSize);
    dot->Style().SetHeight(_dotSize);
    if (i > 0) dot->Style().SetMarginLeft(_dotSpacing);
    Add(std::move(dot));
  }
  // With no pages this does nothing, as index 0 is then out of range.
  UpdateSelectedIndex(0);
}

float UIFadedPageIndicator::OpacityOf(int index, int selected, int pageCount, int maxCount) {
  if (index == selected) return 1;
  const int distance = std::abs(index - selected), near = maxCount / 2;
  // With 7 pages, a maximum of 5 and page 3 selected, pages 1, 2, 4 and 5 get 0.5 while 0 and 6
  // get 0.2.
  if (pageCount <= maxCount || distance <= near) return 0.5f;
  return distance == near + 1 ? 0.2f : 0;
}

float UIFadedPageIndicator::ShiftFor(int selected) const {
  if (_pageCount <= _maxIndicatorCount) return 0;
  const float length = _dotSize * float(_pageCount) + _dotSpacing * float(_pageCount - 1);
  return length / 2 - ((float(selected) + 0.5f) * _dotSize + _dotSpacing * float(std::max(selected - 1, 0)));
}

// The style sheet moves and fades them.
void UIFadedPageIndicator::UpdateSelectedIndex(int index) {
  if (index < 0 || index >= _pageCount) return;
  const bool isMirrored = Localization::RightToLeft::IsEnabled();
  for (int i = 0; i < _pageCount; ++i) {
    // Right to left, the last child stands for page 0, and the shift changes its sign to match.
    auto& dot = *Children()[size_t(isMirrored ? _pageCount - 1 - i : i)];
    dot.Style().SetOpacity(OpacityOf(i, index, _pageCount, _maxIndicatorCount));
    dot.Style().SetTranslate(Engine::Translate{isMirrored ? -ShiftFor(index) : ShiftFor(index), 0});
  }
}

}  // namespace Vaziza::UI
