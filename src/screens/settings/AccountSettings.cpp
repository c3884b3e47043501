/*
 * Runs the settings pages for the email, the user name and the password, and the menu that leads
 * to them. Each page's Bind fills its fields and wires typing, toggles and buttons; what is
 * submitted goes through RunAsync to the AccountManager, and ends with going back, a toast, an
 * alert or a new state of the page. The pages share the registration status from Registration(),
 * which may be null and has to be tested at each use. The menu and the email page draw themselves
 * again when RegistrationStatusUpdated arrives. Code that goes on after a wait must reckon with a
 * page that has been disposed meanwhile.
 */
#include "screens/settings/AccountSettings.h"

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "app/UIApplication.h"
#include "base/Pattern.h"
#include "commands/Items.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "device/Settings.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/settings.h"
#include "net/IABTestingManager.h"
#include "net/NetworkExceptions.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/settings/DeleteAccount.h"
#include "screens/settings/SafetyLock.h"
#include "screens/settings/Settings.h"
#include "shop/CanPay.h"
#include "social/AccountManager.h"
#include "social/ILocalUser.h"
#include "social/NameValidators.h"
#include "social/Registration.h"
#include "social/RegistrationStatus.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/LoadWhileThere.h"
#include "ui/fields/UISettingToggle.h"

namespace Vaziza::UI {

VIEW_CLASS(UIAccountManagementSettings, UISettingsView)
VIEW_CLASS(UIEmailSettings, UISettingsView)
VIEW_CLASS(UIUsernameChange, UISettingsView)
VIEW_CLASS(UIChangePassword, UISettingsView)
VIEW_CLASS(UIForgotPassword, UISettingsView)

bool IsEmailVerificationEnabled() {
  // Without the module the experiment counts as off, and the email page takes its plain form with
  // a save button.
  auto* experiments = Module::TryGet<IABTestingManager>();
  return experiments && experiments->IsFeatureFlagActive(FeatureFlagType::EmailVerification);
}

// Anywhere in the text: accounts with such addresses and passwords exist.
bool IsEmail(std::string_view text) {
  static const Pattern pattern(R"([A-Z0-9a-z._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}\s*)");
  return pattern.Matches(text);
}
bool IsPassword(std::string_view text) {
  // Six suitable characters in a row are needed: "abcdef" matches, while "abcde" is too short and
  // the blank in "abc de" breaks the run.
  static const Pattern pattern(R"([A-Za-z0-9_!#@"\-\[\]=+?:'~;\/\|\$%\^\&\*\(\)]{6,50})");
  return pattern.Matches(text);
}

// Null when there is no local user module, and also when that module has no status to give.
// Callers treat both alike.
Ref<const RegistrationStatus> Registration() {
  auto* account = Module::TryGet<ILocalUser>();
  return account ? account->RegistrationStatus() : nullptr;
}

namespace {

// The text is shown as it is, so callers hand over a finished one, already translated and with its
// values filled in.
void ShowAlert(LocalizedString title, std::string text) {
  UIGenericMenu::Open({.Title = title,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = UILabel::PreLocalized(std::move(text)),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::ok}}});
}

}  // namespace

// --- All of it

void UIAccountManagementSettings::Bind() {
  // The strings are names of elements in the layout, and have to change together with it.
  Opens<UIEmailSettings>("_emailButton");
  Opens<UIUsernameChange>("_usernameButton");
  Opens<UIChangePassword>("_passwordButton");
  Opens<UISafetyLockSettings>("_safetyLockButton");
  Opens<UIDeleteAccountSettings>("_deleteAccountButton");
}

void UIAccountManagementSettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  // The signal tells only of later changes, so UpdateUI is also called once directly for the state
  // that is there already.
  ListenWhileDisplayed<Signals::RegistrationStatusUpdated>([this](auto&) { UpdateUI(); });
  UpdateUI();
}

void UIAccountManagementSettings::UpdateUI() {
  const auto status = Registration();
  // A missing status counts as not verified and as having no password, so both warnings show until
  // something better is known. The email warns only while the experiment runs, since otherwise the
  // page offers no way to verify.
  _emailButton->SetWarning(IsEmailVerificationEnabled() && !(status && status->IsEmailVerified));
  _passwordButton->SetWarning(!(status && status->HasPassword));
  _safetyLockButton->SetWarning(!Settings::PinEnabled);
}

// --- The email

void UIEmailSettings::Bind() {
  const auto status = Registration();
  // Set without notifying, because the handlers are not wired yet and UpdateUI runs anyway when
  // the page is displayed.
  if (status && status->Email) _emailInput->SetValueWithoutNotify(std::string(Trim(*status->Email)));
  if (_emailInput->Value().empty()) BeginWith(*_emailInput);
  _marketingOptInToggle->SetValueWithoutNotify(status && status->IsMarketingOptedIn);
  for (auto* input : {&*_emailInput, &*_repeatEmailInput}) {
    input->TouchKeyboardType = NativeKeyboardType::EmailAddress;
    OnTyped(*input, [this](auto&) { UpdateUI(); });
  }
  OnToggle("_marketingOptInToggle", [this](bool) { UpdateUI(); });
  OnSubmit(*_sendVerificationEmailButton, {&*_emailInput, &*_repeatEmailInput}, [this] { SendVerificationEmail(); });
  // The page has two forms. With verification there is no main button, and closing the page goes
  // through Leave, which saves. Without it a main button saves. From here on UpdateUI tells the
  // forms apart by whether _nextButton is null, so the experiment is asked just once for each
  // page.
  if (IsEmailVerificationEnabled()) {
    CloseOverride = [this] { Leave(); };
  } else {
    _nextButton = &AddMainButton(status && status->Email ? Strings::next : Strings::save);
    OnSubmit(*_nextButton, {&*_emailInput, &*_repeatEmailInput}, [this] { Save(); });
  }
}

void UIEmailSettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RegistrationStatusUpdated>([this](auto&) {
    const auto status = Registration();
    // While a request runs the toggle is left alone, or an update arriving in the middle would
    // overturn the choice that is being saved.
    if (status && !IsRunningAsync()) _marketingOptInToggle->SetValueWithoutNotify(status->IsMarketingOptedIn);
    UpdateUI();
  });
  // Nothing else reports that time has passed. The tick keeps the countdown on the button going
  // and enables the button again when it ends; twice a second, so that the shown number lags by
  // half a second at most.
  WhileDisplayed(Schedule([this] { UpdateUI(); }, {.every = 0.5}));
}

// The verification belongs to the saved address. Once the field holds another text the page counts
// as unverified, and it is verified again when the saved address is typed back.
bool UIEmailSettings::IsVerified() const {
  const auto status = Registration();
  return status && status->IsEmailVerified && status->Email == _emailInput->Value();
}
bool UIEmailSettings::IsValid() const {
  // Both fields have to agree exactly, capitals included, before anything can be saved or sent.
  return IsEmail(_emailInput->Value()) && _emailInput->Value() == _repeatEmailInput->Value();
}
// An address equal to the saved one is nothing to save. With no status or no saved address, each
// valid one can be saved.
bool UIEmailSettings::CanSave() const {
  const auto status = Registration();
  return IsValid() && !(status && status->Email == _emailInput->Value());
}

// Counts down from 60 whole seconds since the last message was sent. After 12.7 seconds, passed is
// floored to 12 and 48 remain; from 60 on the result is 0. The time is kept in Settings and not in
// the page, so opening the page anew does not shorten the wait.
int UIEmailSettings::CooldownSeconds() const {
  const auto sent = Settings::LastEmailVerificationSentTime.Get();
  if (!sent) return 0;
  const auto passed = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow() - *sent).count();
  return passed < 0 || passed >= 60 ? 0 : static_cast<int>(60 - passed);  // clocks may be set back
}

// Works everything out afresh from the fields, the status and the clock, and keeps nothing between
// calls. That lets typing, the toggle, the signal and the tick all call it in whatever order they
// come.
void UIEmailSettings::UpdateUI() {
  const auto status = Registration();
  const bool verifies = !_nextButton, isVerified = IsVerified(), isOptedIn = _marketingOptInToggle->Value();
  const std::string email = _emailInput->Value(), repeated = _repeatEmailInput->Value();
  const bool isSaved = status && status->Email == email;
  // An empty second field is no mismatch yet, so nobody is told off before having begun to repeat
  // the address.
  const bool differs = !repeated.empty() && ToLowerAscii(email) != ToLowerAscii(repeated);
  _emailCaption->SetText(isVerified ? Strings::email_verified
                         : differs  ? Strings::emails_do_not_match
                                    : Strings::email_not_verified);
  // The caption waits until there is something to say: the address is the saved one, or its
  // repetition has been begun.
  _emailCaptionContainer->SetDisplay(verifies && !email.empty() && (isSaved || !repeated.empty()));
  _emailCaptionContainer->EnableInClassList("field__state--good", isVerified);
  _emailCaptionContainer->EnableInClassList("field__state--bad", !isVerified);
  _repeatEmailInput->SetDisplay(!isVerified);
  _marketingOptInContainer->SetDisplay(verifies);
  const int cooldown = CooldownSeconds();
  // The cooldown covers the time in which the status may not know of the message yet; the status
  // covers the time after the cooldown. So the button goes from the countdown to "resend", not
  // back to "send".
  const bool isSent = cooldown > 0 || (status && status->IsVerificationEmailSent);
  // One label serves two hints. Without consent it says that consent is needed; with consent it
  // offers help in finding a message, and so stays hidden until one has been sent.
  _sendVerificationEmailCaption->SetDisplay(verifies && !isVerified && IsValid() && (isSent || !isOptedIn));
  _sendVerificationEmailCaption->SetText(isOptedIn ? Strings::issues_finding_email
                                                   : Strings::marketing_consent_required);
  _sendVerificationEmailButton->SetDisplay(verifies && !isVerified);
  // Consent is a condition for sending, not just a setting beside it: with a valid address and the
  // toggle off, the button stays disabled.
  _sendVerificationEmailButton->SetEnabled(!isVerified && IsValid() && isOptedIn && cooldown == 0);
  const auto send = isSent ? Strings::resend_verification_email : Strings::send_verification_email;
  if (cooldown > 0) _sendVerificationEmailLabel->SetText(Strings::resend_verification_in, cooldown);
  else _sendVerificationEmailLabel->SetText(send);
  if (_nextButton) _nextButton->SetEnabled(CanSave());
}

void UIEmailSettings::Save() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto& account = Module::Get<AccountManager>();
    // The toggle is hidden in this form, so the value passed on is the one that the status gave
    // it, and saving the address leaves the consent as it was. After a failure the page stays open
    // with what was typed.
    if (co_await account.ChangeEmailAsync(_emailInput->Value(), _marketingOptInToggle->Value())) GoBack();
    else Notify(Toast::Error(Strings::unknown_error));
  });
}

void UIEmailSettings::SendVerificationEmail() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto& account = Module::Get<AccountManager>();
    // Copied before the first wait, so the address that is saved is also the one that the message
    // goes to, whatever is typed meanwhile.
    const auto email = _emailInput->Value();
    const auto status = Registration();
    const bool isOptedIn = _marketingOptInToggle->Value();
    const bool hasOptedAnew = status && status->IsMarketingOptedIn != isOptedIn;
    // The change is saved before the message is asked for, and a failure ends it here, so no
    // message goes out for an address that was not saved. If neither address nor consent has
    // changed, as with a resend, this step is skipped.
    if ((CanSave() || hasOptedAnew) && !co_await account.ChangeEmailAsync(email, isOptedIn)) {
      co_return Notify(Toast::Error(Strings::unknown_error));
    }
    // A refusal is reported as an address verified already. The time is set only after success, so
    // a failed attempt starts no cooldown.
    if (co_await account.SendVerificationEmailAsync(email)) {
      Settings::LastEmailVerificationSentTime.Set(Clock::Current().UtcNow());
    } else {
      Notify(Toast::Error(Strings::email_already_verified));
    }
  });
}

// What was typed only half must not take the place of the address that there is.
void UIEmailSettings::Leave() {
  const auto status = Registration();
  const bool hasOptedAnew = status && status->IsMarketingOptedIn != _marketingOptInToggle->Value();
  const std::string email = CanSave() ? _emailInput->Value() : status ? status->Email.value_or("") : "";
  // Cleared before either way out, so that closing is no longer diverted to this method.
  CloseOverride = nullptr;
  if (email.empty() || (!CanSave() && !hasOptedAnew)) return GoBack();
  RunAsync([this, email, hasOptedAnew](Ref<AsyncContext>) -> Task<> {
    // Goes back when the coroutine ends, by whichever return or exception, so a failed save cannot
    // hold the user on the page. It must be declared before the wait.
    const Connection leave([this] { GoBack(); });
    const bool isOptedIn = _marketingOptInToggle->Value();
    const bool isSaved = co_await Module::Get<AccountManager>().ChangeEmailAsync(email, isOptedIn);
    if (!isSaved) co_return Notify(Toast::Error(Strings::unknown_error));
    ScheduleCommand(ShowConfirmationToast{hasOptedAnew ? Strings::email_marketing_preferences_updated
                                                       : Strings::changes_have_been_saved});
  });
}

// --- The user name

void UIUsernameChange::Bind() {
  _noteText->SetDisplay(false);
  OnSubmit(*_changeUsernameButton, {&*_newUsernameInput}, [this] { Change(); });
  // The user's own name and names of a wrong length are not asked about. The default answer
  // returned for them carries no verdict: Objection looks at these two cases before it looks at
  // the code.
  _check.Request = [](std::string name) -> Task<CheckUsernameResult> {
    if (name == User::Local()->Name || !UserNameValidator::HasCorrectLength(name)) co_return CheckUsernameResult();
    co_return co_await Module::Get<AccountManager>().CheckChangeUsernameAsync(std::move(name));
  };
  _check.OnAnswer = [this](auto& answer) { ShowVerdict(Objection(answer.ResponseCode)); };
  OnTyped(*_newUsernameInput, [this](auto& name) { Check(name); });
  Load();
}

// Starts the page over, at first and after a change whose outcome is unknown. The old answer is
// forgotten and the controls are shut until the new prices are there, so that no change is made on
// outdated terms.
void UIUsernameChange::Load(std::string wanted) {
  _check.Forget();
  _changeValidation->SetDisplay(false);
  _changeUsernameButton->SetDisplay(false);
  _newUsernameInput->SetEnabled(false);
  LoadWhileThere(*this, "UIUsernameChange.Load", [this, wanted]() -> Task<> {
    _info = co_await Module::Get<AccountManager>().GetChangeUsernameInfoAsync();
    // The page may have been closed during the wait, and its elements must not be touched then.
    if (IsDisposed()) co_return;
    const auto& name = User::Local()->Name;
    // The wanted name is already the user's, so the change that got no answer did go through.
    if (name == wanted) co_return ShowChanged();
    // Set silently, because a check of the user's present name would greet them with an objection.
    // A wanted name does need its check, which is therefore called for below.
    _newUsernameInput->SetValueWithoutNotify(wanted.empty() ? name : wanted);
    _newUsernameInput->SetEnabled(true);
    _newUsernameInput->Focus();
    _descriptionText->SetPrelocalizedText(ChangeText());
    if (const auto reserved = _info.ReservedUsername.value_or(""); !reserved.empty()) {
      _noteText->SetText(Strings::username_reservation_description, Boldened(reserved), 14);
      _noteText->SetDisplay(true);
    }
    if (!wanted.empty()) Check(wanted);
  });
}

// A free next change comes first, whatever name is typed. Otherwise the answer decides: a name
// that can be had at no price is the reserved one, and one with a price above 0 is paid for.
// Without a good answer it is Paid, which gives the general description while nothing is known
// about the name.
UIUsernameChange::State UIUsernameChange::CurrentState() const {
  if (_info.NextChangePrice && _info.NextChangePrice->Cost.Amount == 0) return State::FirstTime;
  const auto& answer = _check.Answer();
  if (!answer || answer->ResponseCode != ChangeUsernameResponseCodeType::Success) return State::Paid;
  return answer->ChangePrice && answer->ChangePrice->Cost.Amount > 0 ? State::Paid : State::BackToReserved;
}

std::string UIUsernameChange::ChangeText() const {
  // Each text names the full price, even where this change costs nothing. Without a known price
  // the place stays empty.
  const auto price = _info.FullChangePrice ? _info.FullChangePrice->DisplayName(true) : "";
  switch (CurrentState()) {
    case State::FirstTime: return Strings::first_username_change_description.Format(price);
    case State::BackToReserved: return Strings::reserved_username_change_description.Format(price);
    default: return Strings::username_change_description.Format(price);
  }
}

std::string UIUsernameChange::Objection(ChangeUsernameResponseCodeType answer) const {
  const auto& name = _newUsernameInput->Value();
  // These two come before the code, since Request leaves such names unasked and their code means
  // nothing.
  if (name == User::Local()->Name) return Strings::username_must_be_different;
  if (!UserNameValidator::HasCorrectLength(name)) return UserNameValidator::GetLengthError();
  if (answer == ChangeUsernameResponseCodeType::Success) return {};
  if (answer == ChangeUsernameResponseCodeType::NameTaken) return Strings::already_taken;
  // For the remaining codes the validator words the refusal from the name itself.
  return UserNameValidator::GetRefusal(name);
}

void UIUsernameChange::Check(const std::string& name) {
  if (auto corrected = UserNameValidator::Correct(name); corrected != name) {
    // Setting the value notifies, and so calls this method again with the corrected text; this
    // call must end here or the name would be checked twice. It relies on a corrected name needing
    // no further correction.
    return _newUsernameInput->SetValue(std::move(corrected));
  }
  // The verdict and the button belong to the previous text. They are hidden until the answer for
  // this one comes, so that a name cannot be submitted on another's verdict.
  _changeValidation->SetDisplay(false);
  _changeUsernameButton->SetDisplay(false);
  _check.Update(name);
}

void UIUsernameChange::ShowVerdict(const std::string& objection) {
  const bool isGood = objection.empty();
  _changeValidation->SetDisplay(true);
  _changeValidation->EnableInClassList("field__state--good", isGood);
  _changeValidation->EnableInClassList("field__state--bad", !isGood);
  _changeValidationIcon->EnableInClassList("icon-checkmark", isGood);
  _changeValidationIcon->EnableInClassList("icon-close", !isGood);
  _changeValidationText->SetPrelocalizedText(isGood ? Strings::available : objection);
  // The description depends on the answer as well, through CurrentState, and so has to follow each
  // verdict.
  _descriptionText->SetPrelocalizedText(ChangeText());
  _changeUsernameButton->SetDisplay(isGood);
  if (!isGood) return;
  if (CurrentState() == State::Paid) {
    // After an answer of Success, Paid means that ChangePrice is there and above 0, which is why
    // it can be read without a test.
    _buttonChangePrice->SetText(Strings::change_name, _check.Answer()->ChangePrice->DisplayName(true));
  } else {
    const auto price = _info.FullChangePrice ? _info.FullChangePrice->DisplayName(true) : "";
    _buttonChangePrice->SetText(Strings::change_name_free, fmt::format("<s>{}</s>", price));
  }
}

void UIUsernameChange::Change() {
  const auto& answer = _check.Answer();
  if (!answer) return;
  // An answer without a price means a free change, and the default cost stands for that.
  const CurrencyCost price = answer->ChangePrice ? answer->ChangePrice->Cost : CurrencyCost();
  if (!CanPayOrOffer(price)) return;
  // Name and price are copied now. The field and the answer can change while the question is open,
  // and what is sent must be what the user agreed to.
  RunAsync([this, price, name = _newUsernameInput->Value()](Ref<AsyncContext>) -> Task<> {
    const bool isPaid = CurrentState() == State::Paid;
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Title = Boldened(Strings::are_you_sure_you_want_to_change_name.Format(name)),
         .Icon = UIGenericMenu::IconType::Alert,
         .Content = UILabel::PreLocalized(ChangeText()),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                      .Text = isPaid ? Strings::change_name_short : Strings::change_name_free_short}}});
    if (!isSure) co_return;
    ChangeUsernameResponseCodeType result;
    try {
      result = co_await Module::Get<AccountManager>().ChangeUsernameAsync(name, price);
    } catch (const NoAnswerException&) {
      // Nobody knows whether the change was made. Loading finds out: if the name is the user's by
      // now it ends with ShowChanged, otherwise the name is offered again. The exception goes on
      // to RunAsync.
      if (!IsDisposed()) Load(name);  // the name and the price may be others now
      throw;
    }
    // A name can be lost between check and change. The refusal is shown like any other verdict,
    // which also hides the button.
    if (result != ChangeUsernameResponseCodeType::Success) co_return ShowVerdict(Objection(result));
    ShowChanged();
  });
}

// The single button restarts the application, and a click beside the menu does not close it, so
// the user is led to the restart.
void UIUsernameChange::ShowChanged() {
  UIGenericMenu::Open({.Title = Strings::username_changed,
                       .Content = Engine::Make<UILabel>(Strings::username_apply_changes),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::got_it,
                                    .Callback = UIApplication::Restart}}},
                      {.CloseOnBackgroundClick = false, .CanBeQueued = true});  // some read that nobody answered
}

// --- The password

void UIChangePassword::Bind() {
  // An account without a password sets one in a single step. One with a password goes through two:
  // the current one, then the new one, both typed into the same field.
  const auto status = Registration();
  const bool hasPassword = status && status->HasPassword;
  _nextButton = &AddMainButton(hasPassword ? Strings::next : Strings::save);
  OnSubmit(*_nextButton, {&*_passwordInput}, [this] { Continue(); });
  Opens<UIForgotPassword>("_forgotPasswordButton");
  BeginWith(*_passwordInput);
  _passwordInput->TouchKeyboardType = NativeKeyboardType::Password;
  OnTyped(*_passwordInput, [this](auto& password) {
    // Who has an older or shorter one must be able to change it.
    const bool isCurrent = _state == State::EnterCurrentPassword;
    _nextButton->SetEnabled(isCurrent ? !password.empty() : IsPassword(password));
  });
  // Comes last, because Render uses _nextButton, which has to be there first.
  Render(hasPassword ? State::EnterCurrentPassword : State::SetPassword);
}

void UIChangePassword::Render(State state) {
  _state = state;
  const bool isCurrent = state == State::EnterCurrentPassword, isNew = state == State::UpdatePassword;
  // Each state begins with an empty field. It is emptied without notifying, so the typing handler
  // does not run and the button has to be disabled here.
  _nextButton->SetEnabled(false);
  _title->SetText(isNew ? Strings::change_password : Strings::password);
  _description->SetText(isCurrent ? Strings::set_password_enter_current_password : Strings::set_password_description);
  _passwordInput->SetPlaceholderText(isNew ? Strings::new_password : Strings::enter_password);
  _forgotPasswordButton->SetDisplay(isCurrent);
}

void UIChangePassword::Continue() {
  if (_state == State::EnterCurrentPassword) {
    // The current password is only remembered here, not checked. Whether it was right shows when
    // it is sent together with the new one.
    _originalPassword = _passwordInput->Value();
    _passwordInput->SetValueWithoutNotify("");
    Render(State::UpdatePassword);
    return _passwordInput->Focus();
  }
  RunAsync([this, password = _passwordInput->Value()](Ref<AsyncContext>) -> Task<> {
    auto& account = Module::Get<AccountManager>();
    if (_state == State::UpdatePassword) {
      try {
        co_await account.ChangePasswordAsync(_originalPassword, password);
      } catch (const ServerErrorException&) {  // most probably the current one was wrong
        // Back to the first step, so that the current password can be typed again. The page may be
        // gone by now; the exception is passed on in either case.
        if (!IsDisposed()) {
          _passwordInput->SetValueWithoutNotify("");
          Render(State::EnterCurrentPassword);
        }
        throw;
      }
    } else {
      // Counts failed tries too, but is logged only after success: two failures and then a success
      // log 3.
      ++_numberOfPasswordSetTries;
      if (!co_await account.SetPasswordAsync(password)) co_return ShowAlert({}, Strings::unknown_error);
      Analytics::Log(Analytics::SetPassword{_numberOfPasswordSetTries});
    }
    ScheduleCommand(ShowConfirmationToast{Strings::changes_have_been_saved});
    GoBack();
  });
}

void UIForgotPassword::Bind() {
  BeginWith(*_username);
  // The field starts empty and the handler runs only on typing, so the button needs its first
  // state here.
  _send->SetEnabled(false);
  OnTyped(*_username, [this](auto& name) { _send->SetEnabled(!name.empty()); });
  OnSubmit(*_send, {&*_username}, [this] { Send(); });
}

// Fills in a name from outside. As this does not notify, the button has to be set by hand.
void UIForgotPassword::SetUsername(const std::string& name) {
  _username->SetValueWithoutNotify(name);
  _send->SetEnabled(!name.empty());
}

// An address is no name that anybody could choose, and so known to be somebody's.
void UIForgotPassword::Send() {
  RunAsync([this, name = _username->Value()](Ref<AsyncContext>) -> Task<> {
    try {
      // The check is the one for new names: Success means that the name is still free, so there is
      // no account whose password could be reset.
      if ((co_await CheckUsernameAsync(name)).ResponseCode == UsernameResponseCodeType::Success) {
        co_return ShowAlert(Strings::account_not_found, Strings::account_not_found_message.Format(name));
      }
      co_await ResetPassword(name);
    } catch (const ConnectionErrorException&) {
      // Both kinds of failure get the same toast and leave the page open with the name in it,
      // ready for another try.
      co_return Notify(Toast::Error(Strings::no_internet_error));
    } catch (const HttpException&) {
      co_return Notify(Toast::Error(Strings::no_internet_error));
    }
    Analytics::Log(Analytics::RegistrationSubmittedForgotPassword());
    GoBack();
    ShowAlert(Strings::password_reset, Strings::check_email_to_reset_password);
  });
}

}  // namespace Vaziza::UI
