#pragma once
#include "device/gestures/Manipulator.h"

namespace Vaziza {

// Ticks under the finger while a list scrolls: once for so much of what is visible.
class ScrollViewHaptics final : public Manipulator {
 public:
  using Length = std::function<float()>;  // along the axis in which the view scrolls
  ScrollViewHaptics(Length viewportSize, Length scrollOffset)
      : _viewportSize(std::move(viewportSize)), _scrollOffset(std::move(scrollOffset)) {}

 private:
  void OnAttached(Engine::VisualElement& element) override;
  void OnScrolled(float offset);

  const Length _viewportSize, _scrollOffset;
  float _viewportBounds = 0, _lastHapticOffset = 0;
};

}  // namespace Vaziza
