/*
 * Guards pages with unsaved input by means of their CloseOverride: while it is set, closing opens
 * a question instead. Saving presses the page's own button, leaving clears the override and closes
 * again. Going back to the first page relies on this too, as a page that asks stays on top.
 */
#include "ui/pages/UnsavedChanges.h"

#include "device/gestures/GestureEvents.h"
#include "l10n/strings/ui/pages.h"
#include "ui/UIViewExtensions.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

bool GoToFirstPage(UINavigationController& pages) {
  while (pages.StackCount() > 1) {
    // Holds the page, so that it can still be compared after it has gone.
    const auto page = pages.TopView();
    pages.GoBack(false);
    // A page that stayed would keep the count above 1, and the loop would never end.
    if (pages.IsTop(*page)) return false;
  }
  return true;
}

void CloseWithoutAsking(UINavigationView& page) {
  // With the override still set, closing would ask again.
  page.CloseOverride = nullptr;
  ClosePopupOrNavigateBack(page);
}

void AskAboutChanges(UINavigationView& page, bool areThere, Ref<Engine::VisualElement> save) {
  // Called at each change, so the override of the last call goes first; without changes none takes
  // its place.
  page.CloseOverride = nullptr;
  if (!areThere) return;
  page.CloseOverride = [&page, save = std::move(save)] {
    using enum UIGenericMenu::ButtonType;
    // Looked up when the question opens, not when the override is set: the button may have been
    // enabled or disabled since.
    const bool canSave = save && save->EnabledSelf();
    UIGenericMenu::Open({.Icon = UIGenericMenu::IconType::Alert,
                         .Content = Engine::Make<UILabel>(canSave ? Strings::save_changes_prompt : Strings::are_you_sure),
                         .Buttons = {{.Type = Primary,
                                      .Text = Strings::save_changes,
                                      .Callback = [save] { save->SendEvent(*PressEvent::GetPooled()); },
                                      .Condition = [canSave] { return canSave; },
                                      .ClassName = "safe-answer"},
                                     {.Type = Destructive,
                                      .Text = Strings::leave_without_saving,
                                      .Callback = WhileThere(page, [&page] { CloseWithoutAsking(page); })},
                                     {.Type = PrimaryTextNoOutline,
                                      .Text = Strings::cancel,
                                      .ClassName = "safe-answer"}}});
  };
}

}  // namespace Vaziza::UI
