/*
 * A change of geometry measures the view and sets the offset from which ticks count; scrolling is
 * then compared with the offset of the last tick.
 */
#include "device/gestures/ScrollViewHaptics.h"

#include "device/Taptic.h"

namespace Vaziza {

void ScrollViewHaptics::OnAttached(Engine::VisualElement& element) {
  _callbacks.push_back(element.RegisterCallback<Engine::GeometryChangedEvent>([this] {
    _viewportBounds = _viewportSize();
    _lastHapticOffset = _scrollOffset();
  }));
  _callbacks.push_back(element.RegisterCallback<Engine::FloatChangeEvent>(
      [this](Engine::FloatChangeEvent& event) { OnScrolled(event.newValue); }));
}

void ScrollViewHaptics::OnScrolled(float offset) {
  constexpr double SmallestViewport = 50, Step = 0.15;
  // In a viewport of 400, a tick at 100 is followed by one at 160 or at 40; a jump over several
  // steps ticks once.
  if (_viewportBounds < SmallestViewport || std::abs(offset - _lastHapticOffset) < Step * _viewportBounds) return;
  _lastHapticOffset = offset;
  Taptic::PlayHapticFeedback(HapticFeedbackType::Selection);
}

}  // namespace Vaziza
