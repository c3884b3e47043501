/*
 * Splits a slider into an untyped base that works in double and a thin template that converts to
 * the value type and sends the change events. User input reaches the template through
 * NumberChanged, code reaches it through SetValue, and both end in Notify.
 */
#pragma once
#include "engine/ui/BindableElement.h"

namespace Vaziza::Engine {

// A knob on a track. The value stays within the range and, with a step, on its multiples from the low end.
class BaseSlider : public BindableElement {
  ELEMENT(BaseSlider)

 public:
  static constexpr std::string_view UssClassName = "slider-element";
  static constexpr std::string_view TrackUssClassName = "slider-element__track";
  static constexpr std::string_view KnobUssClassName = "slider-element__knob";

 protected:
  explicit BaseSlider(double step);  // 0: any value

  double Number() const { return _value; }
  void SetNumber(double value);  // within range
  void SetRange(double low, double high);
  double Low() const { return _low; }
  double High() const { return _high; }
  virtual void NumberChanged(double previous) = 0;  // by the user

 private:
  void Show();
  void Drag(Vector2 position);
  void Move(KeyDownEvent& event);

  Ref<VisualElement> _track, _knob;
  // Fixed for life: 0 leaves the value free, anything above it makes SetNumber round.
  const double _step;
  double _low = 0, _high = 10, _value = 0;
  Vector2 _pressedAt;
  bool _isDragged = false;
};

template <class T>
class SliderOf : public BaseSlider {
 public:
  T Value() const { return static_cast<T>(Number()); }
  void SetValue(T value) {
    T previous = Value();
    // The number may come out clamped or rounded, so Notify compares the result: setting 20 in a
    // range up to 10 sends nothing if the value was 10 already.
    SetNumber(value);
    Notify(previous);
  }
  void SetValueWithoutNotify(T value) { SetNumber(value); }
  T LowValue() const { return static_cast<T>(Low()); }
  // The value is clamped at once, so set the range first: 50 set while the high end is 10 stays 10
  // after that end becomes 100.
  void SetLowValue(T value) { SetRange(value, High()); }
  T HighValue() const { return static_cast<T>(High()); }
  void SetHighValue(T value) { SetRange(Low(), value); }

 protected:
  using BaseSlider::BaseSlider;
  void NumberChanged(double previous) override { Notify(static_cast<T>(previous)); }

 private:
  void Notify(T previous) {
    if (previous != Value() && GetPanel()) SendEvent(*ChangeEvent<T>::GetPooled(previous, Value()));
  }
};

class Slider final : public SliderOf<float> {
  ELEMENT(Slider)

 public:
  Slider() : SliderOf(0) {}
};
class SliderInt final : public SliderOf<int> {
  ELEMENT(SliderInt)

 public:
  SliderInt() : SliderOf(1) {}
};

}  // namespace Vaziza::Engine
