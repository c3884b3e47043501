/*
 * Keeps a main view and a detail view in two containers, and puts an optional empty state where
 * the detail would be. Whatever changes the detail goes through SetDetailView, which disposes the
 * old one but spares the empty state. The orientation at the time of opening decides whether a
 * detail goes into its container or onto the stack around the parent view.
 */
#include "ui/pages/UISplitController.h"

#include "device/Screen.h"
#include "ui/KeyboardFocus.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

VIEW_CLASS(UISplitController, UINavigationView)

Ref<UISplitController> UISplitController::Instantiate(Ref<VisualElement> mainView, Ref<VisualElement> detailView) {
  auto controller = UIView::Instantiate<UISplitController>();
  controller->SetMainView(std::move(mainView));
  controller->SetDetailView(std::move(detailView));
  return controller;
}

void UISplitController::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::Hidden;
}

bool UISplitController::IsShowingDetail() const {
  // False for an empty container as well as for one that holds just the empty state.
  return std::ranges::any_of(_detailContainer->Children(), [this](auto& child) { return child != _emptyStateView; });
}

UINavigationController* UISplitController::MainNavigation() const {
  return _mainContainer->Q<UINavigationController>().get();
}

UINavigationController* UISplitController::DetailNavigation() const {
  return _detailContainer->Q<UINavigationController>().get();
}

void UISplitController::SetDetailView(Ref<VisualElement> view) {
  // It has to leave before the children are disposed, or it would be disposed with them and could
  // not be shown again.
  if (_emptyStateView) _emptyStateView->RemoveFromHierarchy();  // it comes back
  ClearAndDisposeChildren(*_detailContainer);
  if (!view) view = _emptyStateView;
  if (view) _detailContainer->Add(std::move(view));
}

void UISplitController::SetEmptyStateView(Ref<VisualElement> view) {
  const bool showsDetail = IsShowingDetail();
  if (_emptyStateView) _emptyStateView->RemoveFromHierarchy();
  _emptyStateView = std::move(view);
  // A detail on show stays; the new empty state then waits until that is cleared.
  if (!showsDetail) SetDetailView(nullptr);
}

void UISplitController::OpenDetailView(const Ref<UIView>& view, const VisualElement& parentView,
                                       bool createNavController) {
  if (!view) return;
  if (Screen::IsLandscape()) {
    SetDetailView(createNavController ? UINavigationController::InstantiateView(view) : view);
    LeadKeysInto(*_detailContainer);
  } else if (auto* controller = UINavigationController::Get(&parentView)) {
    controller->Push(view);
  }
}

void UISplitController::Reset() {
  ClearDetailView();
  ClearAndDisposeChildren(*_mainContainer);
}

void UISplitController::OnDispose() {
  UINavigationView::OnDispose();
  // While a detail is shown the empty state is outside the hierarchy, so it has to be disposed by
  // hand.
  if (_emptyStateView) DisposeElement(*_emptyStateView);
  _emptyStateView = nullptr;
}

}  // namespace Vaziza::UI
