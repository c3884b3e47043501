#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// A stick on the screen: it comes to where the finger goes down, and its knob follows that within a circle. Whoever
// moves something by it reads the direction in every frame. Places count from the bottom left of this view, y upward.
class UIThumbstick : public UIView {
  VIEW(UIThumbstick)

 public:
  bool IsAnchored = false;      // the stick never moves
  bool PreventDragging = true;  // it does not follow a finger that leaves it

  const Vector2& MovementDirection() const { return _knobPosition; }  // no longer than 1
  const Vector2& KnobPosition() const { return _knobPosition; }
  void SetKnobPosition(Vector2 position);
  const Vector2& ContainerCenter() const { return _containerCenter; }
  void SetContainerCenter(Vector2 center);

  const Ref<Engine::VisualElement>& Container() const { return _container; }
  const Ref<Engine::VisualElement>& Knob() const { return _knob; }

 protected:
  void OnCreated() override;

 private:
  float Radius() const { return _container->Layout().width / 2; }
  Vector2 ToStick(Vector2 panelPosition) const;
  Vector2 Clamped(Vector2 center) const;
  void Begin(Vector2 point);
  void Follow(Vector2 point);
  void PointTo(Vector2 point);

  Ref<Engine::VisualElement> _container, _knob;
  Vector2 _initialContainerCenter, _containerCenter, _knobPosition;
  bool _isHeld = false;
  int _finger = 0;  // that holds it
};

}  // namespace Vaziza::UI
