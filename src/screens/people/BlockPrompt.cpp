/*
 * Asks whether to block somebody, carries it out and tells others of blocks. AskToBlockUser puts
 * its two answers into the menu that OpenBlockUserMenu builds, then waits for the answer and for
 * the request. WhenUserBlocks doesn't depend on that dialog: it listens to the signal.
 */
#include "screens/people/BlockPrompt.h"

#include "commands/Posts.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/people.h"
#include "social/User.h"
#include "social/UserFollower.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"
#include "ui/popups/Ask.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza {

namespace UI {

class UIBlockUserContent : public UIView {
  VIEW(UIBlockUserContent)
};
VIEW_CLASS(UIBlockUserContent, UIView)

}  // namespace UI

using UI::UIGenericMenu;

Ref<UI::UIView> OpenBlockUserMenu(const Ref<User>& user, std::vector<UIGenericMenu::Button> buttons) {
  // The list came by value, so adding to it leaves the caller's own untouched.
  buttons.push_back(UIGenericMenu::Button::Cancel());
  auto menu = UIGenericMenu::Open({.Title = Strings::block_username.Format(user->Name),
                                   .User = user,
                                   .Content = UI::UIView::Instantiate<UI::UIBlockUserContent>(),
                                   .Buttons = std::move(buttons)});
  // Whoever is to be blocked has turned to go.
  if (auto portrait = menu ? menu->Q<UI::UIImage>("_portrait") : nullptr) {
    UI::LoadFigure(*portrait, user, UserFigure::Away);
  }
  return menu;
}

Task<bool> AskToBlockUser(Ref<User> user) {
  enum class Result { Block, BlockAndReport };
  const auto answer = co_await UI::Ask<Result>([user](auto answer) {
    return OpenBlockUserMenu(user,
                             {{.Type = UIGenericMenu::ButtonType::Destructive,
                               .Text = Strings::block,
                               .Callback = answer.With(Result::Block)},
                              {.Text = Strings::block_and_report, .Callback = answer.With(Result::BlockAndReport)}});
  });
  // Without an answer nobody is blocked and nothing is sent.
  if (!answer) co_return false;
  // The report waits for the block: if the request throws, the error goes to the caller and no
  // report form opens.
  co_await Module::Get<UserFollower>().BlockUserAsync(user->Id, true);
  if (answer == Result::BlockAndReport) ExecuteCommand(ReportUser{user});
  co_return true;
}

Connection WhenUserBlocks(std::function<void(const Ref<User>& blocked)> leaveOut) {
  return Signal::AddListener<Signals::UserBlocked>([leaveOut = std::move(leaveOut)](auto& signal) {
    // Lets through just blocks made by the local user. A signal for an unblocking, or one that
    // lacks either user, is ignored.
    if (signal.Blocked && signal.User && signal.Blocker && signal.Blocker->IsLocal()) leaveOut(signal.User);
  });
}

}  // namespace Vaziza
