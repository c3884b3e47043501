/*
 * Leads the user through deleting the account and through the proof of identity it asks for. Each
 * request of the first page goes through Do, which runs one at a time, keeps the answer in
 * _deletion and lets UpdateUI choose what to show from its state. ShowCredentials pushes the
 * second page and hands it a function that sends the credentials on. That function runs from the
 * second page, outside Do, so it stores the answer and refreshes the first page itself. Password
 * and social sign-in reach it by way of Try, a phone number by way of its own page.
 */
#include "screens/settings/DeleteAccount.h"

#include "core/Async.h"
#include "l10n/strings/screens/settings.h"
#include "net/LoginTypes.h"
#include "net/NetworkExceptions.h"
#include "net/SocialAuthManager.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/ConnectedAccounts.h"
#include "screens/settings/PhoneSettings.h"
#include "social/RegistrationStatus.h"
#include "social/User.h"
#include "ui/QuickPresses.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/lists/UIFailedCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDeleteAccountSettings, UISettingsView)
VIEW_CLASS(UIDeleteAccountCredentials, UISettingsView)

using State = AccountDeletion::State;

void UIDeleteAccountSettings::Bind() {
  NavigationItem().SetTitle(Strings::delete_your_account);
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  BindPress(Find("_credentialsButton"), [this] { ShowCredentials(); });
  // The id is read at the press, not when the page is bound. By then _deletion is set, as this
  // button shows only in the state CredentialsVerified.
  BindPress(Find("_beginButton"),
            [this] { Do([id = _deletion->Id] { return UpdateAccountDeletionAsync(id, State::Started); }); });
  BindPress(Find("_cancelButton"), [this] { Cancel(); });
  Load();
}

// Only a deletion that is already running is taken over from the servers. One that was left
// halfway, say with verified credentials, is replaced by a fresh AccountDeletion, so that the user
// has to show again who they are.
void UIDeleteAccountSettings::Load() {
  Do([]() -> Task<AccountDeletion> {
    auto deletion = co_await GetAccountDeletionAsync();
    co_return deletion && deletion->Current == State::Started ? *deletion : AccountDeletion();
  });
}

// Runs one request and takes its answer as the new state. A press during a running request is
// dropped, so two steps can't overtake each other. If the servers refuse, _deletion keeps its last
// value and the page stays at the same step.
void UIDeleteAccountSettings::Do(Step step) {
  if (IsRunningAsync()) return;
  RunAsync(UIFailedCell::Explaining(*_failed, [this, step = std::move(step)](Ref<AsyncContext>) -> Task<> {
    try {
      _deletion = co_await step();
    } catch (const NoAnswerException&) {
      _deletion.reset();  // nobody knows whether it runs now
      // Thrown on so that the failure is still explained in _failed, whose cell offers to load
      // again.
      throw;
    }
  }), {.modal = false, .callback = [this] { UpdateUI(); }});
  // RunAsync has begun by now, so this call shows the loading indicator; the callback above takes
  // it away again.
  UpdateUI();
}

void UIDeleteAccountSettings::UpdateUI() {
  // A request can end after the page has gone: Cancel, for one, goes back before its step is over.
  if (IsDisposed()) return;
  const bool isRunning = IsRunningAsync();
  // Completed stands in for "not known": none of the three containers belongs to it. With no
  // answer and nothing running, just _failed is left to see.
  const auto state = _deletion ? _deletion->Current : State::Completed;
  _loadingIndicator->SetDisplay(isRunning);
  _failed->SetDisplay(!isRunning && !_deletion);
  _initialContainer->SetDisplay(state == State::NotStarted || state == State::Cancelled);
  _beginContainer->SetDisplay(state == State::CredentialsVerified);
  _inProgressContainer->SetDisplay(state == State::Started);
  _who->EnableInClassList("delete__who--leaving", state == State::Started);
  _who->Parent()->EnableInClassList("stand--lit", state != State::Started);
  if (state != State::Started) return _countdown.Stop();
  // Without a date the countdown ends now, so it has no time left to show.
  _countdown.Start(*_deletionHasBegunLabel,
                   {.End = _deletion->DeletedAt.value_or(Clock::Current().UtcNow()), .Text = [](int seconds) {
                      return Strings::deletion_has_begun.Format(LocalizedValue::TimeLeft(seconds));
                    }});
}

void UIDeleteAccountSettings::ShowCredentials() {
  Do([this]() -> Task<AccountDeletion> {
    auto created = co_await CreateAccountDeletionAsync();
    // The servers may answer with a deletion that is further on already. Then no credentials are
    // asked for, and UpdateUI shows the container of that state.
    if (created.Current != State::NotStarted) co_return created;
    // Called by the credentials page once it has something to try. If the update throws, the two
    // lines after it are skipped and the user stays on that page to try again.
    Push(UIDeleteAccountCredentials::Instantiate([this, id = created.Id](LoginCredentials shown) -> Task<> {
      _deletion = co_await UpdateAccountDeletionAsync(id, State::CredentialsVerified, std::move(shown));
      UpdateUI();
      NavigationController()->PopTo<UIDeleteAccountSettings>();
    }));
    // Ends this step while the credentials page is still open; the state is NotStarted, so the
    // page beneath keeps its initial container.
    co_return created;
  });
}

void UIDeleteAccountSettings::Cancel() {
  Do([this]() -> Task<AccountDeletion> {
    auto cancelled = co_await UpdateAccountDeletionAsync(_deletion->Id, State::Cancelled);
    GoBack();
    co_return cancelled;
  });
}

// --- Who one is

Ref<UIDeleteAccountCredentials> UIDeleteAccountCredentials::Instantiate(std::function<Task<>(LoginCredentials)> use) {
  auto created = UIView::Instantiate<UIDeleteAccountCredentials>();
  auto& page = *created;
  page._use = std::move(use);
  page.NavigationItem().SetTitle(Strings::login_credentials);
  auto& next = page.AddMainButton(Strings::next);
  // Nothing is typed yet; OnTyped turns the button on with the first character and off again when
  // the field is emptied.
  next.SetEnabled(false);
  page.BeginWith(*page._passwordInput);
  page._passwordInput->TouchKeyboardType = NativeKeyboardType::Password;
  OnTyped(*page._passwordInput, [&next](auto& password) { next.SetEnabled(!password.empty()); });
  page.Opens<UIForgotPassword>("_forgotPasswordButton");
  OnSubmit(next, {&*page._passwordInput}, [&page] {
    page.Try([&page]() -> Task<LoginCredentials> {
      co_return LoginCredentials{.LoginType = LoginCredentials::AnyLoginType::LoginPassword,
                                 .Username = User::Local()->Name,
                                 .Password = page._passwordInput->Value(),
                                 .AccessToken = {}, .UserId = {}, .VerificationCode = {}};
    });
  });
  for (auto service : ConnectedServices()) {
    const std::string text = service == LoginCredentials::AnyLoginType::LoginPhoneNumber
                                 ? Strings::use_phone_number
                                 : Strings::continue_with_service.Format(ServiceName(service));
    auto row = UISettingButton::Instantiate(text, fmt::format("icon-{}", GetInfo(service).ServiceClass));
    page._socialLogin->Add(row);
    BindPress(*row, OnceForTwoClicks([&page, service] {
      if (service == LoginCredentials::AnyLoginType::LoginPhoneNumber) {
        // The phone page calls `use` itself, so a refusal is thrown there and not here. It gets a
        // copy, because _use must stay for a further attempt.
        return page.Push(ProvePhoneNumber("DeleteAccount", [use = page._use](auto credentials) -> Task<bool> {
          co_await use(std::move(credentials));
          co_return true;
        }));
      }
      page.Try([service] { return Async::Wait(Module::Get<SocialAuthManager>().Authenticate(service)); });
    }), {.effect = PressEffect::Highlight});
  }
  const bool hasOther = page._socialLogin->ChildCount() > 0;
  page._socialLogin->SetDisplay(hasOther);
  const auto status = Registration();
  // The password may be left out only if another service is offered and the status is known to
  // have none. With no service, or with no status yet, the field stays, or there might be no way
  // to go on.
  const bool asksForPassword = !hasOther || !status || status->HasPassword;  // some never had one
  page._passwordInput->Parent()->SetDisplay(asksForPassword);
  page._forgotPasswordButton->SetDisplay(asksForPassword);
  next.SetDisplay(asksForPassword);
  return created;
}

// First gets the credentials, then has them tried by _use. If `sign` throws, as when a sign-in is
// broken off, _use isn't called.
void UIDeleteAccountCredentials::Try(std::function<Task<LoginCredentials>()> sign) {
  RunAsync([this, sign = std::move(sign)](Ref<AsyncContext>) -> Task<> {
    auto credentials = co_await sign();
    co_await _use(std::move(credentials));
  }, {.modal = false, .disable = false});
}

}  // namespace Vaziza::UI
