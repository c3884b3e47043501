/*
 * Turns an error that brings its own title, message, colour and buttons into a generic menu. Open
 * converts the buttons one by one with ToMenuButton, and those that are not for cancelling lead to
 * Follow when they are pressed.
 */
#include "ui/popups/UIRichErrorPopup.h"

#include "commands/Account.h"
#include "commands/DeepLink.h"
#include "l10n/strings/ui/popups.h"
#include "net/RichError.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

void Follow(const RichErrorButton& button) {
  // An external address wins: the deep link is not even parsed then. With no address and a link
  // that doesn't parse, the press leads nowhere.
  if (!button.ExternalUrl.empty()) {
    ExecuteCommand(RouteToExternalUrl{button.ExternalUrl});
  } else if (auto link = DeepLinkParser::Parse(button.Deeplink)) {
    DeepLinkProcessor::Process(*link);
  }
}

UIGenericMenu::Button ToMenuButton(const RichErrorButton& button) {
  if (button.IsCancel) return {.Type = UIGenericMenu::ButtonType::PrimaryTextNoOutline, .Text = button.Title};
  // The callback holds its own copy of the button, because it runs long after the reference to the
  // error may have ended.
  return {.Type = UIGenericMenu::ButtonType::Primary,
          .Text = button.Title,
          .Callback = [button] { Follow(button); },
          .CustomTitleColor = button.TitleColor,
          .CustomBackgroundColor = button.BackgroundColor};
}

}  // namespace

void UIRichErrorPopup::Open(const RichError& error) {
  std::vector<UIGenericMenu::Button> buttons;
  std::ranges::transform(error.Buttons, std::back_inserter(buttons), ToMenuButton);
  // An error without buttons still gets one, so that the menu offers a way out. It has no
  // callback.
  if (buttons.empty()) buttons.push_back({.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::okay});
  auto message = Engine::Make<UILabel>();
  message->SetPrelocalizedText(error.Message);
  UIGenericMenu::Open({.Title = error.Title,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = message,
                       .CustomTintColor = error.Color,
                       .Buttons = std::move(buttons)});
}

}  // namespace Vaziza::UI
