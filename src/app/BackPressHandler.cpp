#include "app/BackPressHandler.h"

#include "app/UIApplication.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "engine/ui/DropdownField.h"
#include "engine/ui/EditOverlay.h"
#include "l10n/Strings.h"
#include "ui/UIViewExtensions.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIGenericMenu;

BackPressHandler::BackPressHandler()
    : _key(Engine::InputQueue::Current(), {{Engine::Key::Escape}, {Engine::Key::Back}}) {
  _key.performed = [this] { OnBackPressed(); };
  _key.SetEnabled(true);
}

void BackPressHandler::OnBackPressed() {
  Async::RunNextFrameOnMainThread([this, alive = std::weak_ptr(_alive)] {
    if (!alive.expired()) OnBackPressedInternal();
  });
}

void BackPressHandler::OnBackPressedInternal() {
  auto* modules = UIApplication::ModuleLoader();
  if (!modules || !modules->IsLoaded()) return;
  if (Engine::EditOverlay::Current().IsShown()) {  // as phones do: the first press only puts the keyboard away
    UIApplication::Blur(nullptr, true);
    return;
  }
  if (auto* dropdown = Engine::DropdownField::Current()) return dropdown->Close();
  if (UI::BackPressDispatcher::Press()) return;
  if (auto popup = _quitConfirmationPopup.lock(); popup && !popup->IsDisposed()) {
    UI::ClosePopupOrNavigateBack(*popup);
    return;
  }
  UIGenericMenu::Configuration menu{.Icon = UIGenericMenu::IconType::Alert};
  menu.Content = Engine::Make<UI::UILabel>(Strings::quit_confirmation);
  menu.Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                   .Text = Strings::yes,
                   .Callback = [] { UIApplication::Quit(); },
                   .SkipDismissAnimation = true},
                  {.Type = UIGenericMenu::ButtonType::PrimaryTextNoOutline, .Text = Strings::no}};
  _quitConfirmationPopup = UIGenericMenu::Open(menu, {.ParentView = UIApplication::Root()});
}

}  // namespace Vaziza
