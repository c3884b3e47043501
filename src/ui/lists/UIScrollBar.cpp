/*
 * Shows the offset of a list as a thumb and lets users drag it. Mode, range, value and size all
 * lead to UpdateThumb, which derives the thumb's length and place and keeps _pageRatio. Drag uses
 * that ratio to turn the finger's way into an offset, and SetValue then moves the thumb and sends
 * a change event.
 */
#include "ui/lists/UIScrollBar.h"

#include "device/gestures/FollowDrag.h"
#include "device/gestures/GestureRecognizer.h"
#include "engine/ui/StyleSheet.h"

namespace Vaziza::UI {

using Engine::StyleKeyword;
using Engine::VisualElement;

ELEMENT_CLASS(UIScrollBar, VisualElement)

bool ReadAttribute(std::string_view text, ScrollViewMode& mode) {
  // Case does not matter; an unknown word returns false and leaves mode as it was.
  const auto name = ToLowerAscii(text);
  if (name == "vertical") mode = ScrollViewMode::Vertical;
  else if (name == "horizontal") mode = ScrollViewMode::Horizontal;
  else return false;
  return true;
}

UIScrollBar::UIScrollBar(ScrollViewMode mode)
    : _thumb(Engine::Make<VisualElement>()), _thumbDrag(std::make_shared<DragGesture>(0.0f)) {
  AddToClassList(UssClassName);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/lists/UIScrollBar.css"));
  _thumb->AddToClassList(ThumbUssClassName);
  _thumb->Style().SetPosition(Engine::Position::Absolute);
  AddPhysical(_thumb);

  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(_thumbDrag);
  gestures->AttachTo(*_thumb);
  FollowDrag(*_thumb, {
    .begin = [this](auto&) { SetActivePseudoState(true); },
    .move = [this](auto& drag) {  // in here, because lists may be mirrored
      Drag(WorldToLocal(drag.Position) - WorldToLocal(drag.Position - drag.DeltaPosition));
    },
    .end = [this](auto&) { SetActivePseudoState(false); },
  });
  RegisterCallback<Engine::GeometryChangedEvent>([this] { UpdateThumb(); }).Keep();
  SetMode(mode);
}

void UIScrollBar::SetMode(ScrollViewMode mode) {
  auto& style = _thumb->Style();
  style.SetLeft(0);
  style.SetTop(0);
  if (mode == ScrollViewMode::Vertical) {
    _thumbDrag->Vertical();
    style.SetRight(0);
    style.SetBottom(StyleKeyword::Null);
    // The thumb now stretches from left to right, so a width left from horizontal mode must go;
    // UpdateThumb sets the height.
    style.SetWidth(StyleKeyword::Null);
  } else if (mode == ScrollViewMode::Horizontal) {
    _thumbDrag->Horizontal();
    style.SetBottom(0);
    style.SetRight(StyleKeyword::Null);
    style.SetHeight(StyleKeyword::Null);
  } else {
    throw Error("a scroll bar is either vertical or horizontal");
  }
  EnableInClassList("scroll-bar--horizontal", mode == ScrollViewMode::Horizontal);
  _mode = mode;
  UpdateThumb();
}

void UIScrollBar::SetRange(float min, float max) {
  if (min == _min && max == _max) return;
  _min = min;
  _max = max;
  UpdateThumb();
}

void UIScrollBar::SetValueWithoutNotify(float value) {
  _value = value;
  UpdateThumb();
}

void UIScrollBar::SetValue(float value) {
  // An equal value sends nothing, so a listener that answers the event by setting the same value
  // starts no loop.
  if (value == _value) return;
  const float previous = _value;
  SetValueWithoutNotify(value);
  if (GetPanel()) SendEvent(*Engine::FloatChangeEvent::GetPooled(previous, value));
}

void UIScrollBar::UpdateThumb() {
  const float range = _max - _min;
  const bool isUsable = range > LeastRange;
  const auto picking = isUsable ? Engine::PickingMode::Position : Engine::PickingMode::Ignore;
  SetPicking(picking);
  _thumb->SetPicking(picking);
  SetEnabled(isUsable);
  _pageRatio = 0;  // whoever drags it now moves nothing
  if (!isUsable) return;

  const bool isVertical = _mode == ScrollViewMode::Vertical;
  const float whole = isVertical ? Layout().height : Layout().width;
  if (!(whole > 0)) return;
  const auto style = _thumb->ResolvedStyle();
  const float shortest = isVertical ? style.MinHeight() : style.MinWidth();
  // With a bar of 400 and a range of 1200 the thumb gets 400 * 400 / 1600 = 100. That leaves it
  // 300 to cover 1200, a ratio of 0.25, so with a min of 0 the value 600 puts it at 150. Long
  // lists get the least length from the style, but no more than the bar.
  const float length = std::min(whole, std::max(whole * whole / (range + whole), shortest));
  _pageRatio = (whole - length) / range;
  const float way = _pageRatio * (_value - _min);
  _thumb->Style().SetTranslate(isVertical ? Engine::Translate{0, way} : Engine::Translate{way, 0});
  if (isVertical) _thumb->Style().SetHeight(length);
  else _thumb->Style().SetWidth(length);
}

void UIScrollBar::Drag(Vector2 way) {
  // The ratio is zero while the bar is disabled, has no size or is filled by its thumb; the
  // division below needs it above zero.
  if (!(_pageRatio > 0)) return;
  const float along = _mode == ScrollViewMode::Vertical ? way.y : way.x;
  // At a ratio of 0.25 a way of 10 moves the list by 40, held between min and max.
  SetValue(std::clamp(_value + (IsReversed ? -along : along) / _pageRatio, _min, _max));
}

}  // namespace Vaziza::UI
