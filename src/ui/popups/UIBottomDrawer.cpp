/*
 * Moves a panel up and down between its resting places by drags, glides and tweens. Every change
 * of place goes through SetTranslation, which also dims the background and tells listeners; after
 * SetUp, every change of state goes through SetState. A released drag is resolved at once, glides
 * first, or leaves the list scrolling; ResolveRelease picks the resting place and MoveTo goes
 * there. Drawer and list share one way, measured from _dragStart, and the scroll lock decides
 * which of them follows the finger.
 */
#include "ui/popups/UIBottomDrawer.h"

#include "device/Palettes.h"
#include "device/gestures/DragGesture.h"
#include "device/gestures/GestureRecognizer.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Panel.h"
#include "ui/UIAnimation.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

using Engine::StyleKeyword;
using Engine::VisualElement;
using enum DrawerState;

struct DrawerMarkup {
  // One reader for each attribute, with the config field fixed at compile time. The cast holds
  // because the attributes are registered for this class.
  template <auto Field>
  static bool Read(VisualElement& element, std::string_view text) {
    return Engine::ReadAttribute(text, static_cast<UIBottomDrawer&>(element)._markup.*Field);
  }
  // Markup has other defaults than code: a drawer that says nothing is down, and cannot be thrown.
  static Ref<VisualElement> Create(const Engine::ElementClass& elementClass, const Engine::MarkupNode& node) {
    auto element = elementClass.Create();
    auto& drawer = static_cast<UIBottomDrawer&>(*element);
    drawer._markup = {.IsHalfExpandable = true, .ShouldSnapToHalfExpanded = true, .AnimatesParentBackground = false};
    node.ApplyTo(drawer);
    // The attributes only fill _markup, so this has to come after they are applied, or they would
    // change nothing.
    drawer.SetUp(drawer._markup);
    return element;
  }
};

#define ATTRIBUTE(name, field) {name, &DrawerMarkup::Read<&BottomSheetConfig::field>}
ELEMENT_CLASS(UIBottomDrawer, VisualElement, ATTRIBUTE("expanded", IsExpanded),
              ATTRIBUTE("half-expanded", IsHalfExpanded), ATTRIBUTE("half-expandable", IsHalfExpandable),
              ATTRIBUTE("snap-to-top", ShouldSnapToTop), ATTRIBUTE("snap-to-half-expanded", ShouldSnapToHalfExpanded),
              ATTRIBUTE("inertia", HasInertia), ATTRIBUTE("animates-parent-background", AnimatesParentBackground),
              ATTRIBUTE("expanded-position", ExpandedPosition),
              ATTRIBUTE("half-expanded-position", HalfExpandedPosition),
              ATTRIBUTE("half-expanded-height", HalfExpandedHeight), ATTRIBUTE("collapsed-height", CollapsedHeight),
              ATTRIBUTE("half-expanded-ratio", HalfExpandedRatio), ATTRIBUTE("animation-duration", AnimationDuration))
static const bool s_isCreatedFromMarkup = (UIBottomDrawer::StaticClass().SetFactory(DrawerMarkup::Create), true);

UIBottomDrawer::UIBottomDrawer() { AddToClassList("bottom-drawer"); }
UIBottomDrawer::~UIBottomDrawer() = default;

void UIBottomDrawer::SetUp(const BottomSheetConfig& config, DrawerCollapseBehaviour collapseBehaviour) {
  _snapToTop = config.ShouldSnapToTop;
  _snapToHalfExpanded = config.ShouldSnapToHalfExpanded;
  HasInertia = config.HasInertia;
  _animationDuration = std::max(0, config.AnimationDuration);
  AnimatesParentBackground = config.AnimatesParentBackground;
  CollapseBehaviour = collapseBehaviour;
  SetExpandedPosition(config.ExpandedPosition);
  // Set directly, so listeners hear nothing of the first state. If both flags are set, expanded
  // wins.
  _state = config.IsExpanded ? Expanded : config.IsHalfExpanded ? HalfExpanded : Collapsed;
  // Zeros in all three fields make FindHalfExpandedPosition return 0, which means that there is no
  // half-way place.
  HalfExpandedPosition = config.IsHalfExpandable ? config.HalfExpandedPosition : 0;
  HalfExpandedHeight = config.IsHalfExpandable ? config.HalfExpandedHeight : 0;
  // The ratio is looked at before the other two, so it counts only when the position is left at
  // -1; otherwise it would override a given one.
  const bool hasRatio = config.IsHalfExpandable && config.HalfExpandedPosition == -1;
  HalfExpandedRatio = hasRatio ? std::clamp(config.HalfExpandedRatio, 0.0f, 1.0f) : 0;
  CollapsedHeight = std::max(0.0f, config.CollapsedHeight);
  // The half-way place may depend on heights that are not laid out yet; OnGeometryChanged goes
  // there once they are.
  if (config.IsExpanded) SetTranslation(_expandedPosition);
}

// --- Places

float UIBottomDrawer::FullHeight() const {
  const auto panel = GetPanel();
  if (IsFullscreen && panel) return panel->GetScaledDisplayHeight();
  // A hidden drawer has no layout height; the last one seen stands in for it.
  return Layout().height > 0 ? Layout().height : _height;
}

// Where it rests half-way; 0 if it does not. What needs no more room than its content cannot be dragged higher.
float UIBottomDrawer::FindHalfExpandedPosition() {
  // Each call starts the upper limit afresh, since the last branch may have lowered it for other
  // content.
  _minPosition = _expandedPosition;
  // A ratio of 0.4 with a way of 800 rests at 320.
  if (HalfExpandedRatio > 0) return HalfExpandedRatio * MaxPosition();
  // To show 300 of a way of 800 it rests at 500. A height beyond the way gives 0.
  if (HalfExpandedHeight > 0) return std::max(0.0f, MaxPosition() - HalfExpandedHeight);
  if (HalfExpandedPosition >= 0) return HalfExpandedPosition;
  float tallest = 0;
  for (auto& child : Children()) tallest = std::max(tallest, child->Layout().height);
  // Content 500 high, with a way of 800 and an expanded position of 0, rests at 300, and 300
  // becomes the upper limit too.
  return _minPosition = _expandedPosition + std::max(0.0f, MaxPosition() - tallest);
}

// Down to here a fast release lets it glide.
float UIBottomDrawer::LowestGlidingPosition() {
  const float halfExpanded = FindHalfExpandedPosition();
  return halfExpanded > 0 ? halfExpanded : _minPosition;
}

void UIBottomDrawer::SetTranslation(float value) {
  _translation = value;
  ApplyTranslation();
  DimBackground();
  OnTranslationChange.Send(value);
}

void UIBottomDrawer::SetLag(float lag) {
  // The lag shifts only what is drawn. The translation, the dimming and the listeners know nothing
  // of it.
  _lag = lag;
  ApplyTranslation();
}

void UIBottomDrawer::ApplyTranslation() { Style().SetTranslate(Engine::Translate{0, _translation + _lag}); }

void UIBottomDrawer::MoveTo(float position, DrawerState endState, bool animated) {
  if (!animated) {
    // The place comes before the state, so that listeners to the state find the drawer where it
    // belongs.
    SetTranslation(position);
    return SetState(endState);
  }
  // A collapse without animation leaves the translation where it was, so a hidden drawer has to be
  // put at the bottom before it can rise.
  const bool isHidden = _state == Collapsed && !(CollapsedHeight > 0);
  if (isHidden) SetTranslation(MaxPosition());  // it comes from below
  // Collapsing is kept apart from Settling because StopMoving treats an interrupted collapse
  // differently.
  SetState(endState == Collapsed ? Collapsing : Settling);
  auto self = std::static_pointer_cast<UIBottomDrawer>(Share());
  auto tween = TweenOf<&UIBottomDrawer::Translation, &UIBottomDrawer::SetTranslation>(self, _translation, position);
  _settling = UIAnimation::Interactive(tween)
                  .Duration(AnimationDuration())
                  .EaseOutCubic()
                  .OnStop([this, endState, position] {
                    SetState(endState);
                    // The same value once more, now that the state is final, for listeners that
                    // look at both.
                    OnTranslationChange.Send(_translation);
                    // A tween stopped on its way also ends here. Then the drawer is not at the
                    // place, and must not set off again by itself.
                    const bool hasArrived = std::abs(_translation - position) < 1;
                    if (_state != HalfExpanded || !hasArrived) return;
                    const float half = FindHalfExpandedPosition();  // elsewhere, if the drawer got another height
                    // Ends as soon as the place found is the one just reached.
                    if (half != position) MoveTo(half, HalfExpanded, true);
                  })
                  .Play();
}

// What was on its way to a place counts as arrived, except at the bottom: a finger may still catch it.
void UIBottomDrawer::StopMoving() {
  _gliding.Stop();
  // An interrupted collapse does not report its end, so the state stays Collapsing and not
  // Collapsed; OnDragBegan then turns it into Dragging.
  _settling.Stop(_state != Collapsing);
}

void UIBottomDrawer::Expand(bool animated) {
  StopMoving();
  MoveTo(_expandedPosition, Expanded, animated);
}

void UIBottomDrawer::HalfExpand(bool animated) {
  StopMoving();
  if (_scrollView) {
    // First the list's own animation, which would otherwise scroll it away from the beginning
    // again.
    _scrollView->CancelAnimation();
    _scrollView->SetValue(0);
  }
  if (const auto panel = GetPanel(); panel && _state == Collapsed && _height > 0) {
    SetDisplay(true);  // while it was hidden the window may have taken another size
    // Lays it out now, because the half-way place below is worked out from these heights.
    panel->ValidateLayout();
  }
  MoveTo(FindHalfExpandedPosition(), HalfExpanded, animated);
}

void UIBottomDrawer::Collapse(bool animated) {
  // A collapse under way is neither restarted nor announced again. One without animation still
  // goes through and cuts it short.
  if (animated && _state == Collapsing) return;
  OnWillCollapse.Send();
  StopMoving();
  if (animated) MoveTo(MaxPosition(), Collapsed, true);
  else SetState(Collapsed);
}

// --- States

void UIBottomDrawer::SetState(DrawerState state) {
  // DragTo calls this with every move; listeners hear of real changes only.
  if (state == _state) return;
  const auto self = Share();  // listeners may close what holds it
  // Exchanged before anyone is told, so a listener that asks for State gets the new one.
  const DrawerState old = std::exchange(_state, state);
  if (IsStationary(state)) LockScroll(false);  // the wheel and code may scroll the list
  UpdateVisibility();
  DimBackground();
  OnStateChange.Send({old, state});
  // Tests the argument, not the field: a listener above may have changed the state again, and the
  // collapse is reported all the same.
  if (state == Collapsed) OnCollapse.Send();
}

void UIBottomDrawer::UpdateVisibility() {
  // With a collapsed height of 60, the drawer stays visible when it is down.
  const bool isVisible = _state != Collapsed || CollapsedHeight > 0;
  SetVisible(isVisible);
  // Without HideOnCollapse, a collapsed drawer is invisible but keeps its place in the layout, and
  // with it its height.
  SetDisplay(isVisible || !HideOnCollapse);
}

void UIBottomDrawer::ExecuteDefaultAction(Engine::EventBase& event) {
  VisualElement::ExecuteDefaultAction(event);
  if (event.EventTypeId() == Engine::AttachToPanelEvent::TypeId()) OnAttached();
  if (event.EventTypeId() == Engine::GeometryChangedEvent::TypeId()) {
    auto& change = static_cast<Engine::GeometryChangedEvent&>(event);
    // A first layout, or one after hiding, has an empty rectangle on one side and is no growth.
    const bool wasShown = change.oldRect.height > 0 && change.newRect.height > 0;
    // A top edge that goes from 300 to 220 has risen by 80.
    OnGeometryChanged(wasShown ? change.oldRect.y - change.newRect.y : 0);
  }
}

// The element itself, or what scrolls in a list.
Ref<UIScrollView> UIBottomDrawer::FindScrollView(const Ref<VisualElement>& element) {
  if (auto scrollView = std::dynamic_pointer_cast<UIScrollView>(element)) return scrollView;
  for (auto& child : element->PhysicalChildren()) {
    if (auto scrollView = std::dynamic_pointer_cast<UIScrollView>(child)) return scrollView;
  }
  return nullptr;
}

void UIBottomDrawer::OnAttached() {
  // The recognizer also marks that all this was done once; attaching again must not register the
  // callbacks twice.
  if (_gestures) return;
  if (_state == Expanded) SetTranslation(_expandedPosition);
  if (_scrollView) AddDraggableView(*_scrollView->ContentViewport());
  else if (ChildCount() > 0) SetScrollView(FindScrollView(Children().back()));
  AddDraggableView(*this);
  _gestures = std::make_shared<GestureRecognizer>();
  auto drag = std::make_shared<DragGesture>(5.0f);
  drag->Vertical();
  _gestures->Add(std::move(drag));
  _gestures->AttachTo(*this);
  // What reaches it is what the list can't scroll any more: it goes on up past the end, and back past the beginning.
  RegisterCallback<Engine::WheelEvent>([this](Engine::WheelEvent& event) {
    // True without a half-way place, and also when the content sets it, since it then equals the
    // upper limit: the wheel has nowhere to take the drawer.
    if (!IsDraggable || FindHalfExpandedPosition() <= _minPosition) return;
    if (_state == HalfExpanded && event.delta.y > 0) Expand(true);
    else if (_state == Expanded && event.delta.y < 0) HalfExpand(true);
    else return;
    event.StopPropagation();
  }).Keep();
  for (auto& child : Children()) {
    // The drawer's own rectangle may stay the same when a child grows, yet the half-way place can
    // depend on the tallest child. Hence no rise of its own here.
    child->RegisterCallback<Engine::GeometryChangedEvent>([this] { OnGeometryChanged(0); }).Keep();
  }
}

// Content that arrives makes it higher. It grows upwards from where it is.
void UIBottomDrawer::OnGeometryChanged(float rise) {
  // Zero is not stored, so FullHeight still has a height to give while the drawer is hidden.
  if (Layout().height > 0) _height = Layout().height;
  UpdateVisibility();
  if (_state == HalfExpanded) {
    const float before = _translation;
    SetTranslation(FindHalfExpandedPosition());
    // Content that grows from 300 to 380, with a way of 800, moves the half-way place from 500 to
    // 420, which adds 80 to the rise.
    rise += before - _translation;
  }
  // Shrinking is not animated, and a drag or a tween under way is not disturbed.
  if (!IsStationary(_state) || !(rise > 0)) return;
  auto self = std::static_pointer_cast<UIBottomDrawer>(Share());
  _catchingUp.Stop(false);
  // Starts with the whole rise as lag, so that the drawer is drawn where it was, and runs to 0.
  // What was left of an earlier lag is added, or the drawer would jump.
  auto tween = TweenOf<&UIBottomDrawer::Lag, &UIBottomDrawer::SetLag>(self, _lag + rise, 0);
  _catchingUp = UIAnimation::Interactive(tween).Duration(AnimationDuration()).EaseOutCubic().Play();
}

// --- Drags

void UIBottomDrawer::SetScrollView(Ref<UIScrollView> scrollView) {
  if (_scrollView) ReleaseDraggableView(*_scrollView->ContentViewport());
  _scrollView = std::move(scrollView);
  if (_scrollView) AddDraggableView(*_scrollView->ContentViewport());
}

void UIBottomDrawer::ReleaseScrollView(const Ref<UIScrollView>& scrollView) {
  // Compares first, so that a list on its way out cannot release the one that has taken its place.
  if (_scrollView && _scrollView == scrollView) SetScrollView(nullptr);
}

void UIBottomDrawer::AddDraggableView(VisualElement& view) {
  // Adding a view twice must not make a drag count twice.
  ReleaseDraggableView(view);
  std::vector<Connection> callbacks;
  callbacks.push_back(view.RegisterCallback<DragGestureBegan>([this](auto& drag) { OnDragBegan(drag); }));
  callbacks.push_back(view.RegisterCallback<DragGestureChanged>(
      [this](auto& drag) { OnDragged(drag, IsInScrollView(drag)); }));
  callbacks.push_back(view.RegisterCallback<DragGestureEnded>([this](auto& drag) { OnDragEnded(drag); }));
  // The view is held weakly; erasing the entry drops its connections.
  _draggableViews.push_back({view.Share(), std::move(callbacks)});
}

void UIBottomDrawer::ReleaseDraggableView(VisualElement& view) {
  std::erase_if(_draggableViews, [&](auto& draggable) { return draggable.view.lock().get() == &view; });
}

bool UIBottomDrawer::IsScrolled() const { return _scrollView && _scrollView->Value() > 0; }

bool UIBottomDrawer::IsInScrollView(const Engine::EventBase& drag) const {
  return _scrollView && _scrollView->Contains(drag.Target().get());
}

void UIBottomDrawer::LockScroll(bool locked) {
  if (!_scrollView) return;
  _scrollView->IsScrollOffsetLocked = locked;
  EnableInClassList("bottom-drawer__scroll-locked", locked);
}

// False without a list too, so a true result lets callers use _scrollView without another check,
// and a drawer with no list is simply dragged.
bool UIBottomDrawer::IsContentFree() const { return _scrollView && !_scrollView->IsScrollOffsetLocked; }

void UIBottomDrawer::OnDragBegan(const DragGestureBegan& drag) {
  if (!IsDraggable) return;
  StopMoving();
  // StopMoving leaves an interrupted collapse in its state; from here on the finger has it.
  if (_state == Collapsing) SetState(Dragging);
  _dragStart = _translation;
  _scrollsBack = IsInScrollView(drag) && IsScrolled();
  if (!_scrollView) return;
  const float way = drag.Position.y - drag.StartPosition.y;
  if (AllowHalfExpandedScrollDown && _state == HalfExpanded && way >= 0) {
    LockScroll(false);
    // OnDragEnded turns it on again.
    _scrollView->IsInertiaEnabled = false;
    return;
  }
  const bool isPulledDown = _scrollView->Value() == 0 && way > 0;
  // With the drawer at its top, a pull down from the list's beginning moves the drawer; any other
  // drag is left to the list. Below the top, the list is locked either way.
  LockScroll(isPulledDown ? _translation >= HighestPosition() : _translation > HighestPosition());
  // A list scrolled by 120 in a drawer at 0 puts the start at -120. A finger that goes down by 150
  // uses 120 to scroll back, and brings the drawer to 30.
  if (IsInScrollView(drag) && IsContentFree()) _dragStart -= std::max(0.0f, _scrollView->Value());
}

void UIBottomDrawer::OnDragged(const PanFields& drag, bool isInScrollView) {
  if (!IsDraggable) return;
  const float position = _dragStart + drag.Position.y - drag.StartPosition.y;
  if (AllowHalfExpandedScrollDown && _state == HalfExpanded && IsContentFree()) {
    // The list goes on scrolling until it has left its beginning and the finger is above its
    // start.
    if (!IsScrolled() || position >= _translation) return;
    LockScroll(true);  // the finger is above where it began: the drawer comes up
  }
  if (IsContentFree() && _scrollView->Value() < 0) {  // beyond its beginning, the content takes the drawer along
    _scrollView->SetValue(0);
    LockScroll(true);
    return DragTo(position);
  }
  if (IsContentFree() && isInScrollView) return;  // it follows the finger by itself
  DragTo(position);
  if (isInScrollView) ScrollBeyond(position, drag);
}

// It glides as far as it goes. Its content goes on by itself, and stops when it is touched as in all lists.
void UIBottomDrawer::SetGlided(float way) {
  const float position = _dragStart + way, beyond = HighestPosition() - position;
  DragTo(position);
  // Nothing is left over until the way passes the top.
  if (beyond <= 0) return;
  _gliding.Stop();
  const float velocity = UIAnimation::VelocityAfter(way, _glideVelocity, UIScrollView::ScrollDecelerationRate);
  // A top of 0 and a position of -40 put the list 40 further on, with the speed that is left. The
  // sign turns because the list's value grows as the finger goes up.
  if (_scrollView) _scrollView->FlingFrom(_scrollView->Value() + beyond, -velocity);
}

void UIBottomDrawer::DragTo(float position) {
  const bool canCollapse = CollapseBehaviour != DrawerCollapseBehaviour::NotCollapsable;
  const float lowest = canCollapse ? MaxPosition() : LowestGlidingPosition();
  // The upper limit is applied last, so it wins if the two contradict each other.
  position = std::max(HighestPosition(), std::min(position, lowest));
  // Below its top the drawer takes the whole movement; a free list would scroll as well.
  if (position > HighestPosition()) LockScroll(true);
  SetTranslation(position);
  SetState(position <= std::max(_expandedPosition, ScrollLockedOffset) ? DraggingExpanded : Dragging);
}

// Once the drawer is up, what is left of the way scrolls its content on from where it is.
void UIBottomDrawer::ScrollBeyond(float position, const PanFields& drag) {
  if (!_scrollView || position >= HighestPosition()) return;
  // While it was locked, the list's offset was not part of the way. With 50 scrolled and a
  // position of -20, the start moves back by 50 and the list follows from 70. Now that it is free,
  // the next move does not subtract it again.
  if (!IsContentFree()) {
    _dragStart -= _scrollView->Value();
    position -= _scrollView->Value();
    LockScroll(false);
  }
  _scrollView->FollowFrom(HighestPosition() - position, drag);
}

void UIBottomDrawer::OnDragEnded(const DragGestureEnded& drag) {
  if (!drag.Cancelled) OnDragged(drag, IsInScrollView(drag));  // in a slow frame, the last way is long
  const float velocity = drag.Velocity.y;
  if (velocity > SwipeVelocityThreshold) {
    // Reported even if the drawer is not draggable, and called through a copy, since the callback
    // may clear itself.
    if (auto onSwipeDown = OnSwipeDown) onSwipeDown();
  }
  if (!IsDraggable) return;
  if (_scrollView) _scrollView->IsInertiaEnabled = true;
  // Whoever scrolls back quickly wants to the beginning, not out of here.
  const bool isThrownOut = !(_scrollsBack && velocity > 0 && !IsContentFree());
  // From the half-way place down, a release picks a resting place at once. Above it the drawer
  // glides, unless the list is free and carries on with its own inertia.
  if (_translation >= LowestGlidingPosition()) ResolveRelease(_translation, isThrownOut ? velocity : 0);
  else if (!IsContentFree()) Glide(velocity);
  else if (_state == DraggingExpanded) SetState(Expanded);  // its content goes on
}

void UIBottomDrawer::Glide(float velocity) {
  constexpr float SlowestGlide = 50;
  // Too slow to glide, or not allowed to.
  if (!HasInertia || std::abs(velocity) < SlowestGlide) return ResolveRelease(_translation, velocity);
  _dragStart = _translation;
  _glideVelocity = velocity;
  auto self = std::static_pointer_cast<UIBottomDrawer>(Share());
  auto tween = UIAnimation::ClampedInertia<&UIBottomDrawer::Glided, &UIBottomDrawer::SetGlided>(
      self, 0, velocity, UIScrollView::ScrollDecelerationRate,
      {-_height - _translation, LowestGlidingPosition() - _translation});
  if (!tween.IsValid()) return;
  _gliding = tween.OnStop([this] { ResolveRelease(_translation, 0); }).Play();
}

void UIBottomDrawer::ResolveRelease(float position, float velocity) {
  // Already at the top, so the state changes without a tween.
  if (position <= _expandedPosition) return SetState(Expanded);
  StopMoving();
  const float half = FindHalfExpandedPosition(), bottom = MaxPosition(), swipe = SwipeVelocityThreshold;
  const bool isAboveHalf = position < half;
  // With half at 400 and snapping to the top, a release at 150 goes up unless it is thrown down;
  // one at 250 needs a throw upwards.
  if (_snapToTop && velocity < swipe && (position < half * 0.5f || (isAboveHalf && velocity < -swipe))) {
    return MoveTo(_minPosition, Expanded, true);
  }
  // With half at 400 and the bottom at 800, near means from 200 to just under 600.
  const bool isNearHalf = position >= half * 0.5f && position < (bottom + half) * 0.5f;
  // A throw upwards from below half stops there, even without snapping.
  if (half > 0 && ((_snapToHalfExpanded && velocity < swipe && isNearHalf) || (velocity < -swipe && position > half))) {
    return MoveTo(half, HalfExpanded, true);
  }
  if (CollapseBehaviour == DrawerCollapseBehaviour::Default &&
      (position > 0.75f * bottom || (position > half && velocity > swipe))) {
    return Collapse(true);
  }
  // Gets here if it may not collapse, or was not far enough down. It returns to half, or to the
  // top if there is no half.
  if (position > half || velocity > swipe) {
    return MoveTo(half != 0 ? half : _expandedPosition, half != 0 ? HalfExpanded : Expanded, true);
  }
  OnStay.Send();
}

// --- What is behind it

VisualElement* UIBottomDrawer::BackgroundElement() const {
  const auto background = _popupBackground.lock();
  // Outside a popup, the parent is what gets dimmed.
  return background ? background.get() : Parent();
}

void UIBottomDrawer::UpdatePopupBackgroundElement() {
  auto* popup = GetFirstAncestor<UIPopup>();
  const auto background = popup ? popup->Q({}, "popup__background") : nullptr;
  if (background == _popupBackground.lock()) return;
  _popupBackground = background;
  // The stored colour belongs to the old background; the next dimming reads that of the new one.
  _backgroundColor.reset();
}

// It gets lighter as the drawer goes down, from the colour that it has by itself.
void UIBottomDrawer::DimBackground() {
  auto* background = BackgroundElement();
  const float way = MaxPosition() - _minPosition;
  if (!AnimatesParentBackground || !background || !(way > 0)) return;
  // Read once, before the first dimming. Read again later, it would already be dimmed, and fade
  // more with every move.
  if (!_backgroundColor) {
    const bool isPopup = !_popupBackground.expired();
    _backgroundColor = isPopup ? background->ResolvedStyle().Box().backgroundColor : DarkGranite::Blackfish80;
  }
  Color color = _state == Expanded ? ParentBackgroundColor.value_or(*_backgroundColor) : *_backgroundColor;
  // With a way of 800 from 0, a drawer at 600 leaves a quarter of the alpha. The clamp keeps it
  // from exceeding the original.
  color.a *= std::clamp((MaxPosition() - _translation) / way, 0.0f, 1.0f);
  background->Style().SetBackgroundColor(color);
}

void UIBottomDrawer::ForgetCallbacks() {
  VisualElement::ForgetCallbacks();
  // Stopped without reporting their end, which would set states and start new tweens in a drawer
  // that is letting go of everything.
  for (auto* tween : {&_settling, &_gliding, &_catchingUp}) tween->Stop(false);
  ReleaseDraggableViews();
  if (_gestures) _gestures->Detach();
  _scrollView = nullptr;
  OnSwipeDown = nullptr;
}

}  // namespace Vaziza::UI
