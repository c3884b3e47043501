/*
 * Turns a press of Escape or Back into one step backwards. The press is put off to the next frame
 * and then offered down a chain: listeners for a double press, the edit overlay, an open dropdown,
 * registered views, and last the popups, pages and tabs in GoBack. The first to take it ends the
 * chain. If none does, a menu asks whether to quit.
 */
#include "app/BackPressHandler.h"

#include "app/UIApplication.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "device/Platform.h"
#include "device/Screen.h"
#include "engine/ui/DropdownField.h"
#include "engine/ui/EditOverlay.h"
#include "l10n/strings/app.h"
#include "ui/IGame.h"
#include "ui/UIViewExtensions.h"
#include "ui/fields/UITextFieldBase.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UISplitController.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIGenericMenu;

namespace {

// The page, popup or tab before this one. False if there is none.
bool GoBack() {
  if (const auto popup = UI::TopmostPopup(*Screen::Root())) {
    const auto pages = popup->Q<UI::UINavigationController>();
    // A popup with pages of its own hands over its top page. One that cannot be dismissed still
    // uses up the press, so the pages beneath it stay as they are.
    if (popup->IsDismissible) UI::ClosePopupOrNavigateBack(pages && pages->TopView() ? *pages->TopView() : *popup);
    return true;
  }
  auto* game = IGame::Instance;
  const auto pages = game ? game->CurrentTopNavigationController() : nullptr;
  // Counts as answered, so that a press during blocked input leads neither to another tab nor to
  // the quit menu.
  if (pages && pages->IsInputBlocked()) return true;
  const auto* split = pages ? dynamic_cast<UI::UISplitController*>(pages->TopView().get()) : nullptr;
  if (split) {
    // The detail side comes first. With one page there and three in the main side, the main side
    // goes back.
    for (auto* side : {split->DetailNavigation(), split->MainNavigation()}) {
      if (side && side->StackCount() > 1) return UI::ClosePopupOrNavigateBack(*side->TopView());
    }
  }
  if (pages && pages->StackCount() > 1) return UI::ClosePopupOrNavigateBack(*pages->TopView());
  // A false from here is what brings up the quit menu.
  return game && game->SelectDefaultTab();
}

// A field that has the keyboard because its page or popup has just opened: whoever leaves it leaves that.
bool IsUnusedFieldOnTop(Engine::VisualElement* focused) {
  const auto* field = dynamic_cast<const UI::UITextFieldBase*>(focused);
  if (!field || !field->Value().empty() || Platform::Current().SupportsSoftwareKeyboards) return false;
  if (const auto popup = UI::TopmostPopup(*Screen::Root())) return popup->Contains(field);
  const auto inGame = IGame::Instance ? IGame::Instance->CurrentTopNavigationController() : nullptr;
  // Outside the game the controller is found from the field itself, among its ancestors.
  const auto* pages = inGame ? inGame.get() : field->GetFirstAncestor<UI::UINavigationController>();
  return pages && pages->StackCount() > 1 && pages->TopView()->Contains(field);
}

}  // namespace

BackPressHandler::BackPressHandler()
    : _key(Engine::InputQueue::Current(), {{Engine::Key::Escape}, {Engine::Key::Back}}) {
  _key.performed = [this] { OnBackPressed(); };
  _key.SetEnabled(true);
}

void BackPressHandler::OnBackPressed() {
  // The handler may be gone by the next frame. Its _alive goes with it, and the weak pointer then
  // drops the call.
  Async::RunNextFrameOnMainThread([this, alive = std::weak_ptr(_alive)] {
    if (!alive.expired()) OnBackPressedInternal();
  });
}

void BackPressHandler::OnBackPressedInternal() {
  auto* modules = UIApplication::ModuleLoader();
  // Presses before the modules are loaded are dropped and do not count towards a double press.
  if (!modules || !modules->IsLoaded()) return;
  constexpr double moment = 2;  // seconds
  const double now = Clock::Current().Seconds();
  bool isAnswered = false;
  // Presses at 10.0 and 11.5 are 1.5 s apart and count as double. The first press never does, as
  // _lastPress starts at the lowest number. Without an answer the press goes on as a single one.
  if (now - std::exchange(_lastPress, now) < moment) Signal::Announce(UI::BackPressedTwice{&isAnswered});
  if (isAnswered) return;
  if (Engine::EditOverlay::Current().IsShown()) {  // as phones do: the first press only puts the keyboard away
    // Read before Blur, which takes the focus away.
    const auto focused = Screen::Panel()->Focus().FocusedElement();
    Screen::Blur(nullptr, true);
    if (!IsUnusedFieldOnTop(focused.get())) return;
  }
  if (auto* dropdown = Engine::DropdownField::Current()) return dropdown->Close();
  if (UI::BackPressDispatcher::Press() || GoBack()) return;
  UIGenericMenu::Configuration menu{.Icon = UIGenericMenu::IconType::Alert};
  menu.Content = Engine::Make<UI::UILabel>(Strings::quit_confirmation);
  menu.Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                   .Text = Strings::yes,
                   .Callback = [] { UIApplication::Quit(); },
                   .SkipDismissAnimation = true},
                  {.Type = UIGenericMenu::ButtonType::PrimaryTextNoOutline,
                   .Text = Strings::no,
                   .ClassName = "safe-answer"}};  // one press too many, then Return, would end it
  UIGenericMenu::Open(menu, {.ParentView = Screen::Root()});
}

}  // namespace Vaziza
