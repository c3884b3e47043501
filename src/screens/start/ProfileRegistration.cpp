#include "screens/start/ProfileRegistration.h"

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "core/Log.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/PhoneSettings.h"
#include "screens/start/UISocialLogin.h"
#include "social/AccountManager.h"
#include "social/NameValidators.h"
#include "social/ProfileManager.h"
#include "social/Registration.h"
#include "social/User.h"
#include "ui/commands/PopupCommands.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfileRegistration, UISettingsView)
VIEW_CLASS(UIProfileRegistrationStep, UISettingsView)

namespace {

using Step = UIProfileRegistrationStep;

// --- What the servers think of a name

Task<std::string> CheckUsername(std::string name) {
  if (User::Local() && name == User::Local()->Name) co_return std::string();
  const auto answer = co_await CheckUsernameAsync(std::move(name));
  co_return answer.ResponseCode == UsernameResponseCodeType::Success     ? std::string()
  : answer.ResponseCode == UsernameResponseCodeType::NameTaken ? std::string(Strings::already_taken)
                                                                         : Strings::username_words_not_allowed;
}

Task<std::string> CheckDisplayName(std::string name) {
  const auto answer = co_await CheckDisplayNameAsync(std::move(name));
  if (answer == DisplayNameResponseCodeType::Success) co_return std::string();
  co_return Strings::contains_words_that_are_not_allowed;
}

// --- The end

Task<bool> Register(RegistrationData data) {
  auto& account = Module::Get<AccountManager>();
  if (data.Username != User::Local()->Name) {
    co_await account.ChangeUsernameAsync(data.Username, {fbs::item::CurrencyType::Gold, 0});
  }
  const bool isRegistered = data.HasPhoneNumber ? true
                            : data.Service
                                ? co_await account.ConnectSocialMediaAccount(*data.Service, data.Token)
                                : co_await account.AddEmailRegistrationAsync(data.Email, data.Password);
  co_await Module::Get<ProfileManager>().ChangeProfile(
      [name = data.DisplayName](ProfileSettings& profile) { profile.DisplayName = name; });
  co_return isRegistered;
}

void Finish(Step& page, RegistrationData data) {
  page.RunAsync([&page, data = std::move(data)](Ref<AsyncContext>) -> Task<> {
    const bool isRegistered = co_await Register(data);
    if (page.IsDisposed()) co_return;
    if (!isRegistered) {
      UIGenericMenu::SoftError(Strings::error, Strings::unknown_server_error, Strings::ok);
      co_return;
    }
    UIPopup::Close(page, true);
    ScheduleCommand(RouteToFindFriends());
  });
}

// --- The questions, in their order

Ref<UIView> AskUsername(RegistrationData data) {
  return Step::Instantiate({.Title = Strings::username,
                            .Answer = data.Username,
                            .CorrectsName = true,
                            .IsGood = UserNameValidator::HasCorrectLength,
                            .CheckAsync = CheckUsername,
                            .OnNext = [data](Step& page, std::string name) mutable {
                              data.Username = std::move(name);
                              Finish(page, data);
                            }});
}

Ref<UIView> AskDisplayName(RegistrationData data) {
  return Step::Instantiate({.Title = Strings::name,
                            .Answer = data.DisplayName,
                            .IsGood = [](auto& name) {
                              return DisplayNameValidator::HasCorrectLength(name) &&
                                     DisplayNameValidator::HasCorrectCharacters(name);
                            },
                            .CheckAsync = CheckDisplayName,
                            .OnNext = [data](Step& page, std::string name) mutable {
                              data.DisplayName = std::move(name);
                              Analytics::Log(Analytics::ProfileSetDisplayName{
                                  .source = "profile_registration", .attempts_rejected = 0, .result = "saved"});
                              page.Push(AskUsername(data));
                            }});
}

Ref<UIView> AskPassword(RegistrationData data) {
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
  RegistrationData data;
  if (auto user = User::Local()) data.Username = user->Name, data.DisplayName = user->DisplayName;
  _termsAndPrivacy->SetOnLinkPress([](auto& link) { ExecuteCommand(RouteToExternalUrl{link}); });
  BindPress(*_emailButton, [this, data] { Push(AskEmail(data)); });
  _socialLogin->OnSuccess = [this, data](LoginCredentials credentials) mutable {
    data.Service = credentials.LoginType;
    data.Token = credentials.AccessToken;
    Push(AskDisplayName(data));
  };
  _socialLogin->OnPhone = [this, data] {
    Push(LinkPhoneNumber("ProfileRegistration", Strings::other_cannot_see_phone_number, [this, data](bool isLinked) mutable {
      data.HasPhoneNumber = isLinked;
      if (isLinked) Push(AskDisplayName(data));
    }));
  };
}

// --- A question

Ref<UIProfileRegistrationStep> UIProfileRegistrationStep::Instantiate(Question question) {
  auto page = UIView::Instantiate<UIProfileRegistrationStep>();
  page->_question = std::move(question);
  page->_title->SetText(page->_question.Title);
  page->_text->SetPrelocalizedText(page->_question.Text);
  page->_text->SetDisplay(!page->_question.Text.empty());
  page->_field->SetPasswordField(page->_question.IsPassword);
  page->_field->SetValue(page->_question.Answer);
  page->Check(page->_question.Answer);
  return page;
}

void UIProfileRegistrationStep::Bind() {
  _field->DisableAutocorrection = true;
  _check.Request = [this](std::string text) { return _question.CheckAsync(std::move(text)); };
  _check.OnAnswer = [this](const std::string& error) {
    ShowState(error.empty(), error.empty() ? std::string(Strings::available) : error);
  };
  OnTyped(*_field, [this](auto& text) { Check(text); });
  OnSubmit(*_nextButton, {_field.Get().get()}, [this] { _question.OnNext(*this, _field->Value()); });
}

void UIProfileRegistrationStep::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { _field->Focus(); }, {.delay = 0.3}));  // the keyboard comes after the page
}

void UIProfileRegistrationStep::Check(const std::string& typed) {
  const auto text = _question.CorrectsName ? UserNameValidator::Correct(typed) : typed;
  if (text != typed) _field->SetValueWithoutNotify(text);
  const bool isGood = _question.IsGood && _question.IsGood(text);
  ShowState(isGood && !_question.CheckAsync ? std::optional(true) : std::nullopt);
  if (isGood && _question.CheckAsync) _check.Update(text);
}

void UIProfileRegistrationStep::ShowState(std::optional<bool> isGood, const std::string& text) {
  _nextButton->SetEnabled(isGood == true);
  _state->SetDisplay(!text.empty());
  _state->EnableInClassList("field__state--good", isGood == true);
  _state->EnableInClassList("field__state--bad", isGood == false);
  _stateLabel->SetPrelocalizedText(text);
}

}  // namespace Vaziza::UI
