/*
 * Dresses a slider for whole numbers with dots, a knob and a filled track. The inner slider holds
 * range and value; PlaceKnob turns them into a position whenever value, range or geometry changes.
 * Its events are sent again from this view.
 */
#include "ui/fields/UISlider.h"

#include "engine/ui/Slider.h"

namespace Vaziza::UI {

VIEW_CLASS(UISlider, UIView, {"dots", &UISlider::SetDots})

void UISlider::Bind() {
  // None of these may take the pointer, which is meant for the slider.
  for (auto* element : {_dotContainer.Get().get(), _knob.Get().get(), _foreground.Get().get()}) {
    element->SetPicking(Engine::PickingMode::Ignore);
  }
  _slider->RegisterCallback<Engine::IntChangeEvent>([this](Engine::IntChangeEvent& change) {
    change.StopImmediatePropagation();  // listeners hear of it from this view
    PlaceKnob();
    SendEvent(*Engine::IntChangeEvent::GetPooled(change.previousValue, change.newValue));
  }).Keep();
  SetUpDots();
}

void UISlider::SetUpDots() {
  _dotContainer->Clear();
  // Counted in 64 bits, as the distance between two ints may not fit into one. From 1 to 5 there
  // are 5 values.
  const int64_t values = int64_t{HighValue()} - LowValue() + 1;
  int64_t count = _dotCount == -1 ? values : _dotCount;
  if (count > 100) count = 0;  // nobody could tell them apart
  for (; count > 0; --count) {
    auto dot = Engine::Make<VisualElement>();
    dot->AddToClassList("slider__dot");
    dot->SetPicking(Engine::PickingMode::Ignore);
    _dotContainer->Add(std::move(dot));
  }
  PlaceKnob();
}

void UISlider::PlaceKnob() {
  const auto padding = _slider->ResolvedStyle().Padding();
  const float knob = _knob->ResolvedStyle().Width();
  // With a width of 220, paddings of 10 and a knob of 20, the room is 180. Value 3 in a range from
  // 1 to 5 is half of it, so the knob goes to 10 + 90 = 100. An empty range puts it at the start.
  const float room = ResolvedStyle().Width() - padding.left - padding.right - knob;
  if (!std::isfinite(room)) return;  // not laid out yet
  const double range = double(HighValue()) - LowValue();
  const double part = range > 0 ? (double(Value()) - LowValue()) / range : 0;
  const float left = padding.left + room * static_cast<float>(part);
  _knob->Style().SetLeft(left);
  _foreground->Style().SetWidth(left);  // it begins where the track does, half a knob further
}

void UISlider::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  // The geometry may change before the parts used by PlaceKnob are bound.
  if (IsBound()) PlaceKnob();
}

int UISlider::LowValue() const { return _slider->LowValue(); }
int UISlider::HighValue() const { return _slider->HighValue(); }
int UISlider::Value() const { return _slider->Value(); }

void UISlider::SetLowValue(int value) {
  _slider->SetLowValue(value);
  SetUpDots();
}

void UISlider::SetHighValue(int value) {
  _slider->SetHighValue(value);
  SetUpDots();
}

void UISlider::SetValue(int value) {
  _slider->SetValue(value);
  PlaceKnob();
}

void UISlider::SetValueWithoutNotify(int value) {
  _slider->SetValueWithoutNotify(value);
  PlaceKnob();
}

}  // namespace Vaziza::UI
