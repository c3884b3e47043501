#pragma once
#include "device/gestures/DragPinchGesture.h"

namespace Vaziza {

// What goes along with a finger. In a slow frame, all of its way may lie in the event that begins a drag, or in the one
// that ends it: `move` is called for those, too, after `begin` and before `end`.
//
//   RegisterGesture(*_knob, std::make_shared<DragGesture>(5.0f));
//   FollowDrag(*_knob, {.move = [this](auto& drag) { MoveBy(drag.DeltaPosition); }, .end = [this](auto&) { Drop(); }});
//
// A list and the drawer around it listen for themselves, since a drag has to begin before they know which of them moves;
// so does whoever passes the events on as they are.
template <class Way, class End>
struct DragSteps {
  std::function<void(const Way&)> begin = [](auto&) {}, move = [](auto&) {};
  std::function<void(const End&)> end = [](auto&) {};
};
void FollowDrag(Engine::VisualElement& element, DragSteps<PanFields, DragGestureEnded> steps);
void FollowPinch(Engine::VisualElement& element, DragSteps<PinchFields, PinchGestureEnded> steps);

}  // namespace Vaziza
