#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza {
class DragGesture;
}

namespace Vaziza::UI {

enum class ScrollViewMode : int32_t { Vertical, Horizontal, VerticalAndHorizontal };
bool ReadAttribute(std::string_view text, ScrollViewMode& mode);  // "vertical"

// Where a list stands, and how much of it is visible. Its value is the offset of the list.
class UIScrollBar : public Engine::VisualElement {
  ELEMENT(UIScrollBar)

 public:
  static constexpr std::string_view UssClassName = "scroll-bar";
  static constexpr std::string_view ThumbUssClassName = "scroll-bar__thumb";

  explicit UIScrollBar(ScrollViewMode mode = ScrollViewMode::Vertical);

  ScrollViewMode Mode() const { return _mode; }
  void SetMode(ScrollViewMode mode);  // throws unless it is vertical or horizontal
  float Min() const { return _min; }
  float Max() const { return _max; }
  void SetMin(float min) { SetRange(min, _max); }
  void SetMax(float max) { SetRange(_min, max); }
  void SetRange(float min, float max);
  float Value() const { return _value; }
  void SetValue(float value);
  void SetValueWithoutNotify(float value);

  bool IsReversed = false;  // the thumb is dragged the other way
  float LeastRange = 0;     // with this or less it is disabled

 private:
  void UpdateThumb();
  void Drag(Vector2 way);

  const Ref<Engine::VisualElement> _thumb;
  const Ref<DragGesture> _thumbDrag;
  ScrollViewMode _mode = ScrollViewMode::Vertical;
  float _min = 0, _max = 1, _value = 0;
  float _pageRatio = 0;  // of the thumb's way to that of the list
};

}  // namespace Vaziza::UI
