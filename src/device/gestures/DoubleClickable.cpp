/*
 * Sorts presses into single, double and further clicks by the time since the last ones. With a
 * delay of 0.3 seconds, a press at 0 starts a timer, one at 0.2 closes it and sends
 * DoubleClickEvent, and one at 0.4 sends PostDoubleClickEvent.
 */
#include "device/gestures/DoubleClickable.h"

#include "device/gestures/Gestures.h"

namespace Vaziza {

void DoubleClickable::OnAttached(Engine::VisualElement& element) {
  // Only when there is none yet, so that attaching again does not add a second PressGesture.
  if (_gestures->Gestures().empty()) _gestures->Add(std::make_shared<PressGesture>());
  _gestures->AttachTo(element);
  _callbacks.push_back(element.RegisterCallback<PressEvent>([this](PressEvent& press) { OnPress(press); }));
}

void DoubleClickable::OnDetaching(Engine::VisualElement&) {
  _gestures->Detach();
  _singleClick.Close();
}

template <class E>
void DoubleClickable::Send(Vector2 position) {
  _singleClick.Close();
  auto event = E::GetPooled();
  event->Position = position;
  if (auto target = Target()) target->SendEvent(*event);
}

void DoubleClickable::OnPress(PressEvent& press) {
  const double now = Clock::Current().Seconds();
  const auto position = press.Position;
  if (now < _lastDoubleClickTime + _maxDelay) {
    // Each further press moves the window on, so a fast series never starts over with a single
    // click.
    _lastDoubleClickTime = now;
    press.StopImmediatePropagation();
    Send<PostDoubleClickEvent>(position);
  } else if (now < _lastClickTime + _maxDelay) {
    _lastDoubleClickTime = now;
    press.StopImmediatePropagation();
    Send<DoubleClickEvent>(position);
  } else {
    _lastClickTime = now;
    _singleClick = Target()->Schedule([this, position] {
      if (Target()->IsHierarchyDisplayed()) Send<SingleClickEvent>(position);  // who has gone elsewhere wants that
    }, {.delay = _maxDelay});
  }
}

}  // namespace Vaziza
