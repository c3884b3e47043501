/*
 * Leads from signing in to the pages behind it, driven by the signals of the Session. SignIn and
 * Connect merely ask for a connection; SessionBegin stores the user's id and token and shows the
 * pages, and the stored pair lets Connect resume without a password. Lost connections are tried
 * again after a pause with the pages kept, while a refusal clears the stored data and returns to
 * the form. The handlers are registered before the first Connect, so that its outcome isn't
 * missed.
 */
#include "screens/first/UIFirst.h"

#include "app/Settings.h"
#include "core/Async.h"
#include "l10n/Strings.h"
#include "net/Session.h"
#include "rooms/ICurrentRoom.h"
#include "screens/first/UIFirstPages.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFirst, UIView)

namespace {

// Whether the same user may simply try again. Otherwise the server has said no, and they have to sign in.
bool IsOfConnection(const std::exception_ptr& reason) {
  // The reason may be an exception of either kind; OnSessionEnd keeps the login data for both.
  return ErrorAs<ConnectionException>(reason) || ErrorAs<LostConnectionException>(reason);
}

std::string Explain(const std::exception_ptr& reason) {
  if (!reason) return {};
  try {
    // Rethrown so that the type can choose the text. An empty result means there is nothing to
    // tell, and ShowSignIn then hides the message.
    std::rethrow_exception(reason);
  } catch (const InvalidPasswordException&) {
    return Strings::incorrect_password_message;
  } catch (const LoginException& error) {
    // A failed log-in carries its own cause, which tells a missing connection from a fault on the
    // server.
    return IsOfConnection(error.Cause) ? Strings::error_no_connection_details : Strings::unknown_server_error;
  } catch (const ConnectionException&) {
    return Strings::error_no_connection_details;
  } catch (const MaintenanceException&) {
    return Strings::error_maintenance_details;
  } catch (const LogoutException& error) {
    return fmt::format("{}\n{}", std::string(Strings::error_logout_title),
                       Strings::error_logout_details.Format(error.Message()));
  } catch (const AsyncCancelException&) {
    // Something cancelled isn't reported to the user.
    return {};
  } catch (const InvalidTokenException&) {
    return {};
  } catch (const Error& error) {
    return error.Message().empty() ? std::string(Strings::unknown_server_error) : error.Message();
  }
}

}  // namespace

void UIFirst::Bind() {
  _username->SetValueWithoutNotify(Settings::LoginUsername.Get().value_or(""));
  _password->RegisterCallback<ReturnEvent>([this](auto&) { SignIn(); }).Keep();
  BindPress(*_logIn, [this] { SignIn(); });
  BindPress(*_retry, [this] { Connect(); });
  ShowConnecting(false);
  ShowSignIn();
}

void UIFirst::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) {
    // From here on HasValidLoginInfo can hold, which is how the other methods tell a user who was
    // signed in from a first attempt.
    Settings::LoginUserId.Set(Session::Instance()->UserId());
    Settings::LoginSessionToken.Set(Session::Instance()->SessionToken());
    ShowPages();
  });
  ListenWhileDisplayed<Signals::SessionConnectionRestored>([this](auto&) { ShowConnecting(false); });
  ListenWhileDisplayed<Signals::SessionConnectionLost>([this](auto&) { ConnectSoon(); });
  ListenWhileDisplayed<Signals::SessionEnd>([this](auto& signal) {
    if (!signal.IsFailedAutoRestore) OnSessionEnd(signal);  // otherwise the next one begins at once
  });
  // With stored login data the user is signed in without touching the form.
  if (Settings::HasValidLoginInfo() && !Session::Instance()->IsConnected()) Connect();
}

void UIFirst::SignIn() {
  if (Session::Instance()->IsConnected()) return;
  Settings::LoginUsername.Set(_username->Value());
  // The message of the last attempt goes, and the button makes way for the progress, until
  // ShowSignIn turns both round again.
  _message->SetDisplay(false);
  _logIn->SetDisplay(false);
  _signingIn->SetDisplay(true);
  LoginCredentials credentials;
  credentials.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
  credentials.Username = _username->Value();
  credentials.Password = _password->Value();
  Session::Instance()->Connect(std::move(credentials));
}

void UIFirst::Connect() {
  auto& session = *Session::Instance();
  // ConnectSoon comes here late, when the connection may already be back.
  if (session.IsConnected()) return;
  ShowConnecting(true);
  _signIn->SetDisplay(false);
  if (!Settings::HasValidLoginInfo()) return session.Reconnect();  // a first log-in that has lost its connection
  session.Connect(LoginCredentials::Session(*Settings::LoginUserId.Get(), *Settings::LoginSessionToken.Get()));
}

void UIFirst::ConnectSoon() {
  ShowConnecting(true);
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        // A second between attempts, so that a server or network that is down isn't asked without
        // pause. ShowSignIn cancels the wait.
        co_await Async::Delay(1000);
        Connect();
      },
      {.modal = false, .disable = false});
}

void UIFirst::OnSessionEnd(const Signals::SessionEnd& end) {
  // Read before ClearUserData, which would change the answer needed further down.
  const bool wasLoggedIn = Settings::HasValidLoginInfo();
  // Leaves before the room is unloaded and the data cleared, so that the user can come back to
  // both.
  if (wasLoggedIn && IsOfConnection(end.Exception)) return ConnectSoon();
  if (auto* rooms = Module::TryGet<ICurrentRoom>()) rooms->UnloadRoom(true);
  if (wasLoggedIn) {
    Settings::ClearUserData();
    Settings::LoginUsername.Set(_username->Value());  // only the password has to be typed again
  }
  // A logout that finds no login data left was asked for and needs no explanation. If the data was
  // still there, the session ended from elsewhere and the reason is shown.
  const bool isWanted = end.Logout() && !wasLoggedIn;
  ShowSignIn(isWanted ? "" : Explain(end.Exception));
}

void UIFirst::ShowSignIn(std::string message) {
  // Comes first, or a pending ConnectSoon would hide the form again and try to connect.
  CancelAsync();  // whoever has left isn't connected again
  ClearAndDisposeChildren(*_pages);
  ShowConnecting(false);
  _signIn->SetDisplay(true);
  _logIn->SetDisplay(true);
  _signingIn->SetDisplay(false);
  _message->SetDisplay(!message.empty());
  _message->SetPrelocalizedText(std::move(message));
}

void UIFirst::ShowPages() {
  ShowConnecting(false);
  _password->SetValueWithoutNotify("");
  _signIn->SetDisplay(false);
  // When a session begins anew after a lost connection, the pages are still there and keep their
  // state.
  if (_pages->ChildCount() > 0) return;
  _pages->Add(Instantiate<UIFirstPages>());
}

void UIFirst::ShowConnecting(bool isConnecting) { _connecting->SetDisplay(isConnecting); }

}  // namespace Vaziza::UI
