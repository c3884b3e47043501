/*
 * Turns a failure into a question and the tap on it into a RetryAnswer for whoever runs the
 * attempts. WaitForRetry goes by the type of the exception: a lost connection just waits a while,
 * a failed join goes to AskAboutRoom, and anything else is shown in the error popup. AskAboutRoom
 * looks at the cause inside the exception, first at its type and then at its message, and ends in
 * the same popup if it recognizes neither. An answer with all its defaults means the same attempt
 * again.
 */
#include "screens/main/RetryPrompts.h"

#include "commands/Account.h"
#include "commands/AppCommandScheduler.h"
#include "core/Async.h"
#include "device/Screen.h"
#include "l10n/strings/screens/main.h"
#include "net/NetworkExceptions.h"
#include "rooms/JoinErrors.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/main/UIJoinPasswordPrompt.h"
#include "screens/safety/AgePrompts.h"
#include "ui/popups/Ask.h"

namespace Vaziza::UI {

namespace {

using ButtonType = UIGenericMenu::ButtonType;
using Question = Answer<RetryAnswer>;

// Stands for giving up: it is the answer for buttons without a choice and for menus that are
// closed without a tap.
const RetryAnswer Home{.GoesHome = true};

// The popup stays while the next attempt runs: whoever waits closes it in the end. If it is closed before, or says
// something else, nobody can answer any more, and the wait ends as cancelled.
Task<RetryAnswer> AskInErrorPopup(int attempt, std::exception_ptr failure, bool canGoHome) {
  // Optional only so that this function can let go of its own hold on the answer before it starts
  // to wait.
  std::optional<TaskSource<RetryAnswer>> answer(std::in_place);
  auto answered = answer->GetTask();
  // Every callback gets its own copy of the source, and all copies lead to the same task. The copy
  // is made when give is called, so that has to happen before the reset below.
  auto give = [&answer](RetryAnswer choice) -> std::function<void()> {
    return [answer = *answer, choice]() mutable { answer.Finish(choice); };
  };
  // When an update is forced, trying again would fail the same way, so there is no retry and the
  // attempt is passed as 0.
  const bool canRetry = !ErrorAs<ForcedUpdateException>(failure);
  UIErrorPopup::Open(failure, {.RetryAttempt = canRetry ? attempt : 0,
                               .OnRetry = canRetry ? give({}) : nullptr,
                               .OnOkay = canGoHome ? give(Home) : nullptr});
  // From here on only the callbacks of the popup hold the source. If this one stayed, closing the
  // popup without an answer would leave the task waiting forever.
  answer.reset();
  co_return co_await Async::Wait(std::move(answered));
}

Task<RetryAnswer> AskInMenu(LocalizedString title, std::optional<LocalizedString> text, UIGenericMenu::IconType icon,
                            std::vector<std::pair<LocalizedString, std::optional<RetryAnswer>>> answers,
                            std::string sign = {}) {
  // The references in the lambda hold because this coroutine, with its parameters, is kept until
  // the question is answered.
  const auto answer = co_await Ask<RetryAnswer>([&](Question answer) {
    UIGenericMenu::Configuration menu{
        .Title = title, .Icon = icon, .Sign = sign, .Content = text ? Engine::Make<UILabel>(*text) : nullptr};
    for (auto& [label, choice] : answers) {
      // The first button is Primary whatever it leads to; later ones are Custom with a choice and
      // GrayTransparent without. Retry, new room and cancel thus become Primary, Custom and
      // GrayTransparent, while a lone Okay is Primary although it leads home.
      const auto type = menu.Buttons.empty() ? ButtonType::Primary
                        : choice             ? ButtonType::Custom
                                             : ButtonType::GrayTransparent;
      menu.Buttons.push_back({.Type = type, .Text = label, .Callback = answer.With(choice.value_or(Home))});
    }
    return UIGenericMenu::Open(menu, {.ParentView = Screen::Root()});
  });
  co_return answer.value_or(Home);
}

// Needs a failure that holds a RoomJoinException, as the pointer is followed without a check;
// WaitForRetry makes sure of it. Causes that have a type of their own are dealt with before
// messages are compared.
Task<RetryAnswer> AskAboutRoom(int attempt, std::exception_ptr failure, bool gavePassword) {
  using enum UIGenericMenu::IconType;
  const RetryAnswer again, elsewhere{.ToNewServer = true};
  const auto& join = *ErrorAs<RoomJoinException>(failure);
  const auto cause = join.Cause;
  // Whoever cancelled the join needs no question, so the wait ends as cancelled, too.
  if (ErrorAs<OperationCancelled>(cause)) throw AsyncCancelException();
  if (ErrorAs<RichErrorException>(cause)) {
    // The popup is opened but not waited for: the way home begins while it is still on the screen.
    UIErrorPopup::Open(cause);
    co_return Home;
  }
  if (ErrorAs<RequiresPasswordException>(cause)) {
    // Leaving the prompt without a password means going home; otherwise the next attempt carries
    // the password.
    const auto password = co_await AskJoinPassword(gavePassword);
    co_return password ? RetryAnswer{.Password = *password} : Home;
  }
  if (ErrorAs<Requires18PlusException>(cause)) {
    // Waits for the menu to be done with, but what comes out of it changes nothing: the answer is
    // Home.
    co_await UIRequires18PlusMenu::Open();
    co_return Home;
  }
  if (ErrorAs<WorldTooLargeException>(cause)) {  // it would be again
    co_return co_await AskInMenu(Strings::error, Strings::error_world_too_large, Alert, {{Strings::okay, {}}});
  }
  // The codes below are compared as exact text, so a message that differs in a single letter ends
  // up in the general popup.
  const std::string reason = MessageOf(cause);
  if (ErrorAs<RequiresAdminOverrideException>(cause)) {
    co_return co_await AskInMenu(Strings::this_is_private_room, Strings::admin_private_room_access_description, Lock,
                                 {{Strings::enter, RetryAnswer{.AdminOverride = true}}, {Strings::cancel, {}}});
  }
  const bool isClosedForNow = reason == "ERR_SERVER_FULL" || reason == "ERR_SERVER_UNAVAILABLE";
  // A room outside a world can only be tried again, full or unavailable. For a world the checks
  // further down offer a new room as well.
  if (isClosedForNow && !join.RoomAddress.IsWorld()) {  // there is no other one
    const bool isFull = reason == "ERR_SERVER_FULL";
    co_return co_await AskInMenu(
        isFull ? Strings::world_join_room_full_title : Strings::world_join_room_unavailable_title, {}, Alert,
        {{Strings::retry, again}, {Strings::cancel, {}}}, isFull ? "icon-visitors" : "");
  }
  if (reason == "ERR_SERVER_FULL") {
    co_return co_await AskInMenu(
        Strings::world_join_room_full_title, Strings::world_join_room_full_details, Alert,
        {{Strings::retry, again}, {Strings::world_join_new_room, elsewhere}, {Strings::cancel, {}}}, "icon-visitors");
  }
  // Only worlds get this far with this code. Unlike a full one, an unavailable room isn't offered
  // for another try.
  if (reason == "ERR_SERVER_UNAVAILABLE") {
    co_return co_await AskInMenu(Strings::world_join_room_unavailable_title,
                                 Strings::world_join_room_unavailable_details, Alert,
                                 {{Strings::world_join_new_room, elsewhere}, {Strings::cancel, {}}});
  }
  if (reason == "ERR_WORLD_NOT_FOUND") {
    co_return co_await AskInMenu(Strings::world_join_world_unavailable_title,
                                 Strings::world_join_world_unavailable_details, Alert, {{Strings::okay, {}}});
  }
  if (reason == "ERR_CLIENT_OUTDATED") {
    using Menu = UIGenericMenu;
    if (co_await Menu::Confirm({.Title = Strings::error_update_required_title,
                                .Icon = Alert,
                                .Content = Engine::Make<UILabel>(Strings::world_join_update_required),
                                .Buttons = {{.Type = ButtonType::Primary, .Text = Strings::error_update_now},
                                            {.Type = ButtonType::GrayTransparent,
                                             .Text = Strings::world_join_update_later}}},
                               {.ParentView = Screen::Root()})) {
      ExecuteCommand(RouteToWebPage{.Path = "download", .ForceExternalBrowser = true});
    }
    // Reached with or without the download: this attempt is over in both cases.
    co_return Home;
  }
  if (reason == "ERR_WORLD_OUTDATED") {
    co_return co_await AskInMenu(Strings::world_join_world_outdated_title, Strings::world_join_world_outdated_details,
                                 Alert, {{Strings::okay, {}}});
  }
  // Gets the whole failure, not just its cause. Home is offered here whatever canGoHome was, since
  // that isn't handed to this function.
  co_return co_await AskInErrorPopup(attempt, failure, true);
}

}  // namespace

Task<RetryAnswer> WaitForRetry(int attempt, std::exception_ptr failure, bool canGoHome, bool gavePassword) {
  if (ErrorAs<LostConnectionException>(failure)) {
    // The delay doubles with each attempt: 100 for the first, 200 for the second, 400 for the
    // third, and 3200 from the sixth on. The clamp also keeps the shift from being negative if the
    // attempt is 0.
    co_await Async::Delay(100 << std::clamp(attempt - 1, 0, 5));  // many may be back at once
    co_return RetryAnswer();
  }
  if (ErrorAs<RoomJoinException>(failure)) co_return co_await AskAboutRoom(attempt, failure, gavePassword);
  co_return co_await AskInErrorPopup(attempt, failure, canGoHome);
}

bool ShouldLogJoinFailure(const std::exception_ptr& failure) {
  // True only for a failed join with a cause that is none of those listed. Another kind of
  // failure, or a join without a cause, gives false, and the check for the cause has to stay ahead
  // of those that look into it.
  auto* join = ErrorAs<RoomJoinException>(failure);
  return join && join->Cause && !ErrorAs<ServerErrorException>(join->Cause) &&
         !ErrorAs<ConnectionErrorException>(join->Cause) && !ErrorAs<RequiresAdminOverrideException>(join->Cause) &&
         !ErrorAs<Requires18PlusException>(join->Cause) && !ErrorAs<RequiresPasswordException>(join->Cause) &&
         !ErrorAs<RichErrorException>(join->Cause);
}

}  // namespace Vaziza::UI
