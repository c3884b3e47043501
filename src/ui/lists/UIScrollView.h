#pragma once
#include "core/tween/Tween.h"
#include "device/gestures/DragGesture.h"
#include "ui/lists/UIScrollBar.h"

namespace Vaziza {
class GestureRecognizer;
}

namespace Vaziza::UI {

enum class TouchScrollBehavior : int32_t {
  None,          // fingers do not scroll
  Unrestricted,  // they go on beyond the ends
  Elastic,       // the same, but with growing resistance
  Clamped,       // they stop at the ends
};

// Shows a part of its content, which moves along one axis: with the finger, on with its speed when that lets go, back
// from beyond the ends, or page by page. Scrolling only moves the content; it is never laid out for that.
//
// A reversed view begins at the bottom, or at the other side. Like horizontal ones under languages that are written
// from the right, it is mirrored as a whole; what lies directly in it is mirrored back by the style sheet, cells of
// lists by their collection. A row inside a horizontal view is one thing: under ".rtl" its sheet turns it round.
class UIScrollView : public Engine::VisualElement, public IDragGestureHelper {
  ELEMENT(UIScrollView)

 public:
  static constexpr std::string_view UssClassName = "scroll-view";

  // For all scroll views. The application sets them before it makes the first.
  static inline float ScrollWheelRate = 12;  // hundredths of a unit for each unit of a wheel event
  static inline TouchScrollBehavior TouchBehaviour = TouchScrollBehavior::None;
  static inline float ScrollDecelerationRate = 0.998f;  // the part of its speed that a fling keeps each millisecond
  static bool IsElastic() { return TouchBehaviour == TouchScrollBehavior::Elastic; }
  static bool IsClamped() { return TouchBehaviour == TouchScrollBehavior::Clamped; }

  enum class State : int32_t { None, Pan, Animating };

  explicit UIScrollView(ScrollViewMode mode = ScrollViewMode::Vertical, bool gesturePriority = true);
  ~UIScrollView() override;
  void Dispose();  // the views in it, and all callbacks

  VisualElement& ContentContainer() override { return *_contentContainer; }
  const Ref<VisualElement>& ContentViewport() const { return _viewport; }

  // --- What it shows

  ScrollViewMode Mode() const { return _mode; }
  void SetScrollViewMode(ScrollViewMode mode);  // throws unless it is vertical or horizontal
  bool IsReversed() const { return _isReversed; }
  void SetReversed(bool reversed);
  bool IsLayoutInverted() const;  // what comes first lies at the bottom, or on the right
  bool ShouldFadeEdges() const { return _gradients != nullptr; }
  void SetShouldFadeEdges(bool fade);

  void SetHaptics(bool haptics);  // it can be felt how far it moves
  void SetElasticity(float) {}    // markup may have one; how far the content gives way depends on its size alone

  // The offset: 0 shows the beginning. Changes are told by a FloatChangeEvent with this element as its target.
  float Value() const { return _scrollOffset; }
  void SetValue(float value);
  void SetValueWithoutNotify(float value);
  // Of this view alone: those of others inside it are left out.
  Connection RegisterValueChangedCallback(std::function<void(Engine::FloatChangeEvent&)> callback);

  float ViewportSize() const;    // along the axis, what the padding leaves
  float ContentSize() const;     // the same for everything in it
  float ScrollableSize() const;  // the largest offset
  Event<float> OnScrollableSizeChanged;
  bool IsAtEnd() const { return _scrollOffset >= ScrollableSize(); }
  bool IsScrolling() const { return _state != State::None; }
  bool IsDragged() const { return _state == State::Pan; }

  // --- Pages

  bool IsPagingEnabled = false;
  float PageEndOffset = 0;                  // what a page leaves of the next one
  std::optional<float> PageSizeTolerance;  // the last page counts if more than this part of it is filled
  float PageSize() const;                   // not-a-number without pages
  int NumberOfPages() const;                // -1 without pages

  // --- What the user may do

  void SetGesturePriority(bool priority);  // before lists inside, or after them
  bool IsEnabled() const;
  void SetIsEnabled(bool enabled);  // for touches
  bool IsDraggable = true;
  bool IsInertiaEnabled = true;
  bool IsScrollWheelEnabled = true;
  std::optional<bool> OverrideIsClamped;       // instead of what TouchBehaviour says
  std::optional<float> DecelerationRate;       // instead of ScrollDecelerationRate
  bool IsScrollOffsetLocked = false;           // nothing changes the offset
  bool PreventAutomaticValueUpdates = false;   // nor does a change of the content, even if the offset is out of range
  std::function<bool()> IsPanEndIntercepted;   // true: the content stays where the finger left it
  std::function<void()> OnScrollEnd;
  bool HasInertia() const;
  void SetRestBeforeStart(float distance) { _restBeforeStart = distance; }  // where it may stay, besides its range
  void OnScrollWheel(Engine::WheelEvent& event);

  // Calls back once in each drag that gets faster than this in both directions. None: not any more.
  void NotifyWhenVelocityExceeds(std::optional<Vector2> threshold, std::function<void()> callback);

  // --- Scrolling by code. Nothing happens while a finger holds the content.

  void ScrollTo(const VisualElement& child, float animationDuration = 0);  // as little as needed
  void ScrollToElement(const VisualElement& element, float animationDuration = 0);  // to the beginning of the view
  void ScrollToOffset(float offset, float animationDuration = 0, bool propagateAnimation = true);
  void ScrollToEnd(float animationDuration = 0) {
    ScrollToOffset(std::numeric_limits<float>::max(), animationDuration);
  }
  void ScrollToBeginning(float animationDuration = 0) { ScrollToOffset(0, animationDuration); }
  void CancelAnimation();

  // Something before the visible part has grown: what is visible stays where it is, even while it is moving.
  void AdjustScrollOffset(float delta);
  void AdjustScrollOffsetForNewContent();
  // So far, something else went along with the finger, or glided. From here on it is the content, which is at that offset
  // now.
  void FollowFrom(float offset, const PanFields& drag);
  void FlingFrom(float offset, float velocity);

  void ForgetCallbacks() override;
  bool CanStartTrackingGesture(DragGesture& gesture, Vector2 position) override;

 private:
  Ref<UIScrollView> ShareView() { return std::static_pointer_cast<UIScrollView>(Share()); }
  bool IsVertical() const { return _mode == ScrollViewMode::Vertical; }
  float Along(Vector2 v) const { return IsVertical() ? v.y : v.x; }
  float SizeOf(const VisualElement& element) const;
  float Clamped(float offset) const { return std::clamp(offset, -_restBeforeStart, _scrollbar->Max()); }
  int PageAt(float offset) const;

  void UpdateMirroring();
  void UpdateContentTransform();
  void UpdateGradients();
  void OnContentGeometryChanged(const Engine::GeometryChangedEvent& event);
  void SetState(State state);
  void Settle(bool notifyEnd);
  void PlayAnimation(Tween tween, bool notifyEnd);
  void AnimateTo(float offset, float duration, bool notifyEnd);
  Tween MakeAnimation(float to, float duration);
  void StartFling(float velocity);
  float AnimatedScrollOffset() const { return _scrollOffset - _flingStart; }
  void SetAnimatedScrollOffset(float offset) { SetValue(_flingStart + offset); }

  void OnPointerDown();
  void OnDragBegan();
  void OnDragged(const PanFields& drag);
  void OnDragEnded(const DragGestureEnded& drag);
  Vector2 WayInside(Vector2 from, Vector2 to) const { return WorldToLocal(to) - WorldToLocal(from); }
  float Stretched(float offset) const;
  float Unstretched(float offset) const;

  const Ref<VisualElement> _viewport, _contentContainer;
  Ref<UIScrollBar> _scrollbar;
  Ref<VisualElement> _gradients;
  Ref<DragGesture> _pan;  // none if fingers do not scroll
  Ref<GestureRecognizer> _gestureRecognizer;
  std::vector<Connection> _callbacks;

  ScrollViewMode _mode;
  State _state = State::None;
  bool _isReversed = false;
  float _scrollOffset = 0, _startOffset = 0, _scrollableSize = 0, _restBeforeStart = 0;
  float _scrollEndVelocity = 0;   // of the offset, when the finger let go
  bool _isCaught = false;         // the finger came down on moving content

  Tween _animation;
  Connection _activeEnd;
  float _flingStart = 0;      // the offset at which it began
  float _flingVelocity = 0;   // 0: no fling
  double _flingTime = 0;
  std::optional<float> _wheelTarget;
  double _wheelTime = 0;

  std::optional<Vector2> _thresholdVelocity;
  std::function<void()> _velocityExceeded;
  bool _hasNotifiedOfVelocity = false;
};

// For content of any height: in a view that scrolls what there is no room for, and leaves alone what fits. Content that
// scrolls by itself is returned as it is.
Ref<Engine::VisualElement> ScrollIfNeeded(Ref<Engine::VisualElement> content);

using IScrollView = UIScrollView;  // as the scripts of worlds call it: there is only this kind

}  // namespace Vaziza::UI
