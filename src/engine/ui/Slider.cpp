/*
 * Turns pointer and key input into a number within a range and shows it as the knob's left offset
 * in percent of the track. Drag and Move both go through SetNumber, which clamps and rounds, and
 * report to NumberChanged only if the number came out different. A press alone chooses nothing:
 * that waits for a sideways drag or the release.
 */
#include "engine/ui/Slider.h"

namespace Vaziza::Engine {

ABSTRACT_ELEMENT_CLASS(BaseSlider, BindableElement)
ELEMENT_CLASS(Slider, BaseSlider, {"low-value", &Slider::SetLowValue}, {"high-value", &Slider::SetHighValue},
              {"value", &Slider::SetValueWithoutNotify})
ELEMENT_CLASS(SliderInt, BaseSlider, {"low-value", &SliderInt::SetLowValue}, {"high-value", &SliderInt::SetHighValue},
              {"value", &SliderInt::SetValueWithoutNotify})

BaseSlider::BaseSlider(double step) : _track(Make<VisualElement>()), _knob(Make<VisualElement>()), _step(step) {
  AddToClassList(UssClassName);
  SetFocusable(true);
  _track->AddToClassList(TrackUssClassName);
  _knob->AddToClassList(KnobUssClassName);
  AddPhysical(_track);
  _track->AddPhysical(_knob);
  // A press on the knob thus lands on what lies beneath it.
  _knob->SetPicking(PickingMode::Ignore);
  const auto placeOf = [](auto& event) { return Vector2{event.position.x, event.position.y}; };
  RegisterCallback<PointerDownEvent>([this, placeOf](PointerDownEvent& event) {
    if (event.button != 0 || !EnabledInHierarchy()) return;
    CapturePointer(event.pointerId);
    _pressedAt = placeOf(event);
    _isDragged = false;
    event.StopPropagation();
  }).Keep();
  // Whoever scrolls what is around it may begin here: then nothing is chosen.
  RegisterCallback<PointerMoveEvent>([this, placeOf](PointerMoveEvent& event) {
    if (!HasPointerCapture(event.pointerId)) return;
    const Vector2 way = placeOf(event) - _pressedAt;
    // Once set, it holds until the next press. A way of (5, 3) begins a drag, (5, 8) does not, and
    // neither does (2, 0).
    _isDragged |= std::abs(way.x) > std::max(std::abs(way.y), 2.0f);
    if (_isDragged) Drag(placeOf(event));
  }).Keep();
  RegisterCallback<PointerUpEvent>([this, placeOf](PointerUpEvent& event) {
    if (!HasPointerCapture(event.pointerId)) return;
    constexpr float tap = 10;  // fingers don't stand quite still
    const bool isMeant = _isDragged || std::abs(event.position.y - _pressedAt.y) < tap;
    if (isMeant) Drag(placeOf(event));
  }).Keep();
  RegisterCallback<KeyDownEvent>([this](KeyDownEvent& event) { Move(event); }).Keep();
  Show();
}

void BaseSlider::Move(KeyDownEvent& event) {
  // Without a step, a key moves by a twentieth of the range: 0.5 from 0 to 10.
  const double length = _step > 0 ? _step : (_high - _low) / 20, previous = _value;
  if (event.modifiers != Modifiers() || !EnabledInHierarchy()) return;
  // If a step to the right in the world leads left in the track, the arrow keys swap so that the
  // knob follows the key.
  const bool isMirrored = _track->WorldToLocal(Vector2(1, 0)).x < _track->WorldToLocal(Vector2()).x;
  const double step = isMirrored ? -length : length;
  switch (event.key) {
    case Key::Left: SetNumber(_value - step); break;
    case Key::Right: SetNumber(_value + step); break;
    case Key::Home: SetNumber(_low); break;
    case Key::End: SetNumber(_high); break;
    default: return;
  }
  event.StopPropagation();
  if (_value != previous) NumberChanged(previous);
}

void BaseSlider::SetNumber(double value) {
  if (std::isnan(value)) return;
  // The ends may be reversed, but clamp needs the smaller one first. Halves then round to the even
  // step: from 0 by 1, both 1.5 and 2.5 become 2.
  value = std::clamp(value, std::min(_low, _high), std::max(_low, _high));
  if (_step > 0) value = _low + RoundHalfEven((value - _low) / _step) * _step;
  if (std::exchange(_value, value) != value) Show();
}

void BaseSlider::SetRange(double low, double high) {
  _low = low;
  _high = high;
  SetNumber(_value);
  // SetNumber redraws only for a new value, yet 5 stands at 50% from 0 to 10 and at 25% from 0 to
  // 20.
  Show();
}

void BaseSlider::Show() {
  const double range = _high - _low;
  _knob->Style().SetLeft(Length::Percent(static_cast<float>(range != 0 ? (_value - _low) / range * 100 : 0)));
}

void BaseSlider::Drag(Vector2 position) {
  const float width = _track->Layout().width;
  // Before layout there may be no width to divide by.
  if (!(width > 0)) return;
  const double previous = _value;
  SetNumber(_low + static_cast<double>(_track->WorldToLocal(position).x / width) * (_high - _low));
  if (_value != previous) NumberChanged(previous);
}

}  // namespace Vaziza::Engine
