/*
 * Turns the finger on this view into a direction no longer than 1. A pointer going down names the
 * finger, the start of the drag places the stick, pointer moves steer it, and the end of the drag
 * puts everything back. Each point passes through ToStick() first, so that the other methods share
 * one system of places, from the bottom left.
 */
#include "ui/fields/UIThumbstick.h"

#include "device/gestures/DragGesture.h"
#include "engine/ui/StyleSheet.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIThumbstick, UIView)

void UIThumbstick::OnCreated() {
  UIView::OnCreated();
  AddToClassList("thumbstick");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/fields/UIThumbstick.css"));
  auto make = [](VisualElement& parent, std::string_view className) {
    auto element = Engine::Make<VisualElement>();
    element->AddToClassList(className);
    // The pointer passes through the parts, so that this view is what it hits.
    element->SetPicking(Engine::PickingMode::Ignore);
    parent.Add(element);
    return element;
  };
  _container = make(*this, "thumbstick__container");
  make(*_container, "thumbstick__background");
  _knob = make(*_container, "thumbstick__knob");

  RegisterCallback<Engine::PointerDownEvent>([this](Engine::PointerDownEvent& down) {
    // Other fingers that come down during a drag do not take the stick over.
    if (!_isHeld) _finger = down.pointerId;
  }).Keep();
  RegisterGesture(*this, std::make_shared<DragGesture>(0.0f));
  RegisterCallback<DragGestureBegan>([this](DragGestureBegan& drag) {
    _isHeld = true;
    Begin(ToStick(drag.Position));
  }).Keep();
  // Whoever hears of the movement reads where it leads now. The gesture comes later, and waits for other fingers here.
  RegisterCallback<Engine::PointerMoveEvent>([this](Engine::PointerMoveEvent& move) {
    if (_isHeld && move.pointerId == _finger) Follow(ToStick({move.position.x, move.position.y}));
  }).Keep();
  RegisterCallback<DragGestureEnded>([this] {
    _isHeld = false;
    // Back to where Begin() found it; the centered knob makes the direction zero.
    SetContainerCenter(_initialContainerCenter);
    SetKnobPosition({});
  }).Keep();
}

Vector2 UIThumbstick::ToStick(Vector2 panelPosition) const {
  const Rect bounds = WorldBound();
  // The panel counts y downward. In a view from y 100 to 300, a finger at 250 is 50 above the
  // bottom.
  return {panelPosition.x - bounds.x, bounds.Max().y - panelPosition.y};
}

Vector2 UIThumbstick::Clamped(Vector2 center) const {
  const float radius = Radius();
  // Keeps the whole circle inside: with radius 50 and size 300, from 50 to 250. In a view smaller
  // than the stick the upper bound would fall below the lower one, which std::clamp does not
  // allow, hence the max.
  auto clamp = [radius](float value, float size) { return std::clamp(value, radius, std::max(radius, size - radius)); };
  return {clamp(center.x, Layout().width), clamp(center.y, Layout().height)};
}

void UIThumbstick::SetContainerCenter(Vector2 center) {
  _containerCenter = center;
  _container->Style().SetLeft(center.x - Radius());
  _container->Style().SetBottom(center.y - Radius());
}

void UIThumbstick::SetKnobPosition(Vector2 position) {
  const float length = Length(position);
  // Longer ones are cut to the edge of the circle, with their direction kept: (3, 4) becomes (0.6,
  // 0.8).
  _knobPosition = length > 1 ? position / length : position;
  const Vector2 room = _container->Layout().Size() / 2, half = _knob->Layout().Size() / 2;
  // From -1..1 to pixels: with room 50 and half 20, an x of 0.6 gives 1.6 * 50 - 20 = 60.
  _knob->Style().SetLeft((_knobPosition.x + 1) * room.x - half.x);
  _knob->Style().SetBottom((_knobPosition.y + 1) * room.y - half.y);
}

void UIThumbstick::Begin(Vector2 point) {
  const Rect place = _container->Layout();
  // Read before the stick moves, for the end of the drag to restore. Layout counts from the top:
  // in a view 300 high, a container that ends at 280 with radius 50 has its center at 300 - 280 +
  // 50 = 70.
  _initialContainerCenter = {place.x + Radius(), Layout().height - place.Max().y + Radius()};
  if (IsAnchored) _containerCenter = _initialContainerCenter;
  else SetContainerCenter(Clamped(point));
  PointTo(point);
}

void UIThumbstick::Follow(Vector2 point) {
  const Vector2 way = point - _containerCenter;
  const float distance = Length(way), excess = distance - Radius();
  if (!IsAnchored && !PreventDragging && excess > 0) {
    // Moves the center just so far that the finger is on the edge again: with radius 50 and a
    // finger 80 away, by 30. A positive excess also means that distance is not zero.
    SetContainerCenter(Clamped(_containerCenter + way * (excess / distance)));
  }
  PointTo(point);
}

void UIThumbstick::PointTo(Vector2 point) {
  const float radius = Radius();
  // Without a size there is no radius to divide by; the knob then stays in the center.
  SetKnobPosition(radius > 0 ? (point - _containerCenter) / radius : Vector2());
}

}  // namespace Vaziza::UI
