#pragma once
#include "commands/PopupConfig.h"
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza {
class GestureRecognizer;
struct DragGestureBegan;
struct DragGestureEnded;
struct PanFields;
}  // namespace Vaziza

namespace Vaziza::UI {

class UIScrollView;

enum class DrawerState { Collapsed, Expanded, HalfExpanded, Dragging, DraggingExpanded, Settling, Collapsing };
constexpr bool IsStationary(DrawerState state) { return state < DrawerState::Dragging; }

enum class DrawerCollapseBehaviour {
  Default,
  NotCollapsable,  // cannot be dragged below its half-expanded position
  SpringBack,      // can, and comes back
};

struct DrawerStateChange {
  DrawerState OldState, NewState;
};

// Slides over the content from below and rests all the way up, half-way or down. Fingers move it, and throw it; a list
// inside scrolls while the drawer is up. Positions are distances down from its place in the layout.
class UIBottomDrawer : public Engine::VisualElement {
  ELEMENT(UIBottomDrawer)

 public:
  UIBottomDrawer();
  ~UIBottomDrawer() override;

  float SwipeVelocityThreshold = 30;  // units a second
  std::function<void()> OnSwipeDown;  // a drag ended faster than that
  DrawerCollapseBehaviour CollapseBehaviour = DrawerCollapseBehaviour::Default;
  bool IsFullscreen = false;  // as high as the screen, whatever its own height is
  bool IsDraggable = true;
  bool HasInertia = true;
  bool AnimatesParentBackground = true;
  float ScrollLockedOffset = 0;  // where a raised drawer stops and its content begins to scroll
  bool AllowHalfExpandedScrollDown = false;  // half-way up, a drag downwards scrolls the content first
  bool HideOnCollapse = true;
  std::optional<Color> ParentBackgroundColor;  // once it is all the way up

  Event<DrawerStateChange> OnStateChange;
  Event<float> OnTranslationChange;
  Event<> OnCollapse;      // it is down
  Event<> OnWillCollapse;  // Collapse was called
  Event<> OnStay;          // it was let go and stays there, between its places

  // The style and the size of the sheet around it are not its business.
  void SetUp(const BottomSheetConfig& config,
             DrawerCollapseBehaviour collapseBehaviour = DrawerCollapseBehaviour::Default);
  void Expand(bool animated);
  void HalfExpand(bool animated);
  void Collapse(bool animated);

  DrawerState State() const { return _state; }
  bool IsScrolled() const;  // what is in it
  float AnimationDuration() const { return static_cast<float>(_animationDuration) / 1000; }
  float Translation() const { return _translation; }
  float ExpandedPosition() const { return _expandedPosition; }
  void SetExpandedPosition(float position) { _expandedPosition = _minPosition = position; }
  float HalfExpandedPosition = 0, HalfExpandedHeight = 0, HalfExpandedRatio = 0, CollapsedHeight = 0;
  float FullHeight() const;
  float MaxPosition() const { return FullHeight() - CollapsedHeight; }  // when it is collapsed

  // The list whose scrolling goes together with the drag. At first it is the drawer's last child, if that is one.
  void SetScrollView(Ref<UIScrollView> scrollView);
  void ReleaseScrollView(const Ref<UIScrollView>& scrollView);
  // Drags on these elements move the drawer.
  void AddDraggableView(Engine::VisualElement& view);
  void ReleaseDraggableView(Engine::VisualElement& view);
  void ReleaseDraggableViews() { _draggableViews.clear(); }

  Engine::VisualElement* BackgroundElement() const;  // that gets lighter as the drawer goes down
  void UpdatePopupBackgroundElement();               // looks for that of the popup around it

  // Driven by tweens
  void SetTranslation(float value);
  float Glided() const { return _translation - _dragStart; }
  void SetGlided(float way);

  void ForgetCallbacks() override;

 protected:
  void ExecuteDefaultAction(Engine::EventBase& event) override;

 private:
  friend struct DrawerMarkup;
  struct DraggableView {
    Weak<Engine::VisualElement> view;
    std::vector<Connection> callbacks;
  };

  static Ref<UIScrollView> FindScrollView(const Ref<Engine::VisualElement>& element);
  void OnAttached();
  void OnGeometryChanged(float rise);
  void OnDragBegan(const DragGestureBegan& drag);
  void OnDragged(const PanFields& drag, bool isInScrollView);
  void OnDragEnded(const DragGestureEnded& drag);
  bool IsInScrollView(const Engine::EventBase& drag) const;

  float FindHalfExpandedPosition();
  float LowestGlidingPosition();
  float HighestPosition() const { return _minPosition + ScrollLockedOffset; }
  void SetState(DrawerState state);
  void UpdateVisibility();
  void MoveTo(float position, DrawerState endState, bool animated);
  void StopMoving();
  void ApplyTranslation();
  float Lag() const { return _lag; }  // how far it is behind what it has grown
  void SetLag(float lag);
  void DragTo(float position);
  void ScrollBeyond(float position, const PanFields& drag);
  void LockScroll(bool locked);
  bool IsContentFree() const;  // to scroll
  void Glide(float velocity);
  void ResolveRelease(float position, float velocity);
  void DimBackground();

  std::vector<DraggableView> _draggableViews;
  Ref<UIScrollView> _scrollView;
  Ref<GestureRecognizer> _gestures;
  DrawerState _state = DrawerState::HalfExpanded;
  float _expandedPosition = 0, _minPosition = 0;
  bool _snapToTop = false, _snapToHalfExpanded = false;
  Tween _settling, _gliding, _catchingUp;
  int _animationDuration = 200;  // milliseconds
  float _height = 0;             // when it was last seen
  float _translation = 0, _lag = 0;
  // To a drag or a glide, the drawer and its content are one long sheet: once the drawer is up, what is left of the way
  // scrolls the content. This is where the sheet was at the beginning.
  float _dragStart = 0;
  float _glideVelocity = 0;   // at the beginning, too
  bool _scrollsBack = false;  // the drag began on its content, which was scrolled
  Weak<Engine::VisualElement> _popupBackground;
  std::optional<Color> _backgroundColor;
  BottomSheetConfig _markup;
};

}  // namespace Vaziza::UI
