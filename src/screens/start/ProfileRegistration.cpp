/*
 * Walks a signed-in player through giving the account a way to sign in again: by email, phone or a
 * social service. The start page copies the player's names into a RegistrationData, and each
 * question's handler adds its answer and hands a copy to the next page. Email asks for address and
 * password first; all three ways then meet at the display name, followed by the username. Finish
 * then sends the lot through Register and leaves the flow. The questions share one page class,
 * which tests text locally before it asks the servers.
 */
#include "screens/start/ProfileRegistration.h"

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "commands/Account.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "l10n/strings/screens/start.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/settings/AccountSettings.h"
#include "screens/start/UIRegistrationFindFriends.h"
#include "screens/start/UISocialLogin.h"
#include "social/NameValidators.h"
#include "social/ProfileManager.h"
#include "social/User.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfileRegistration, UISettingsView)
VIEW_CLASS(UIProfileRegistrationStep, UISettingsView)
VIEW_CLASS(UISecureYourAccount, UIView)

namespace {

using Step = UIProfileRegistrationStep;

// --- The end

Task<bool> AddWayIn(RegistrationData data) {
  auto& account = Module::Get<AccountManager>();
  // At most one way is filled in, as each handler in Bind starts from its own copy of the data.
  // Email is what remains when neither phone nor service is set.
  if (data.PhoneNumber) {
    return account.AddPhoneNumberRegistration(data.PhoneNumber->PhoneNumber, data.PhoneNumber->AccessToken);
  }
  if (data.Service) return account.ConnectSocialMediaAccount(*data.Service, data.Token);
  return account.AddEmailRegistrationAsync(data.Email, data.Password);
}

// A name that somebody else has got meanwhile costs nobody the rest.
Task<bool> Register(RegistrationData data) {
  // A refused name is only told in a toast; the steps below still run.
  if (data.Username != User::Local()->Name) {
    using enum ChangeUsernameResponseCodeType;
    const auto answer = co_await Module::Get<AccountManager>().ChangeUsernameAsync(
        data.Username, {fbs::item::CurrencyType::Gold, 0});
    if (answer != Success) {
      Notify(Toast::Error(answer == NameTaken ? std::string(Strings::already_taken)
                                                  : UserNameValidator::GetRefusal(data.Username)));
    }
  }
  // The result is kept rather than returned at once, so the display name is saved even when this
  // gives false. An exception from here skips the display name, but comes after the username was
  // changed.
  const bool isRegistered = co_await AddWayIn(data);
  co_await Module::Get<ProfileManager>().ChangeProfile(
      [name = data.DisplayName](ProfileSettings& profile) { profile.DisplayName = name; });
  co_return isRegistered;
}

void Finish(Step& page, RegistrationData data) {
  page.RunAsync([&page, data = std::move(data)](Ref<AsyncContext>) -> Task<> {
    try {
      if (!co_await Register(data)) {
        // The page stays open, so the player can submit again.
        UIGenericMenu::SoftError(Strings::error, Strings::unknown_server_error, Strings::ok);
        co_return;
      }
    } catch (const AddRegistrationException&) {
      // Belongs to the phone way: the number read here is left empty by the other two.
      const auto& [number, token, code] = *data.PhoneNumber;
      // Holds the stack rather than this page, because going back to the start takes this page off
      // it.
      auto goBack = [stack = page.NavigationController()] { stack->PopTo<UIProfileRegistration>(); };
      co_return page.Push(UIPhoneAlreadyInUse::Instantiate(LoginCredentials::Phone(number, code), goBack));
    }
    // With the questions popped, the start page is on top, and closing that one ends the whole
    // flow.
    if (auto* stack = page.NavigationController()) {
      stack->PopTo<UIProfileRegistration>(false);
      ClosePopupOrNavigateBack(*stack->TopView());
    }
    ScheduleCommand(ShowConfirmationToast{Strings::account_secured});
    UIRegistrationFindFriends::Open();
  });
}

// --- The questions, in their order

Ref<UIView> AskUsername(RegistrationData data) {
  auto check = [](std::string name) -> Task<NameVerdict> {
    // The field comes filled with the present name, so keeping it must pass without a question to
    // the servers.
    if (name == User::Local()->Name) co_return NameVerdict{.IsGood = true};
    co_return co_await JudgeUsername(std::move(name));
  };
  return Step::Instantiate({.Title = Strings::username,
                            .Answer = data.Username,
                            .CorrectsName = true,
                            .FindError = UserNameValidator::FindError,
                            .CheckAsync = check,
                            .OnNext = [data](Step& page, std::string name) mutable {
                              data.Username = std::move(name);
                              // Passes a copy, since this handler runs again if registration fails
                              // and the player submits once more.
                              Finish(page, data);
                            }});
}

// Counts refusals by the servers, not errors found while typing. "saved" means the player went on
// from the page; the name itself is sent later, in Register.
void LogDisplayName(const Step& page, const char* result) {
  Analytics::Log(Analytics::ProfileSetDisplayName{
      .source = "profile_registration", .attempts_rejected = page.Rejections(), .result = result});
}

Ref<UIView> AskDisplayName(RegistrationData data) {
  return Step::Instantiate({.Title = Strings::name,
                            .Text = Strings::contains_characters_that_are_not_allowed,
                            .Answer = data.DisplayName,
                            .FindError = DisplayNameValidator::FindError,
                            .CheckAsync = JudgeDisplayName,
                            .OnNext =
                                [data](Step& page, std::string name) mutable {
                                  data.DisplayName = std::move(name);
                                  LogDisplayName(page, "saved");
                                  page.Push(AskUsername(data));
                                },
                            .OnGivenUp = [](Step& page) { LogDisplayName(page, "cancelled"); }});
}

Ref<UIView> AskPassword(RegistrationData data) {
  // The 6 is only shown; IsPassword decides. Without CheckAsync, its yes enables the button at
  // once.
  return Step::Instantiate({.Title = Strings::password,
                            .Text = Strings::char_minimum_case_sensitive.Format(6),
                            .IsPassword = true,
                            .IsGood = IsPassword,
                            .OnNext = [data](Step& page, std::string password) mutable {
                              data.Password = std::move(password);
                              page.Push(AskDisplayName(data));
                            }});
}

Ref<UIView> AskEmail(RegistrationData data) {
  return Step::Instantiate({.Title = Strings::email,
                            .IsGood = IsEmail,
                            .OnNext = [data](Step& page, std::string email) mutable {
                              data.Email = std::move(email);
                              page.Push(AskPassword(data));
                            }});
}

}  // namespace

// --- The ways

void UIProfileRegistration::Open() {
  ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UIProfileRegistration>()});
}

void UIProfileRegistration::Prompt() {
  UIGenericMenu::Open({.Title = Strings::registration_required,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::complete_registration_to_use_feature),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::complete_registration,
                                    .Callback = Open},
                                   UIGenericMenu::Button::Cancel()}});
}

void UIProfileRegistration::Bind() {
  // Without a local user both names stay empty, and their pages open with the button disabled.
  RegistrationData data;
  if (auto user = User::Local()) data.Username = user->Name, data.DisplayName = user->DisplayName;
  _termsAndPrivacy->SetOnLinkPress([](auto& link) { ExecuteCommand(RouteToExternalUrl{link}); });
  BindPress(*_emailButton, [this, data] { Push(AskEmail(data)); });
  // Writes to this handler's own copy: whoever signs in to a service, goes back and picks email
  // starts there without a Service, so AddWayIn takes the email.
  _socialLogin->OnSuccess = [this, data](LoginCredentials credentials) mutable {
    data.Service = credentials.LoginType;
    data.Token = credentials.AccessToken;
    Push(AskDisplayName(data));
  };
  _socialLogin->OnPhone = [this, data] {
    Push(VerifyPhoneNumber("ProfileRegistration", Strings::other_cannot_see_phone_number,
                           [this, data](VerifiedPhoneNumber number) mutable {
                             data.PhoneNumber = std::move(number);
                             Push(AskDisplayName(data));
                           }));
  };
}

void UISecureYourAccount::Bind() { BindPress(*this, UIProfileRegistration::Open); }

// --- A question

Ref<UIProfileRegistrationStep> UIProfileRegistrationStep::Instantiate(Question question) {
  auto page = UIView::Instantiate<UIProfileRegistrationStep>();
  page->_question = std::move(question);
  page->_title->SetText(page->_question.Title);
  page->_text->SetPrelocalizedText(page->_question.Text);
  page->_text->SetDisplay(!page->_question.Text.empty());
  page->_field->SetPasswordField(page->_question.IsPassword);
  page->_field->SetValue(page->_question.Answer);
  // Judges the prefilled answer before anything is typed. The question must be stored by now, as
  // Check reads it.
  page->Check(page->_question.Answer);
  return page;
}

void UIProfileRegistrationStep::Bind() {
  BeginWith(*_field);
  _field->DisableAutocorrection = true;
  // CheckAsync may be unset, but Check requests an answer only when it is there.
  _check.Request = [this](std::string text) { return _question.CheckAsync(std::move(text)); };
  _check.OnAnswer = [this](const NameVerdict& verdict) {
    if (!verdict.IsGood && !verdict.IsOffline) ++_rejections;
    ShowState(verdict.IsGood, verdict.Text);
    // Must follow ShowState, which empties the suggestions.
    ShowSuggestedNames(*_suggestedContainer, verdict.Suggestions, *_field);
  };
  _check.IsPassing = [](const NameVerdict& verdict) { return verdict.IsOffline; };
  OnTyped(*_field, [this](auto& text) { Check(text); });
  OnSubmit(*_nextButton, {_field.Get().get()}, [this] {
    // Set before OnNext, so that a page disposed of after going on does not count as given up.
    _hasContinued = true;
    _question.OnNext(*this, _question.IsPassword ? _field->Value() : std::string(Trim(_field->Value())));
  });
}

void UIProfileRegistrationStep::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  // Somebody who returns here from the next page and then leaves has given up after all: the
  // display name then logs "saved" and later "cancelled".
  _hasContinued = false;
}

void UIProfileRegistrationStep::OnDispose() {
  UISettingsView::OnDispose();
  if (!_hasContinued && _question.OnGivenUp) _question.OnGivenUp(*this);
}

void UIProfileRegistrationStep::Check(const std::string& typed) {
  const auto corrected = _question.CorrectsName ? UserNameValidator::Correct(typed) : typed;
  // Without notifying, or the correction would come back here as typed text.
  if (corrected != typed) _field->SetValueWithoutNotify(corrected);
  // " Ann " is judged as "Ann" while the field keeps its spaces; submitting trims likewise. Spaces
  // in a password count.
  const std::string text(_question.IsPassword ? corrected : Trim(corrected));
  const auto error = _question.FindError && !text.empty() ? _question.FindError(text) : "";
  const bool isGood = !text.empty() && error.empty() && (!_question.IsGood || _question.IsGood(text));
  // An error gives false, and good text with no server to ask gives true. Undecided remains for
  // empty text, for text IsGood turns down without a reason, and while the servers are asked.
  ShowState(!error.empty() ? std::optional(false) : isGood && !_question.CheckAsync ? std::optional(true) : std::nullopt,
            error);
  // Forgetting keeps the answer to an earlier text from being shown for the present one.
  if (isGood && _question.CheckAsync) _check.Update(text);
  else _check.Forget();
}

void UIProfileRegistrationStep::ShowState(std::optional<bool> isGood, const std::string& text) {
  // An undecided state equals neither true nor false: the button is off and neither colour class
  // is set.
  _nextButton->SetEnabled(isGood == true);
  _state->SetDisplay(!text.empty());
  _state->EnableInClassList("field__state--good", isGood == true);
  _state->EnableInClassList("field__state--bad", isGood == false);
  _stateLabel->SetPrelocalizedText(text);
  ShowSuggestedNames(*_suggestedContainer, {}, *_field);
}

}  // namespace Vaziza::UI
