/*
 * Opens a menu with a spinner and a single cancel button that runs the given action; a click on
 * the background does not close it, and the caller gets the view to close it later.
 */
#include "ui/popups/LoadingAdPopup.h"

#include "l10n/strings/ui/popups.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

Ref<UIView> LoadingAdPopup::Open(std::function<void()> onCancel) {
  return UIGenericMenu::Open({.Title = Strings::loading_ad,
                              .Icon = UIGenericMenu::IconType::LoadingSpinner,
                              .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                           .Text = Strings::cancel,
                                           .Callback = std::move(onCancel)}}},
                             {.CloseOnBackgroundClick = false});
}

}  // namespace Vaziza::UI
