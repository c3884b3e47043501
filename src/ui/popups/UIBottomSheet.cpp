/*
 * UIBottomSheet wraps a view, or a stack of pages, in a drawer and translates the drawer's
 * movement into the dismissal of the popup around it. From sets the sheet up before it adds the
 * content, and Come moves the drawer to its first place when the sheet is displayed or the screen
 * has been turned since. From then on the drawer's events drive everything: moving down tells the
 * popup that a dismissal has begun, turning back or coming to rest cancels it, and arriving at the
 * bottom closes it. _isCollapsing remembers which of these the popup was told last.
 */
#include "ui/popups/UIBottomSheet.h"

#include "core/Log.h"
#include "device/Screen.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/TapBeside.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIBottomSheet, UIView)

Ref<UIBottomSheet> UIBottomSheet::From(Ref<UIView> view, const BottomSheetConfig& config) {
  Log::Info("UIBottomSheet.From.{}", view->ClassName());
  auto sheet = Instantiate<UIBottomSheet>();
  sheet->SetUp(config);
  if (config.HasStack) {
    sheet->AddStack(std::move(view));
    return sheet;
  }
  const auto content = ScrollIfNeeded(std::move(view));
  // The drawer learns of a scroll view here if the content is one itself. A view with one further
  // inside hands it over through UseDrawer.
  if (const auto scrollView = std::dynamic_pointer_cast<UIScrollView>(content)) sheet->_drawer->SetScrollView(scrollView);
  sheet->_contentContainer->Add(content);
  return sheet;
}

void UIBottomSheet::AddStack(Ref<UIView> page) {
  const auto view = UINavigationController::InstantiateView(std::move(page));
  _stack = view->Q<UINavigationController>();
  _contentContainer->Add(view);
  // Decided anew at each touch, before the drawer gets the event: with one page on the stack the
  // sheet can be dragged, with two or more it can't.
  RegisterCallback<Engine::PointerDownEvent>([this] { _drawer->IsDraggable = _stack->StackCount() < 2; },
                                             Engine::TrickleDown::TrickleDown).Keep();
}

Ref<UIView> UIBottomSheet::PutIn(Ref<UIView> view, const PopupConfig& config) {
  return config.BottomSheetConfig ? UIBottomSheet::From(std::move(view), *config.BottomSheetConfig) : view;
}

void UIBottomSheet::SetUp(const BottomSheetConfig& config) {
  _config = config;
  SetEnumClass(*this, "BottomSheetStyle", config.Style);
  EnableInClassList("full-screen", config.IsFullScreen);
  EnableInClassList("without-handle", !config.HasHandle);
  EnableInClassList("half-expandable", config.IsHalfExpandable);
  // Fits its content when nothing says how high half-way is: position -1 with height 0 and ratio 0
  // does, a ratio of 0.5 doesn't. A position of 0 counts as given.
  EnableInClassList("fits-content", config.IsHalfExpandable && config.HalfExpandedPosition < 0 &&
                                        !(config.HalfExpandedHeight > 0) && !(config.HalfExpandedRatio > 0));
  _drawer->SetPicking(config.IsHalfExpandable ? Engine::PickingMode::Position : Engine::PickingMode::Ignore);
  _drawer->SetUp(config);
}

void UIBottomSheet::Bind() {
  const PressOptions plain{.effect = PressEffect::NONE, .sound = false};
  // This merely starts the way down. The popup closes in OnCollapse, once the drawer has arrived.
  BindPressBeside(*this, [this] { _drawer->Collapse(true); });
  for (VisualElement* part : {static_cast<VisualElement*>(&*_drawer), &*_floatingContainer, &*_floatingTopContainer}) {
    BindPress(*part, [] {}, plain);
  }
  _drawerEvents.push_back(_drawer->OnCollapse.Add([this] { OnCollapse(); }));
  _drawerEvents.push_back(_drawer->OnWillCollapse.Add([this] {
    // Set before the drawer moves, so that OnTranslationChange finds it true already and doesn't
    // announce the same dismissal twice.
    _isCollapsing = true;
    DragToDismissBegan();
  }));
  // On its way down nothing in it is pressed once more, but a finger may catch it.
  auto cover = Engine::Make<VisualElement>();
  cover->Style().Overlay();
  cover->SetDisplay(false);
  _contentContainer->Add(cover);
  _drawerEvents.push_back(_drawer->OnStateChange.Add([this, cover = cover.get()](DrawerStateChange change) {
    cover->SetDisplay(change.NewState == DrawerState::Collapsing);
    // Content is added to the container after the cover and would otherwise lie above it.
    cover->BringToFront();
    if (change.NewState == DrawerState::Expanded || change.NewState == DrawerState::HalfExpanded) OnStay();
  }));
  // The cover lies in the content container and doesn't reach the floating views, so their presses
  // are stopped here before they arrive.
  _floatingContainer->RegisterCallback<Engine::PointerDownEvent>([this](auto& down) {
    if (_drawer->State() == DrawerState::Collapsing) down.StopPropagation();
  }, Engine::TrickleDown::TrickleDown).Keep();
  _drawerEvents.push_back(_drawer->OnStay.Add([this] { OnStay(); }));
  _drawerEvents.push_back(_drawer->OnTranslationChange.Add([this](float value) { OnTranslationChange(value); }));
  // A new layout changes the room for the floating views even if the drawer's translation stays
  // the same.
  _drawer->RegisterCallback<Engine::GeometryChangedEvent>([this] { FadeFloatingViews(_drawer->Translation()); }).Keep();
}

void UIBottomSheet::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _drawer->UpdatePopupBackgroundElement();
  const bool isPanel = Screen::IsLandscape();
  // An empty optional differs from both true and false, so the first display always calls Come.
  // Later ones do so only if the screen was turned in between, and otherwise leave the drawer
  // where the user put it.
  if (std::exchange(_wasPanel, isPanel) != isPanel) Come();
}

// Panels know no half-way: a mouse wheel has to reach the end of what is in them.
void UIBottomSheet::Come() {
  const bool isPanel = Screen::IsLandscape();
  const bool isLimited = isPanel && _config.IsHalfExpandable && _config.HalfExpandedHeight > 0;
  if (isLimited) _drawer->Style().SetHeight(_config.HalfExpandedHeight);  // as far as the window has room for it
  else _drawer->Style().SetHeight(Engine::StyleKeyword::Null);
  if (_config.IsExpanded || isPanel || _drawer->IsScrolled()) _drawer->Expand(true);  // what one reads stays in sight
  else _drawer->HalfExpand(true);
}

void UIBottomSheet::OnCollapse() {
  auto* popup = Popup();
  // A popup that knows of the dismissal is closed directly. Without a popup, or without a
  // dismissal begun, the common way out is taken.
  if (_isCollapsing && popup) popup->Close(true, true);
  else ClosePopupOrNavigateBack(*this);
}

// What lies under the popup shows while the drawer is on its way down, and only then.
void UIBottomSheet::OnTranslationChange(float translation) {
  // The first value is compared with the largest float and so never counts as going down.
  const float last = std::exchange(_lastTranslation, translation);
  if (translation == last) return;
  const bool canLeave = _drawer->State() == DrawerState::Dragging || _drawer->State() == DrawerState::Collapsing;
  // A greater translation is further down. Dragged from 100 to 120 the dismissal begins, and back
  // at 110 it is cancelled.
  const bool isGoingDown = canLeave && translation > last;
  if (std::exchange(_isCollapsing, isGoingDown) != isGoingDown) {
    if (isGoingDown) DragToDismissBegan();
    else DragToDismissCancelled();
  }
  FadeFloatingViews(translation);
}

void UIBottomSheet::OnStay() {
  // Both OnStateChange and the drawer's OnStay lead here. The exchange lets just the first of them
  // cancel.
  if (std::exchange(_isCollapsing, false)) DragToDismissCancelled();
}

// They go while there is no room for them above what the drawer leaves of itself.
void UIBottomSheet::FadeFloatingViews(float translation) {
  if (_floatingContainer->ChildCount() == 0 || !(_drawer->MaxPosition() > 0)) return;  // or it isn't laid out yet
  // With a MaxPosition of 600 and a translation of 500 the room is 100: views of 80 and a safe
  // area of 34 need 114, so they fade out. At 450 the room is 150 and they come back.
  const float room = _drawer->MaxPosition() - translation;
  const float height = _floatingContainer->Layout().height + Screen::SafeArea().Bottom;
  const bool isShown = height < room;
  if (isShown == _areFloatingViewsShown) return;
  _areFloatingViewsShown = isShown;
  _fading.Stop(false);
  // From the opacity it has now, so that a fade that turns round half-way doesn't jump.
  const float opacity = _floatingContainer->ResolvedStyle().Transform().opacity;
  _fading = UIAnimation::Fade(*_floatingContainer, opacity, isShown ? 1 : 0).Play();
}

void UIBottomSheet::DragToDismissBegan() {
  if (auto* popup = Popup()) popup->DragToDismissBegan();
}
void UIBottomSheet::DragToDismissCancelled() {
  if (auto* popup = Popup()) popup->DragToDismissCancelled();
}

void UIBottomSheet::OnWillDispose() {
  // The handlers hold a bare this and must not be called once the sheet is going.
  _drawerEvents.clear();
  _fading.Stop(false);
}

UIPopup* UIBottomSheet::Popup() const { return GetFirstAncestor<UIPopup>(); }

UIBottomDrawer* UIBottomSheet::TryGetDrawer(const UIView& view) {
  auto* sheet = view.GetFirstAncestor<UIBottomSheet>();
  auto* drawer = view.GetFirstAncestor<UIBottomDrawer>();  // pages in a sheet may have their own
  // The nearest drawer wins if it lies inside the nearest sheet. If it is outside, around the
  // sheet, or there is none, the sheet's own is meant.
  return sheet && !(drawer && sheet->Contains(drawer)) ? &*sheet->_drawer : drawer;
}

bool UIBottomSheet::TryAddFloatingView(const UIView& view, Ref<VisualElement> element) {
  auto* sheet = view.GetFirstAncestor<UIBottomSheet>();
  // Without a sheet the element is added nowhere, and the caller has to place it otherwise. These
  // views fade with the room left, those in the top container don't.
  if (sheet) sheet->_floatingContainer->Add(std::move(element));
  return sheet != nullptr;
}

bool UIBottomSheet::TryAddFloatingTopView(const UIView& view, Ref<VisualElement> element) {
  auto* sheet = view.GetFirstAncestor<UIBottomSheet>();
  if (sheet) sheet->_floatingTopContainer->Add(std::move(element));
  return sheet != nullptr;
}

}  // namespace Vaziza::UI
