/*
 * Turns an exception into a title, a message, an icon and buttons, and shows them in the one popup
 * that s_instance points to. Open sends some errors elsewhere; the others go through Describe to
 * Show, which replaces what the popup said before, along with its answers. A retry comes from a
 * press or from the end of CountDown, and leaves the button disabled until Show runs again. So
 * whoever passes OnRetry has to report back, by opening the popup again or by closing it.
 */
#include "screens/main/UIErrorPopup.h"

#include "app/UIApplication.h"
#include "base/Text.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/RichText.h"
#include "core/signals/AppSignals.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "engine/device/Plugins.h"
#include "engine/ui/Panel.h"
#include "l10n/strings/screens/main.h"
#include "net/LinkSettings.h"
#include "net/LoginTypes.h"
#include "net/NetworkExceptions.h"
#include "rooms/JoinErrors.h"
#include "screens/main/WebCommands.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "social/User.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIRichErrorPopup.h"

namespace Vaziza::UI {

VIEW_CLASS(UIErrorPopup, UIView)

struct UIErrorPopup::Content {
  std::string Title, Message;
  IconType Icon = IconType::Alert;
  enum class Extra { None, Okay, Home, Update } Extra = Extra::Okay;  // besides trying again
  std::string_view Sign{};  // another picture than the icon's own
};

namespace {

// The stored name, or "#" and the id if the name is missing or empty.
std::string UserLabel() {
  const auto name = Settings::LoginUsername.Get().value_or("");
  return name.empty() ? "#" + Settings::LoginUserId.Get().value_or("") : name;
}

bool IsOwnHome(const RoomAddress& address) { return User::Local() && address.Value == User::Local()->Id; }

std::string RoomLabel(const RoomAddress& address) {
  if (IsOwnHome(address)) return Strings::home;
  return address.Name.empty() ? address.Value : address.Name;
}

}  // namespace

// Drops the ending "Exception" and starts a new word at each capital: "RoomJoinException" becomes
// ERR_ROOM_JOIN. An error that isn't an Error counts as "Exception", of which nothing remains, so
// its code is plain ERR.
std::string UIErrorPopup::CodeOf(const std::exception_ptr& error) {
  auto* known = ErrorAs<Error>(error);
  std::string name = known ? known->Name() : "Exception";
  constexpr std::string_view ending = "Exception";
  if (name.ends_with(ending)) name.resize(name.size() - ending.size());
  std::string code = "ERR";
  for (const char c : name) {
    if (std::isupper(static_cast<unsigned char>(c))) code += '_';
    code += static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
  }
  return code;
}

UIErrorPopup::Content UIErrorPopup::Describe(const std::exception_ptr& error) {
  using enum Content::Extra;
  // Throws the error again so that the catch clauses can sort it by type. The first clause that
  // matches wins, so a derived type has to stand before its base.
  try {
    std::rethrow_exception(error);
  } catch (const ConnectionNotFoundException&) {
    return {Strings::error_no_connection_title, Strings::error_no_connection_details, IconType::NetworkError, None};
  } catch (const ConnectionErrorException& failure) {
    return {Strings::error_connection_title,
            Strings::error_connection_details.Format(UserLabel(), failure.Message()), IconType::NetworkError, None};
  } catch (const ForcedUpdateException&) {
    return {Strings::error_update_required_title, Strings::error_update_required_details, IconType::Alert, Update,
            "icon-hint-new"};
  } catch (const LogoutException& logout) {
    return {Strings::error_logout_title, Strings::error_logout_details.Format(RichTextUtils::RemoveAllTags(logout.Message()))};
  } catch (const MaintenanceException&) {
    return {Strings::error_maintenance_title, Strings::error_maintenance_details, IconType::NetworkError, None,
            "icon-hourglass"};
  } catch (const ServerErrorException& refusal) {
    const auto reason = RichTextUtils::RemoveAllTags(refusal.Message());
    // A reason of nothing but tags and spaces would leave the message blank, so the code stands in
    // for it.
    if (Trim(reason).empty()) return {Strings::unknown_error, CodeOf(error)};
    return {Strings::error, reason};
  } catch (const RoomJoinException& failure) {
    // The server's own words if it refused, else the code of the underlying error.
    auto* refusal = ErrorAs<ServerErrorException>(failure.Cause);
    const auto cause = refusal ? RichTextUtils::RemoveAllTags(refusal->Message()) : CodeOf(failure.Cause);
    // At home there is no other place to go: whoever gives up stays outside.
    return {Strings::error_room_join_title,
            Strings::error_room_join_details.Format(UserLabel(), RoomLabel(failure.RoomAddress), cause),
            IconType::Alert, IsOwnHome(failure.RoomAddress) ? Okay : Home};
  } catch (const InvalidPasswordException&) {
    return {Strings::incorrect_password, Strings::incorrect_password_message};
  } catch (const SocialAccountNotConnectedException& missing) {
    return {Strings::error, Strings::account_not_connected.Format(ServiceName(missing.LoginType))};
  } catch (const UserDeletedException&) {
    return {Strings::account_deactivated, Strings::your_account_has_been_deactivated};
  } catch (const PhoneNumberNotConnectedException&) {
    return {Strings::cant_find_account, Strings::this_number_has_not_been_registered};
  } catch (const PhoneNumberInvalidCodeException&) {
    return {Strings::incorrect_code, Strings::you_have_entered_invalid_code};
  } catch (...) {
    Log::Exception(error);
    return {Strings::unknown_error, CodeOf(error)};
  }
}

// --- Opening and closing

UIErrorPopup& UIErrorPopup::Create() {
  // An open popup is used again as it is, so _field remains what had the focus when it first
  // opened.
  if (s_instance) return *s_instance;
  const auto popup = Instantiate<UIErrorPopup>();
  s_instance = popup.get();
  popup->_field = Screen::Panel()->Focus().FocusedElement();
  UIPopup::Open(popup, {.Animation = UIPopup::Animation::SlideAndFadeBottom, .CloseOnBackgroundClick = false});
  return *popup;
}

void UIErrorPopup::Open(const std::exception_ptr& error, Answers answers) {
  // Suspensions and rich errors have popups of their own, which get none of the answers passed in
  // here.
  if (auto* suspension = ErrorAs<UserSuspendedException>(error)) {
    UITrustAndSafetyPopup::Open(UITrustAndSafetyPopup::Config::UserSuspension(
        suspension->Message(), Saturate<int32_t>(suspension->EndsIn), suspension->Type, suspension->VerifyAgeUrl));
    return;
  }
  if (auto* rich = ErrorAs<RichErrorException>(error)) return (void)UIRichErrorPopup::Open(rich->RichError);
  const bool isAsking = s_instance && (s_instance->_answers.OnRetry || s_instance->_answers.OnOkay);
  // Show would overwrite the answers of the open popup, so a refusal without a retry goes out as a
  // signal and leaves the popup as it stands.
  if (isAsking && !answers.OnRetry && ErrorAs<ServerErrorException>(error)) {  // whoever asks would wait for ever
    return Signal::Dispatch(Signals::GenericError{Describe(error).Message});
  }
  auto* known = ErrorAs<Error>(error);
  Log::Info("UIErrorPopup.Open.{}:  (retryAttempt: {})", known ? known->Name() : "Exception", answers.RetryAttempt);
  auto& popup = Create();
  popup.Show(Describe(error), std::move(answers));
  // Has to follow Show, which resets the flag and takes over the answers: _answers holds the new
  // ones by now.
  popup._asksAboutRoom = popup._answers.OnRetry && ErrorAs<RoomJoinException>(error);
}

void UIErrorPopup::OpenLongConnection(std::function<void()> cancel) {
  auto& popup = Create();
  // Asked before cancel is moved into the answers, after which it can't be relied on.
  const bool canLeave = static_cast<bool>(cancel);
  popup.Show({Strings::connecting, Strings::connecting_details, IconType::Network, Content::Extra::None},
             {.OnOkay = std::move(cancel)});
  // Comes after Show, which closes _input.
  if (canLeave) popup._input = AllowInput();
}

void UIErrorPopup::Close() {
  // Cleared before the popup closes, so IsOpen is already false for whatever runs meanwhile, and a
  // second Close does nothing.
  auto* popup = std::exchange(s_instance, nullptr);
  if (!popup) return;
  Log::Info("UIErrorPopup.Close");
  popup->_countdown.Close();
  popup->_input.Close();
  UIPopup::Close(*popup, true);
}

void UIErrorPopup::CloseAboutRoom() {
  if (s_instance && s_instance->_asksAboutRoom) Close();
}

void UIErrorPopup::Bind() {
  BindPress(*_retry, [this] {
    ++_taps;
    Retry();
  });
  BindPress(*_home, [this] {
    _home->SetEnabled(false);
    Answer();  // who asked closes it
  });
  const auto accept = [this] {
    // The answer may close the popup, so this holds on to it until the last line has run.
    const auto self = Share();
    Answer();
    // The answer may also have closed this popup and opened another one, which has to stay.
    if (s_instance == this) Close();
    if (const auto field = _field.lock()) field->Focus();  // they go on there
  };
  BindPress(*_okayButton, accept);
  // Back counts as Okay where that button is shown, and as Cancel where that one is. While a retry
  // is on offer it answers nothing.
  RegisterBackCallback([this, accept] {
    if (_answers.OnRetry) return false;
    const bool isRead = _okayButton->IsDisplayed();  // there is nothing else to say
    const bool mayStop = _cancel->IsDisplayed();     // whoever waits
    if (isRead) accept();
    else if (mayStop) Answer();
    return isRead || mayStop;
  });
  BindPress(*_cancel, [this] {
    _cancel->SetEnabled(false);
    Answer();
  });
  BindPress(*_updateButton, [] {
    auto& store = *Engine::Plugins::Current().appRating;
    if (store.HasStore()) store.OpenPlayStore();
    else OpenUrl("https://" + LinkSettings::Current().webSiteHost);
  });
}

void UIErrorPopup::OnDispose() {
  _countdown.Close();
  _input.Close();
  // Close has cleared the pointer already, and by now it may belong to a newer popup.
  if (s_instance == this) s_instance = nullptr;
}

void UIErrorPopup::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _answers = {};
}

// --- What it says

void UIErrorPopup::SetIcon(IconType icon, std::string_view sign) {
  // _sign is empty until the first icon is set, so there is nothing to take off before that.
  if (!_sign.empty()) {
    RemoveFromClassList(_iconClass);
    _icon->RemoveFromClassList(_sign);
  }
  _iconClass = UIGenericMenu::IconTypeToUss(icon);
  // Without a sign of its own, the picture is named by the icon's class from "icon-" onwards; that
  // part has to be there, or substr throws. Both members are views, so the text behind them must
  // outlive their use here.
  _sign = sign.empty() ? _iconClass.substr(_iconClass.find("icon-")) : sign;
  AddToClassList(_iconClass);
  _icon->AddToClassList(_sign);
}

void UIErrorPopup::Show(const Content& content, Answers answers) {
  // The old countdown would otherwise go on and retry with the new answers.
  _countdown.Close();
  _input.Close();
  _answers = std::move(answers);
  _asksAboutRoom = false;
  // Each tap takes one attempt off the count, but not below 1: attempt 5 after 3 taps counts as 2,
  // which waits 2 seconds instead of 16. An attempt of 0 stays 0 and starts no countdown.
  if (_answers.RetryAttempt > 0) _answers.RetryAttempt = std::max(1, _answers.RetryAttempt - _taps);
  _title->SetPrelocalizedText(content.Title);
  _message->SetPrelocalizedText(content.Message);
  SetIcon(content.Icon, content.Sign);
  // Home and Cancel do nothing but call OnOkay, so without it they are left out.
  _home->SetDisplay(content.Extra == Content::Extra::Home && _answers.OnOkay);
  _cancel->SetDisplay(content.Extra == Content::Extra::None && _answers.OnOkay);
  _updateButton->SetDisplay(content.Extra == Content::Extra::Update);
  _okayButton->SetDisplay(content.Extra == Content::Extra::Okay);
  _retry->SetDisplay(static_cast<bool>(_answers.OnRetry));
  _okayButton->EnableInClassList("button-primary", !_answers.OnRetry);
  _okayButton->EnableInClassList("button-primary-text-no-outline", static_cast<bool>(_answers.OnRetry));
  _retryText->SetText(Strings::retry);
  // The first time, the button can be pressed at once; later CountDown enables it after a short
  // pause.
  const bool isFirst = _answers.RetryAttempt <= 1 && _taps == 0;
  _retry->SetEnabled(isFirst);
  _home->SetEnabled(true);
  _cancel->SetEnabled(true);
  if (_answers.OnRetry && _answers.RetryAttempt >= 1) _countdown = Engine::RunRoutine(CountDown(_answers.RetryAttempt, isFirst));
  _cancel->SetFocusable(static_cast<bool>(_answers.OnRetry));  // Return doesn't stop what one waits for
  AnswerWithReturn(*_retry->Parent());
}

Engine::Routine UIErrorPopup::CountDown(int attempt, bool isFirst) {
  constexpr double shortestPause = 2;
  constexpr int mostDoublings = 9;
  if (!isFirst) {
    // Keeps quick taps at least 2 seconds apart. _lastRetry starts at the lowest double, so
    // nothing is waited for if there was no retry yet.
    co_await Engine::Until([this] { return Clock::Current().Seconds() - _lastRetry >= shortestPause; });
  }
  _retry->SetEnabled(true);
  // Doubles with each attempt: 1 second for the first, 8 for the fourth, and 512 from the tenth
  // on. The attempt must be at least 1, as a shift by a negative number is undefined; Show sees to
  // that.
  for (int seconds = 1 << std::min(attempt - 1, mostDoublings); seconds > 0; --seconds) {
    _retryText->SetText(Strings::error_retry, LocalizedValue::TimeLeft(seconds));
    co_await Engine::Seconds(1);
  }
  // Retry closes _countdown, which is this very routine. By the next frame the popup may be gone
  // or replaced, hence the weak reference and the comparison with s_instance.
  Async::RunNextFrameOnMainThread([weak = Weak<VisualElement>(Share())] {  // this routine ends first
    if (auto* popup = static_cast<UIErrorPopup*>(weak.lock().get()); popup && popup == s_instance) popup->Retry();
  });
}

void UIErrorPopup::Retry() {
  _lastRetry = Clock::Current().Seconds();
  _countdown.Close();
  _retry->SetEnabled(false);
  _cancel->SetEnabled(false);
  // Calls a copy, since the callback may open the popup again or close it, and so replace _answers
  // while it runs. Answer does the same.
  if (auto retry = _answers.OnRetry) retry();
}

void UIErrorPopup::Answer() {
  if (auto okay = _answers.OnOkay) okay();
}

}  // namespace Vaziza::UI
