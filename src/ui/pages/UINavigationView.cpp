/*
 * Gives a page its header item, made on first request, and finds the controller that the page lies
 * in.
 */
#include "ui/pages/UINavigationView.h"

#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

VIEW_CLASS(UINavigationView, UIView)

UINavigationItem& UINavigationView::NavigationItem() {
  if (!_navigation) _navigation = std::make_unique<UINavigationItem>();
  return *_navigation;
}

UINavigationController* UINavigationView::NavigationController() {
  return UINavigationController::Get(this, HasBackground());
}

void UINavigationView::OnDispose() {
  // Not through NavigationItem(), which would make an item only to dispose it.
  if (_navigation) _navigation->Dispose();
  UIView::OnDispose();
}

void UINavigationView::ForgetCallbacks() {
  CloseOverride = nullptr;
  UIView::ForgetCallbacks();
}

}  // namespace Vaziza::UI
