/*
 * Holds one offset along one axis and shifts the content container by it; layout is not involved.
 * Drags, flings, the wheel, the scrollbar and calls from code change the offset through SetValue,
 * which tells listeners, while AdjustScrollOffset does so silently. SetState ends whatever
 * movement was running, so a drag and an animation never compete. A released drag goes to
 * StartFling or Settle, and an animation that stops goes to Settle, which starts another one until
 * the offset rests on its target. When viewport or content change size, the scrollbar gets a new
 * maximum, which is the end of the range for Clamped.
 */
#include "ui/lists/UIScrollView.h"

#include "device/gestures/GestureManager.h"
#include "device/gestures/ScrollViewHaptics.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleSheet.h"
#include "l10n/RightToLeft.h"
#include "ui/UIAnimation.h"
#include "ui/UIView.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

using Engine::PickingMode;
using Engine::TrickleDown;
using Engine::VisualElement;

ELEMENT_CLASS(UIScrollView, VisualElement, {"mode", &UIScrollView::SetScrollViewMode},
              {"elasticity", &UIScrollView::SetElasticity}, {"fade-edges", &UIScrollView::SetShouldFadeEdges},
              {"haptics", &UIScrollView::SetHaptics})

namespace {

// The velocity has two uses: a slower release does not fling, and with pages it does not turn to
// the next one.
constexpr float MinDragDistance = 5, MinFlingVelocity = 50;
constexpr float BounceDuration = 0.25f;
constexpr double ActiveAfterDrag = 1;

void Call(std::function<void()> callback) {  // which may put another one in its place
  if (callback) callback();
}

Ref<Engine::VisualElement> MakePart(std::string_view className) {
  auto part = Engine::Make<Engine::VisualElement>();
  part->AddToClassList(className);
  part->SetPicking(PickingMode::Ignore);
  return part;
}

}  // namespace

UIScrollView::UIScrollView(ScrollViewMode mode, bool gesturePriority)
    : _viewport(MakePart("scroll-view__content-viewport")),
      _contentContainer(MakePart("scroll-view__content-container")),
      _mode(mode) {
  AddToClassList(UssClassName);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/lists/UIScrollView.css"));
  _viewport->SetName("content-viewport");
  _contentContainer->SetName("content-container");
  _contentContainer->SetPicking(PickingMode::Position);
  _contentContainer->SetClippingDisabled(true);
  _viewport->Add(_contentContainer);
  // Views added from outside belong in ContentContainer(), so the view's own parts go in through
  // AddPhysical.
  AddPhysical(_viewport);

  // Either one can change the scrollable size: the viewport when the view is resized, the
  // container when its content is.
  for (auto& element : {_viewport, _contentContainer}) {
    _callbacks.push_back(element->RegisterCallback<Engine::GeometryChangedEvent>(
        [this](Engine::GeometryChangedEvent& event) { OnContentGeometryChanged(event); }));
  }
  _callbacks.push_back(RegisterCallback<Engine::WheelEvent>([this](Engine::WheelEvent& e) { OnScrollWheel(e); }));

  // Without touch scrolling neither _pan nor _gestureRecognizer is made, which is why other
  // methods test them for null.
  if (TouchBehaviour != TouchScrollBehavior::None) {
    SetGesturePriority(gesturePriority);
    auto& view = *_viewport;
    // A second finger must not reach OnPointerDown during a pan: it would set _startOffset to the
    // current offset while the drag still counts from its old start position, and the way so far
    // would be added twice.
    _callbacks.push_back(view.RegisterCallback<Engine::PointerDownEvent>([this](Engine::PointerDownEvent& down) {
      const auto fingers = Module::Get<GestureManager>().TouchesOf(*_gestureRecognizer);
      const bool isHeld = _state == State::Pan && fingers.size() > 0 && fingers[0].Id() != down.pointerId;
      if (!isHeld) OnPointerDown();  // or it goes on with the first one
    }, TrickleDown::TrickleDown));
    _callbacks.push_back(view.RegisterCallback<DragGestureBegan>([this] { OnDragBegan(); }));
    _callbacks.push_back(view.RegisterCallback<DragGestureChanged>([this](DragGestureChanged& e) { OnDragged(e); }));
    _callbacks.push_back(view.RegisterCallback<DragGestureEnded>([this](DragGestureEnded& e) { OnDragEnded(e); }));
  }
  // This makes the first scrollbar. Clamped, UpdateContentTransform and the geometry callback use
  // it without a test for null.
  SetScrollViewMode(mode);
}

UIScrollView::~UIScrollView() {
  _callbacks.clear();
  if (_gestureRecognizer) _gestureRecognizer->Detach();  // the gesture asks this view
}

void UIScrollView::Dispose() {
  UIView::ClearAndDisposeChildren(*_contentContainer);
  ForgetCallbacks();
}

void UIScrollView::ForgetCallbacks() {
  VisualElement::ForgetCallbacks();
  // A pan goes on, as this ends nothing but animations.
  CancelAnimation();
  OnScrollableSizeChanged = {};
  OnScrollEnd = nullptr;
  IsPanEndIntercepted = nullptr;
  NotifyWhenVelocityExceeds({}, nullptr);
}

// --- What it shows

void UIScrollView::SetScrollViewMode(ScrollViewMode mode) {
  // Comes before any change, so a refused mode leaves an existing view as it was.
  if (mode != ScrollViewMode::Vertical && mode != ScrollViewMode::Horizontal) {
    throw Error("VerticalAndHorizontal is not supported by UIScrollView");
  }
  _mode = mode;
  auto scrollbar = Engine::Make<UIScrollBar>(mode);
  scrollbar->LeastRange = 0.5f;  // that comes from rounding
  // Clamped takes the end of the range from the bar, so a new one needs the old maximum until the
  // next change of geometry brings a fresh one.
  if (_scrollbar) {
    scrollbar->SetMax(_scrollbar->Max());
    _scrollbar->RemoveFromHierarchy();
  }
  _scrollbar = std::move(scrollbar);
  // SetValue hands the offset back to the bar through SetValueWithoutNotify, so this callback does
  // not set itself off again.
  _scrollbar->RegisterCallback<Engine::FloatChangeEvent>([this](Engine::FloatChangeEvent& event) {
    event.StopPropagation();  // what happens is told by the event of this view
    CancelAnimation();
    SetValue(event.newValue);
  }).Keep();
  AddPhysical(_scrollbar);

  EnableInClassList("scroll-view--vertical", IsVertical());
  EnableInClassList("scroll-view--horizontal", !IsVertical());
  if (_pan && IsVertical()) _pan->Vertical();
  else if (_pan) _pan->Horizontal();
  UpdateMirroring();
  // Has to follow the change of bars. It writes both coordinates, so the shift along the former
  // axis goes back to 0.
  UpdateContentTransform();
}

void UIScrollView::SetReversed(bool reversed) {
  _isReversed = reversed;
  UpdateMirroring();
}

bool UIScrollView::IsLayoutInverted() const {
  // On a horizontal view the two reasons cancel each other: reversed under a right-to-left
  // language gives true != true, so nothing is mirrored.
  return IsVertical() ? _isReversed : _isReversed != Localization::RightToLeft::IsEnabled();
}

// Mirroring the whole view by a scale of -1 keeps the offset counting from 0 at the beginning.
// Finger movements pass through WorldToLocal and are mirrored with it; wheel deltas do not, so
// OnScrollWheel turns their sign itself.
void UIScrollView::UpdateMirroring() {
  const float sign = IsLayoutInverted() ? -1.0f : 1.0f;
  Style().SetScale(Engine::Scale(IsVertical() ? Vector2{1, sign} : Vector2{sign, 1}));
  EnableInClassList("scroll-view--inverted", IsLayoutInverted());
}

void UIScrollView::SetShouldFadeEdges(bool fade) {
  EnableInClassList("scroll-view--fade-edges", fade);
  if (fade == ShouldFadeEdges()) return;
  if (fade) {
    _gradients = MakePart("scroll-view__gradients");
    _gradients->Add(MakePart("scroll-view__gradients-top"));
    _gradients->Add(MakePart("scroll-view__gradients-bottom"));
    _viewport->Add(_gradients);
    // New gradients need their opacity now, or they would wait for the next scroll or resize.
    UpdateGradients();
  } else {
    std::exchange(_gradients, nullptr)->RemoveFromHierarchy();
  }
}

void UIScrollView::SetHaptics(bool haptics) {
  if (!haptics) return;
  std::make_shared<ScrollViewHaptics>([this] { return ViewportSize(); }, [this] { return Value(); })->AttachTo(*this);
}

// Does not clamp: bounces and elastic drags need offsets beyond the range, so callers clamp where
// they must. The offset is stored before the event goes out, so listeners already read the new one
// from Value(). Outside a panel it changes without an event.
void UIScrollView::SetValue(float value) {
  if (value == _scrollOffset || std::isnan(value) || IsScrollOffsetLocked) return;
  const float previous = _scrollOffset;
  SetValueWithoutNotify(value);
  if (GetPanel()) SendEvent(*Engine::FloatChangeEvent::GetPooled(previous, value));
}

void UIScrollView::SetValueWithoutNotify(float value) {
  if (value == _scrollOffset || std::isnan(value) || IsScrollOffsetLocked) return;
  _scrollOffset = value;
  UpdateContentTransform();
}

Connection UIScrollView::RegisterValueChangedCallback(std::function<void(Engine::FloatChangeEvent&)> callback) {
  return RegisterCallback<Engine::FloatChangeEvent>(
      [this, callback = std::move(callback)](Engine::FloatChangeEvent& event) {
        if (event.Target().get() == this) callback(event);  // those of views inside bubble up to here
      });
}

void UIScrollView::UpdateContentTransform() {
  _scrollbar->SetValueWithoutNotify(_scrollOffset);
  _contentContainer->Style().SetTranslate(IsVertical() ? Engine::Translate{0, -_scrollOffset}
                                                       : Engine::Translate{-_scrollOffset, 0});
  UpdateGradients();
}

// An edge fades as far as something is hidden behind it.
void UIScrollView::UpdateGradients() {
  // The number of hidden units at which a gradient is fully opaque. With 8 units hidden before the
  // start it gets 8 / 32 = 0.25; beyond an end the quotient is negative and becomes 0.
  constexpr float Size = 32;
  if (!_gradients) return;
  const float before = _scrollOffset, after = _scrollbar->Max() - _scrollOffset;
  _gradients->ElementAt(0)->Style().SetOpacity(std::clamp(before / Size, 0.0f, 1.0f));
  _gradients->ElementAt(1)->Style().SetOpacity(std::clamp(after / Size, 0.0f, 1.0f));
}

float UIScrollView::SizeOf(const VisualElement& element) const { return Along(element.Layout().Size()); }

float UIScrollView::ViewportSize() const {
  const auto padding = _viewport->ResolvedStyle().Padding();
  return std::max(0.0f, SizeOf(*_viewport) - Along({padding.left + padding.right, padding.top + padding.bottom}));
}

// What leans out before the beginning cannot be scrolled to.
float UIScrollView::ContentSize() const { return std::max(0.0f, Along(_contentContainer->BoundingBox().Max())); }

float UIScrollView::ScrollableSize() const {
  // With pages the range covers whole ones. Content of 750 in a viewport of 300 makes 3 pages, so
  // without PageEndOffset the largest offset is 900 - 300 = 600 and the last page can be shown in
  // full.
  const float size = IsPagingEnabled ? PageSize() * static_cast<float>(NumberOfPages()) : ContentSize();
  return std::max(0.0f, size - ViewportSize());
}

// --- Pages

float UIScrollView::PageSize() const {
  // Comparisons with not-a-number are false, so the tests for PageSize() > 0 also cover views
  // without pages.
  return IsPagingEnabled ? ViewportSize() - PageEndOffset : std::numeric_limits<float>::quiet_NaN();
}

int UIScrollView::NumberOfPages() const {
  if (!IsPagingEnabled) return -1;
  const float viewport = ViewportSize();
  if (!(viewport > 0)) return 0;
  const float pages = ContentSize() / viewport, whole = std::ceil(pages);
  // Content of 630 in a viewport of 300 fills 2.1 pages. With a tolerance of 0.2, the empty 0.9 of
  // the third exceeds 0.8 and 2 pages remain.
  const bool isLastTooEmpty = PageSizeTolerance && whole - pages > 1 - *PageSizeTolerance;
  return Saturate<int>(isLastTooEmpty ? whole - 1 : whole);
}

int UIScrollView::PageAt(float offset) const {
  // Goes to the nearest page: with pages of 300, offset 400 is on page 1 and 460 on page 2.
  // Without pages the result is 0.
  const float page = PageSize() > 0 ? offset / PageSize() : 0;
  return std::clamp(SaturateRounded<int>(page), 0, std::max(0, NumberOfPages() - 1));
}

// --- Movement

bool UIScrollView::HasInertia() const {
  return TouchBehaviour != TouchScrollBehavior::None && IsInertiaEnabled &&
         DecelerationRate.value_or(ScrollDecelerationRate) > 0;
}

void UIScrollView::SetGesturePriority(bool priority) {
  // Gesture and recognizer are made and replaced together, so a test of _pan vouches for both.
  if (TouchBehaviour == TouchScrollBehavior::None || (_pan && priority == _gestureRecognizer->IsPriority)) return;
  if (_pan) _gestureRecognizer->Detach();
  _pan = std::make_shared<DragGesture>(*this, MinDragDistance);
  if (IsVertical()) _pan->Vertical();
  else _pan->Horizontal();
  _gestureRecognizer = std::make_shared<GestureRecognizer>(priority);
  _gestureRecognizer->Add(_pan);
  _gestureRecognizer->AttachTo(*_viewport);
}

bool UIScrollView::IsEnabled() const { return _gestureRecognizer && _gestureRecognizer->IsEnabled; }
void UIScrollView::SetIsEnabled(bool enabled) {
  if (_gestureRecognizer) _gestureRecognizer->IsEnabled = enabled;
}

void UIScrollView::NotifyWhenVelocityExceeds(std::optional<Vector2> threshold, std::function<void()> callback) {
  _thresholdVelocity = threshold;
  _velocityExceeded = std::move(callback);
}

// Ends any movement, even if the state stays the same. Since it also clears _flingVelocity and
// _wheelTarget, StartFling and OnScrollWheel set these only after the new animation has begun.
void UIScrollView::SetState(State state) {
  if (_state == State::Pan) {
    _activeEnd = Schedule([this] { SetActivePseudoState(false); }, {.delay = ActiveAfterDrag});
  }
  _state = state;
  _flingVelocity = 0;
  _wheelTarget.reset();
  std::exchange(_animation, {}).Stop(false);
  if (state == State::Pan) {
    // Otherwise the timer of an earlier pan would end the active look in the middle of this one.
    _activeEnd.Close();
    SetActivePseudoState(true);
  }
}

// Brings the content to rest within its range or on a page. If it is not there yet, a bounce is
// played whose end calls this again, and then OnScrollEnd is told. That second call is why a
// bounce asks for the notice even if the caller did not.
void UIScrollView::Settle(bool notifyEnd) {
  SetState(State::None);
  if (IsScrollOffsetLocked) return;
  float target = Clamped(_scrollOffset);
  if (IsPagingEnabled) {
    int page = PageAt(_scrollOffset);
    // A short flick still turns the page. With pages of 300, a drag from 300 released at 360 is
    // still on page 1, but at a velocity of 200 it goes on to page 2, offset 600. When that bounce
    // ends, the page differs from the one at the start, so it is not turned again.
    if (page == PageAt(_startOffset) && std::abs(_scrollEndVelocity) >= MinFlingVelocity) {
      page = std::clamp(page + (_scrollEndVelocity > 0 ? 1 : -1), 0, std::max(0, NumberOfPages() - 1));
    }
    if (PageSize() > 0) target = PageSize() * static_cast<float>(page);
  }
  if (target == _scrollOffset) {
    if (notifyEnd) Call(OnScrollEnd);
  } else {
    PlayAnimation(MakeAnimation(target, BounceDuration).EaseInQuadratic().EaseOutCubic(), true);
  }
}

Tween UIScrollView::MakeAnimation(float to, float duration) {
  return TweenOf<&UIScrollView::Value, &UIScrollView::SetValue>(ShareView(), _scrollOffset, to).Duration(duration);
}

void UIScrollView::PlayAnimation(Tween tween, bool notifyEnd) {
  // Must come before the assignment, as it stops whatever _animation holds.
  SetState(State::Animating);
  _animation = UIAnimation::Interactive(tween).OnStop([this, notifyEnd] {
    // Emptied first, because Settle calls SetState, which would otherwise stop this tween from
    // within its own callback.
    _animation = {};
    Settle(notifyEnd);
  });
  _animation.Play();
}

void UIScrollView::AnimateTo(float offset, float duration, bool notifyEnd) {
  if (duration > 0) {
    PlayAnimation(MakeAnimation(offset, duration).EaseOutCubic(), notifyEnd);
  } else {
    // A jump without duration bypasses Settle, so notifyEnd has no effect here.
    SetState(State::None);
    SetValue(offset);
  }
}

void UIScrollView::StartFling(float velocity) {
  const bool isClamped = OverrideIsClamped.value_or(IsClamped());
  const float start = _scrollOffset, decel = DecelerationRate.value_or(ScrollDecelerationRate);
  // The tween counts from 0 at _flingStart rather than in offsets, which lets AdjustScrollOffset
  // move the whole fling by changing _flingStart. From offset 400 in a range of 0 to 1000, its
  // limits are -400 and 600.
  const auto fling = UIAnimation::ClampedInertia<&UIScrollView::AnimatedScrollOffset,
                                                 &UIScrollView::SetAnimatedScrollOffset>(
      ShareView(), 0, velocity, decel,
      {-_restBeforeStart - start, _scrollbar->Max() - start, isClamped ? 0 : 0.97f});
  if (!fling.IsValid()) return Settle(true);
  _flingStart = start;
  PlayAnimation(fling, true);
  // Kept with the time so that OnContentGeometryChanged can work out the remaining speed.
  _flingVelocity = velocity;
  _flingTime = Clock::Current().Seconds();
}

void UIScrollView::CancelAnimation() {
  if (_state == State::Animating) SetState(State::None);
}

// --- Touches

// Content that moves belongs to the finger that stops it: nothing in it is pressed.
void UIScrollView::OnPointerDown() {
  if (!IsDraggable) return;
  // Has to be read before Settle, which clears both. Gliding after the wheel does not count as
  // caught.
  _isCaught = _animation.IsValid() && !_wheelTarget;
  // In a paged view, Settle would take the speed of the last drag for a flick and turn the page.
  _scrollEndVelocity = 0;
  // Drags are reckoned in offsets without resistance, so content caught beyond an end is converted
  // back first; otherwise it would be stretched twice and jump.
  _startOffset = Unstretched(_scrollOffset);
  if (_state != State::Pan) Settle(false);
}

bool UIScrollView::CanStartTrackingGesture(DragGesture& gesture, Vector2 position) {
  // Moving content follows at once, without the least distance. The second test covers movement
  // that began after the finger came down, such as the bounce from OnPointerDown.
  if (_isCaught || (_animation.IsValid() && !_wheelTarget)) return true;
  if (!gesture.HasReachedMinDistance(position)) return false;
  // A way that leads more across than along is left to lists and pages inside, which may just be about to begin
  const Vector2 way = position - gesture.StartPosition();
  const float along = std::abs(Along(way)), across = std::abs(IsVertical() ? way.x : way.y);
  // In a vertical view, 8 down and 12 across waits, while 16 down and 40 across starts, as 16
  // reaches 3 * 5.
  return along >= across || along >= 3 * MinDragDistance;
}

void UIScrollView::OnDragBegan() {
  _isCaught = false;
  if (!IsDraggable) return;
  SetState(State::Pan);
  _hasNotifiedOfVelocity = false;
}

// Beyond the ends the content follows less and less.
float UIScrollView::Stretched(float offset) const {
  // Within the range nothing is beyond and the offset is returned unchanged. With a size of 300,
  // an offset of -300 gives 300 * log10(2), so the content shows about -90.
  const float size = SizeOf(*_viewport), limit = Clamped(offset), beyond = std::abs(offset - limit);
  if (!(size > 0)) return limit;
  return limit + std::copysign(size * std::log10(beyond / size + 1), offset - limit);
}

// The inverse of Stretched: about -90 becomes -300 again. Without elasticity OnDragged does not
// stretch, so there is nothing to undo.
float UIScrollView::Unstretched(float offset) const {
  const float size = SizeOf(*_viewport), limit = Clamped(offset), beyond = std::abs(offset - limit);
  if (!IsElastic() || !(size > 0)) return offset;
  return limit + std::copysign(size * (std::pow(10.0f, beyond / size) - 1), offset - limit);
}

void UIScrollView::OnDragged(const PanFields& drag) {
  if (_state != State::Pan || !IsDraggable) return;
  // Both axes must reach the threshold, by amount and not direction. A 0 in one of them leaves the
  // decision to the other.
  if (_thresholdVelocity && !_hasNotifiedOfVelocity && std::abs(drag.Velocity.x) >= std::abs(_thresholdVelocity->x) &&
      std::abs(drag.Velocity.y) >= std::abs(_thresholdVelocity->y)) {
    _hasNotifiedOfVelocity = true;
    Call(_velocityExceeded);
  }
  // Reckoned from the start of the drag each time, not added up, so the finger returning to its
  // start brings the content back too. From 200, a way of -50 gives 250.
  const float offset = _startOffset - Along(WayInside(drag.StartPosition, drag.Position));
  if (OverrideIsClamped.value_or(IsClamped())) SetValue(Clamped(offset));
  else SetValue(IsElastic() ? Stretched(offset) : offset);
}

void UIScrollView::FollowFrom(float offset, const PanFields& drag) {
  // Chosen so that OnDragged finds the given offset at the present position: for offset 0 and a
  // way of -30 the start is -30, and -30 + 30 is 0. The state is left alone, so the content
  // follows only if a pan is already running.
  _startOffset = offset + Along(WayInside(drag.StartPosition, drag.Position));
  SetValue(Clamped(offset));
}

// The velocity is that of the offset, positive towards the end and so opposite to the finger's. No
// minimum applies here.
void UIScrollView::FlingFrom(float offset, float velocity) {
  SetValue(Clamped(offset));
  StartFling(velocity);
}

void UIScrollView::OnDragEnded(const DragGestureEnded& drag) {
  if (_state != State::Pan) return;
  if (!drag.Cancelled) OnDragged(drag);
  if (IsPanEndIntercepted && IsPanEndIntercepted()) return SetState(State::None);
  // The difference of two converted points drops the view's position but keeps its scale and
  // mirroring, which is what a velocity needs. A cancelled drag has none, so it merely settles.
  _scrollEndVelocity = drag.Cancelled ? 0 : -Along(WayInside({}, drag.Velocity));
  const bool canFling = HasInertia() && IsDraggable && !IsPagingEnabled && !IsScrollOffsetLocked;
  if (canFling && std::abs(_scrollEndVelocity) >= MinFlingVelocity) StartFling(_scrollEndVelocity);
  else Settle(true);
}

void UIScrollView::OnScrollWheel(Engine::WheelEvent& event) {
  // The event is not stopped here, nor below when the target is already reached, so it can go on
  // to a view outside.
  if (!IsScrollWheelEnabled || _restBeforeStart + _scrollbar->Max() < 1) return;  // roundings leave less than a pixel
  if (_state == State::Pan) return event.StopPropagation();  // a finger holds it
  constexpr double Quick = 0.07, Longest = 0.2, Shorter = 0.15;  // seconds between notches; of the animation
  const double now = Clock::Current().Seconds(), since = now - std::exchange(_wheelTime, now);
  const bool isAcross = !IsVertical() && std::abs(event.delta.x) > std::abs(event.delta.y);  // touchpads have both
  // A plain wheel, which turns only vertically, moves horizontal views as well.
  const float way = isAcross ? event.delta.x : event.delta.y;
  const float delta = way * ((isAcross ? IsLayoutInverted() : _isReversed) ? -0.01f : 0.01f) * ScrollWheelRate;
  // Quick notches add to the pending target, not to the offset on its way there: at 40 on the way
  // to 100, a notch of 30 leads to 130.
  const float target = Clamped(_wheelTarget.value_or(_scrollOffset) + delta);
  if (target == _scrollOffset || IsScrollOffsetLocked) return;
  // Slow notches take 0.2 seconds. One that follows after 0.035 is half of Quick, so it takes 0.2
  // - 0.15 * 0.5 = 0.125.
  AnimateTo(target, static_cast<float>(since > Quick ? Longest : Longest - Shorter * (1 - since / Quick)), true);
  // Only now, since AnimateTo clears it through SetState.
  _wheelTarget = target;
  event.StopPropagation();
}

// --- Scrolling by code

void UIScrollView::ScrollToOffset(float offset, float animationDuration, bool propagateAnimation) {
  const auto panel = GetPanel();
  if (_state == State::Pan || !panel) return;
  // Pending changes must be laid out before ScrollableSize is read, or ScrollToEnd would stop at
  // the old end.
  panel->ValidateLayout();
  _scrollEndVelocity = 0;
  AnimateTo(std::clamp(offset, 0.0f, ScrollableSize()), animationDuration, propagateAnimation);
}

void UIScrollView::ScrollToElement(const VisualElement& element, float animationDuration) {
  if (element.GetFirstAncestor<UIScrollView>() != this) return;
  // Measured inside the container, whose shift is thereby taken out, so the position is already an
  // offset.
  const auto content = _contentContainer->WorldToLocal(element.WorldBound());
  ScrollToOffset(Along(content.Min()), animationDuration);
}

void UIScrollView::ScrollTo(const VisualElement& child, float animationDuration) {
  if (!child.IsChildOf(_contentContainer.get())) {
    throw Error("Cannot scroll to a VisualElement that's not a child of the ScrollView content-container.");
  }
  const auto panel = GetPanel();
  if (!panel) return;
  panel->ValidateLayout();
  const auto bound = _contentContainer->WorldToLocal(child.WorldBound());
  const float start = Along(bound.Min()), end = Along(bound.Max()), viewEnd = _scrollOffset + ViewportSize();
  const bool startsBefore = start < _scrollOffset, endsAfter = end > viewEnd;
  if (startsBefore == endsAfter) return;  // all of it is visible, or nothing else is
  const bool isLonger = end - start > ViewportSize();
  // With 100 to 400 in view, a child at 350 to 450 moves the offset by 50 to show its end, and one
  // at 50 to 150 by -50 to show its start. One longer than the viewport is aligned at the edge it
  // is approached from: 300 to 800 moves it by 200.
  const float delta = startsBefore == isLonger ? end - viewEnd : start - _scrollOffset;
  ScrollToOffset(_scrollOffset + delta, animationDuration);
}

// --- Changes of the content

void UIScrollView::OnContentGeometryChanged(const Engine::GeometryChangedEvent& event) {
  if (event.newRect == Rect() || event.newRect.Size() == event.oldRect.Size()) return;
  const auto fit = [this] {
    const float size = ScrollableSize();
    // Needs the old maximum, so it is read before SetMax. An offset already stretched past the end
    // is not pulled back under the finger.
    const bool wasWithin = _scrollOffset <= _scrollbar->Max();
    _scrollbar->SetMax(size);
    UpdateGradients();
    const bool isMoving = _state == State::Pan || _animation.IsValid();
    if (PreventAutomaticValueUpdates) {
      // Whoever says so has the offset in hand.
    } else if (wasWithin && _scrollOffset > size) {  // what was seen has gone: the end is seen, whatever moves it
      // The drag's start moves along, so the next OnDragged continues from the new end without a
      // jump.
      _startOffset += size - _scrollOffset;
      SetValue(size);
      if (_state == State::Animating) Settle(true);
    } else if (!isMoving) {
      SetValue(Clamped(_scrollOffset));
    }
    // A fling's limits are fixed when it starts, so it is started anew with what speed is left. At
    // 0.998 per millisecond, 2000 has dropped to about 735 after 500 milliseconds. A fling that
    // Settle has just ended has velocity 0 and is left out.
    if (_flingVelocity != 0 && _scrollOffset == Clamped(_scrollOffset)) {  // it may reach further now, or less far
      const double milliseconds = (Clock::Current().Seconds() - _flingTime) * 1000;
      const float decel = DecelerationRate.value_or(ScrollDecelerationRate);
      StartFling(_flingVelocity * std::pow(decel, static_cast<float>(milliseconds)));
    }
    if (Approximately(size, std::exchange(_scrollableSize, size))) return;
    OnScrollableSizeChanged.Send(size);
  };
  fit();
  // In another width, texts find their height only in the layouts that follow, of which nobody tells.
  const auto across = IsVertical() ? &Rect::width : &Rect::height;
  if (event.newRect.*across == event.oldRect.*across) return;
  Schedule([this, fit] {
    // With an empty viewport the whole content would count as scrollable.
    if (ViewportSize() > 0) fit();
  }).Keep();
}

void UIScrollView::AdjustScrollOffset(float delta) {
  // A drag and a fling both reckon from a stored start, so these move too; otherwise their next
  // step would undo the correction. Listeners are not told.
  _startOffset += delta;
  _flingStart += delta;
  SetValueWithoutNotify(_scrollOffset + delta);
}

void UIScrollView::AdjustScrollOffsetForNewContent() {
  const auto panel = GetPanel();
  if (!panel) return;
  // Call it after adding content before the visible part but before the layout, as the old size is
  // still read here. If the range grows from 1000 to 1120, an offset of 200 becomes 320.
  const float offset = _scrollOffset, before = ScrollableSize();
  panel->ValidateLayout();  // which may have moved it, if there is less
  AdjustScrollOffset(offset + ScrollableSize() - before - _scrollOffset);
  panel->ValidateLayout();
}

// --- What has to fit

static bool ScrollsByItself(const Engine::VisualElement& element) {
  return dynamic_cast<const UIScrollView*>(&element) || dynamic_cast<const UINavigationController*>(&element) ||
         std::ranges::any_of(element.PhysicalChildren(), [](auto& child) { return ScrollsByItself(*child); });
}

Ref<Engine::VisualElement> ScrollIfNeeded(Ref<Engine::VisualElement> content) {
  if (ScrollsByItself(*content)) return content;
  auto view = Engine::Make<UIScrollView>();
  // Captures a plain pointer, because the view's own event keeps this function: a Ref in it would
  // keep the view alive for good.
  const auto update = [view = view.get()](float scrollable) {
    view->EnableInClassList("scroll-view--fits", !(scrollable > 0));
    view->SetIsEnabled(scrollable > 0);  // the finger is for lists that have come later
  };
  // Content that fits from the beginning leaves the size at 0 and sends no event, so this state is
  // set by hand.
  update(0);
  view->OnScrollableSizeChanged.Add(update).Keep();
  view->Add(std::move(content));
  return view;
}

}  // namespace Vaziza::UI
