/*
 * Ties the view of a question to the life of an object: the constructor hooks up what happens when
 * the view goes, the destructor closes the view if it still exists.
 */
#include "ui/popups/Ask.h"

#include "ui/UIViewExtensions.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

// Mostly it is closing already: the button that answers closes its menu.
void CloseQuestion(UIView& view) {
  if (view.IsDisposed()) return;
  if (!view.PhysicalParent()) return view.Dispose();  // it still waits for its turn
  auto* page = dynamic_cast<UINavigationView*>(&view);
  auto* controller = page ? page->NavigationController() : nullptr;
  if (controller && controller->StackCount() > 1) {
    // A page with others over it is left alone, since Pop would take the wrong one.
    if (controller->IsTop(view)) controller->Pop();
    return;
  }
  auto* popup = dynamic_cast<UIPopup*>(&view);
  if (!popup) popup = view.GetFirstAncestor<UIPopup>();
  if (!popup || !popup->IsClosing()) ClosePopupOrNavigateBack(view);
}

}  // namespace

OpenQuestion::OpenQuestion(const Ref<UIView>& view, std::function<void()> onGone) : _view(view) {
  if (!view) return;
  WhenGone(*view, std::move(onGone));
  _input = UIView::AllowInput();
}

OpenQuestion::~OpenQuestion() {
  // The pointer is weak, so a view that has gone already needs nothing.
  if (const auto view = _view.lock()) Guarded([&] { CloseQuestion(*view); });
}

}  // namespace Vaziza::UI
