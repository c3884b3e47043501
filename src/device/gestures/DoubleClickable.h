#pragma once
#include "device/gestures/GestureEvents.h"
#include "device/gestures/GestureRecognizer.h"

namespace Vaziza {

// Tells single from double presses: SingleClickEvent once it is sure that no second one follows, DoubleClickEvent, then
// PostDoubleClickEvent for each press that follows quickly.
class DoubleClickable final : public Manipulator {
 public:
  explicit DoubleClickable(double maxDelay) : _maxDelay(maxDelay) {}  // seconds between two presses

 private:
  void OnAttached(Engine::VisualElement& element) override;
  void OnDetaching(Engine::VisualElement& element) override;
  void OnPress(PressEvent& press);
  template <class E>
  void Send(Vector2 position);

  const double _maxDelay;
  double _lastClickTime = std::numeric_limits<double>::lowest();
  double _lastDoubleClickTime = std::numeric_limits<double>::lowest();
  Ref<GestureRecognizer> _gestures = std::make_shared<GestureRecognizer>();
  Connection _singleClick;  // that waits for a second one
};

}  // namespace Vaziza
