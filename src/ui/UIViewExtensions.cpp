/*
 * Helpers for views that lie inside something else: closing what surrounds them, watching whether
 * they still exist, and placing them on the screen. ClosePopupOrNavigateBack tries NavigateBack
 * first and then one kind of container after another. WhenGone and Watch both rest on disposal,
 * the former through the callbacks that a view forgets, the latter through IsDisposed.
 */
#include "ui/UIViewExtensions.h"

#include "core/Log.h"
#include "device/Screen.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPanelController.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIEventPopup.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopover.h"

namespace Vaziza::UI {

namespace {

int SortOrderOf(const Engine::VisualElement& element) {
  auto* view = dynamic_cast<const UIView*>(&element);
  return view ? view->SortOrder() : 0;
}

}  // namespace

bool NavigateBack(UIView& view, bool animated) {
  auto* page = dynamic_cast<UINavigationView*>(&view);
  if (!page) return false;
  auto* controller = page->NavigationController();
  if (controller && controller->IsTop(*page)) return controller->GoBack(animated);
  // Copied because the callback may destroy the page that holds it.
  const auto close = page->CloseOverride;
  if (close) close();
  return close != nullptr;
}

bool ClosePopupOrNavigateBack(UIView& view, bool animated) {
  // A page inside a popup first goes back among its pages; the popup closes only when NavigateBack
  // returns false.
  if (NavigateBack(view, animated)) return true;

  if (auto* drawer = UIBottomSheet::TryGetDrawer(view)) drawer->Collapse(animated);
  else if (UIPopup::IsInPopup(view)) UIPopup::Close(view, animated);
  else if (auto* popup = dynamic_cast<UIPopup*>(&view)) popup->Close(animated);
  else if (UIAlert::IsInAlert(view)) UIAlert::Close(view);
  else if (auto* alert = dynamic_cast<UIAlert*>(&view)) alert->Close();
  else if (UIPanelController::IsInPanelControllerDetails(view)) UIPanelController::Close(view);
  else if (UIPopover::IsInPopover(view)) UIPopover::Close(view);
  else if (dynamic_cast<UIPopover*>(&view)) view.Dispose();
  else if (UIModal::IsInModal(view)) UIModal::Close(view);
  else if (dynamic_cast<UIModal*>(&view)) view.Dispose();
  else if (UIEventPopup::InInEventPopup(view)) UIEventPopup::Close(view);
  else if (dynamic_cast<UIEventPopup*>(&view)) view.Dispose();
  else return false;
  return true;
}

// A view forgets its callbacks when it is disposed, and this one with them.
void WhenGone(UIView& view, std::function<void()> action) {
  // The closure owns the Connection, whose destruction runs the action; the event itself does
  // nothing. For a view already disposed nothing takes it over, so the action runs when this
  // function returns.
  auto gone = std::make_shared<Connection>(std::move(action));
  if (!view.IsDisposed()) view.RegisterCallback<DisplayChangedEvent>([gone = std::move(gone)] {}).Keep();
}

std::function<Ref<UIView>()> Watch(UIView& view) {
  return [weak = Weak<UIView>(std::static_pointer_cast<UIView>(view.Share()))]() -> Ref<UIView> {
    const auto there = weak.lock();
    return there && !there->IsDisposed() ? there : nullptr;
  };
}

void AddToScreen(const Ref<UIView>& view) {
  auto root = Screen::Root();
  if (!root) return;
  // Taken out first, so that the view is not counted among the children it is placed between.
  view->RemoveFromHierarchy();
  // With orders 0, 0, 5 and a new view of 0, the index goes from 3 to 2: above its equals, below
  // the 5.
  int index = root->ChildCount();
  while (index > 0 && SortOrderOf(*root->ElementAt(index - 1)) > view->SortOrder()) --index;
  root->Insert(index, view);
}

void LogInstantiation(const UIView& view, std::initializer_list<std::string_view> arguments) {
  Log::Info("{}.Instantiate: {}", view.ClassName(), fmt::join(arguments, ", "));
}

}  // namespace Vaziza::UI
