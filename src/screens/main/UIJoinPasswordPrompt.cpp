/*
 * Asks for a password in a generic menu and hands what was typed to whoever awaits the task. The
 * content view owns the field and the error line; the menu's primary button reads them through
 * Submit, both to validate and to answer.
 */
#include "screens/main/UIJoinPasswordPrompt.h"

#include "core/Async.h"
#include "device/Screen.h"
#include "l10n/strings/screens/main.h"
#include "ui/popups/Ask.h"

namespace Vaziza::UI {

VIEW_CLASS(UIJoinPasswordPromptContent, UIView)

Task<std::optional<std::string>> AskJoinPassword(bool wasWrong) {
  return Ask<std::string>([wasWrong](auto answer) {
    auto content = UIView::Instantiate<UIJoinPasswordPromptContent>();
    if (wasWrong) content->ShowError(Strings::incorrect_password_message);
    return UIGenericMenu::Open({.Title = Strings::password_required,
                                .Icon = UIGenericMenu::IconType::Lock,
                                .Content = content,
                                .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                             .Text = Strings::submit,
                                             .Callback = [answer, view = content.get()] { answer(view->Submit()); },
                                             .Validate = [view = content.get()] { return !view->Submit().empty(); }},
                                            UIGenericMenu::Button::Cancel()}},
                               {.ParentView = Screen::Root()});
  });
}

// No error is shown until ShowError is called.
void UIJoinPasswordPromptContent::Bind() { _passwordErrorContainer->SetDisplay(false); }

void UIJoinPasswordPromptContent::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        co_await Async::Delay(300);  // the prompt comes to rest
        _passwordInput->Focus();
      },
      {.modal = false, .disable = false});
}

std::string UIJoinPasswordPromptContent::Submit() {
  auto password = _passwordInput->Value();
  // Clears an earlier error first, such as that of a wrong password, so just an empty field leaves
  // one standing.
  _passwordErrorContainer->SetDisplay(false);
  if (password.empty()) ShowError(Strings::password_is_empty);
  return password;
}

void UIJoinPasswordPromptContent::ShowError(LocalizedString error) {
  _passwordErrorLabel->SetText(error);
  _passwordErrorContainer->SetDisplay(true);
}

}  // namespace Vaziza::UI
