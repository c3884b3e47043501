/*
 * Holds what the registration pages share and the step they lead to: the room's free area is kept
 * clear of the question, taps and seconds are measured between analytics events, and the account
 * goes to the servers. A refusal ends in a popup and leaves the settings alone. Success stores the
 * session, signals that registration is complete and then loads the game with that session.
 */
#include "screens/start/RegistrationFlow.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "core/Log.h"
#include "device/Settings.h"
#include "device/gestures/TouchManager.h"
#include "l10n/strings/screens/start.h"
#include "net/LoginCredentials.h"
#include "net/NetworkExceptions.h"
#include "screens/main/GameApplication.h"
#include "screens/room/Settings.h"
#include "screens/start/PlazaScene.h"
#include "social/INewUserJourneyManager.h"
#include "social/Registration.h"
#include "social/User.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

void RegistrationFlow::StandBeside(const Engine::VisualElement& question) const {
  const auto page = question.Parent()->WorldBound(), taken = question.WorldBound();
  if (!Room || page.IsEmpty() || taken.IsEmpty()) return;
  const float left = (taken.x - page.x) / page.width, right = (taken.Max().x - page.x) / page.width;
  const float center = (left + right) / 2, top = (taken.y - page.y) / page.height;
  // A question from 600 to 1000 on a page 1000 wide has left 0.6 and center 0.8, which leaves
  // Rect{0, 0, 0.6, 1}. One over the full width has center 0.5 and leaves what is above it.
  Room->SetFree(center < 0.4f   ? Rect{right, 0, 1 - right, 1}
                : center > 0.6f ? Rect{0, 0, left, 1}
                                : Rect{0, 0, 1, top});
}

int RegistrationFlow::Taps() {
  auto* touches = TouchManager::Instance();
  return touches ? touches->GetAndResetTapCount() : 0;
}

double RegistrationFlow::SecondsSinceLastStep() {
  static double s_last = 0;
  // The first call gives the clock's whole reading, as s_last begins at 0: calls at 12 and 20 give
  // 12 and 8.
  const double now = Clock::Current().Seconds();
  return now - std::exchange(s_last, now);
}

Task<std::optional<CreateUserResponseCodeType>> FinalizeRegistration(Ref<NewUserInfo> account) {
  std::optional<CreateUserResponseCodeType> code;  // none: there is no answer that says so
  bool isOffline = false;
  try {
    code = co_await CreateUserAsync(account);
  } catch (const AsyncCancelException&) {
    // A cancelled call isn't a refusal: it gets no popup and no event.
    throw;
  } catch (const std::exception&) {
    const auto error = std::current_exception();
    isOffline = ErrorAs<ConnectionException>(error) || ErrorAs<HttpException>(error) || ErrorAs<LoginException>(error);
    Log::Exception(error);
  }
  const bool isCreated = code == CreateUserResponseCodeType::Success;
  Analytics::Log(Analytics::RegistrationFinishedRegistration{
      .success = isCreated, .tap_count = RegistrationFlow::Taps(), .result = code ? std::string(EnumNameCreateUserResponseCodeType(*code)) : ""});
  if (!isCreated) {
    // An empty code equals neither of the name answers, so a thrown error gets down to isOffline.
    const auto message = code == CreateUserResponseCodeType::NameTaken          ? Strings::name_taken
                         : code == CreateUserResponseCodeType::NameUnacceptable ? Strings::name_not_acceptable
                         : isOffline                                            ? Strings::no_internet_error
                                                                                : Strings::unknown_error;
    UIGenericMenu::Open({.Icon = UIGenericMenu::IconType::Alert,
                         .Content = Engine::Make<UILabel>(message),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::ok}}});
    co_return code;
  }
  Analytics::Log(Analytics::CreatedUser());
  Settings::LoginUsername.Set(account->User->Name);
  Settings::LoginUserId.Set(account->User->Id);
  Settings::LoginSessionToken.Set(account->SessionToken);
  Settings::FirstUserLogin.Set(true);
  // The plaza disposes itself on this signal, so from here on the account lives by this
  // coroutine's own Ref.
  Signal::Dispatch(PlazaRegistrationCompleted());
  Settings::HomeSpawn.Set(true);
  Settings::DoubleTapToHideUI.Set(false);
  if (auto* journey = Module::TryGet<INewUserJourneyManager>()) journey->SetNew();
  GameApplication::Instance()->LoadGame(LoginCredentials::Session(account->User->Id, account->SessionToken));
  co_return code;
}

}  // namespace Vaziza::UI
