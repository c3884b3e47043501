/*
 * Registers the steps of a caller as callbacks for the events of a drag or a pinch. `move` is
 * copied, since several callbacks call it; `begin` and `end` are moved into the one that needs
 * them.
 */
#include "device/gestures/FollowDrag.h"

namespace Vaziza {

void FollowDrag(Engine::VisualElement& element, DragSteps<PanFields, DragGestureEnded> steps) {
  element.RegisterCallback<DragGestureBegan>([begin = std::move(steps.begin), move = steps.move](auto& drag) {
    begin(drag);
    move(drag);
  }).Keep();
  element.RegisterCallback<DragGestureChanged>([move = steps.move](auto& drag) { move(drag); }).Keep();
  element.RegisterCallback<DragGestureEnded>([move = steps.move, end = std::move(steps.end)](auto& drag) {
    // The last delta comes with the end event itself; after a cancel it is dropped.
    if (!drag.Cancelled) move(drag);
    end(drag);
  }).Keep();
}

void FollowPinch(Engine::VisualElement& element, DragSteps<PinchFields, PinchGestureEnded> steps) {
  element.RegisterCallback<PinchGestureBegan>([begin = std::move(steps.begin), move = steps.move](auto& pinch) {
    begin(pinch);
    if (!pinch.IsPinching) move(pinch);  // two fingers begin where they are
  }).Keep();
  element.RegisterCallback<PinchGestureChanged>([move = steps.move](auto& pinch) { move(pinch); }).Keep();
  // DragPinchGesture sets no delta in its end event: the last way of a lifted finger has come as
  // PinchGestureChanged.
  element.RegisterCallback<PinchGestureEnded>([end = std::move(steps.end)](auto& pinch) { end(pinch); }).Keep();
}

}  // namespace Vaziza
