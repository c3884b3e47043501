/*
 * Lets a user prove that a phone number is theirs: one page takes the number and has a code sent,
 * the next takes the code and hands both to the flow. What differs between linking a number,
 * passing it on and signing in with it lies in a PhoneFlow, which the entry functions build and
 * the pages share unchanged. SendCode has to be answered before the code page opens, and UseCode
 * then gets the same number. A further page appears if the number belongs to another account, and
 * a searchable picker sets the country against which numbers are checked.
 */
#include "screens/settings/PhoneSettings.h"

#include "analytics/AccountEvents.h"
#include "analytics/FlowTracker.h"
#include "analytics/IAnalyticsManager.h"
#include "base/SearchText.h"
#include "base/Text.h"
#include "commands/Account.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/signals/AppSignals.h"
#include "device/INativePluginManager.h"
#include "l10n/Culture.h"
#include "l10n/strings/screens/settings.h"
#include "net/NetworkExceptions.h"
#include "net/PhoneNumbersManager.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/shared/UIOneTimeCodeField.h"
#include "social/AccountManager.h"
#include "social/Registration.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UISwitchToggle.h"

namespace Vaziza::UI {

VIEW_CLASS(UILinkPhoneNumberSettings, UISettingsView)
VIEW_CLASS(UIVerifyPhoneNumber, UISettingsView)
VIEW_CLASS(UIPhoneAlreadyInUse, UISettingsView)
VIEW_CLASS(UIPhoneCountryPicker, UIView)
VIEW_CLASS(UIPhoneCountryCell, UIRecyclableCell)

using SendStatus = fbs::networking::socket::user::SendVerificationCodeStatus;

// --- Where the pages lead

namespace {

Ref<Analytics::FlowTracker> Track(std::string source) {
  // The third value logged is true only when there is no last step. A callback with
  // "VerificationCodeInput" logs that step and false.
  return std::make_shared<Analytics::FlowTracker>("PhoneNumberInput", [=](std::optional<std::string> lastStep) {
    Analytics::Log(Analytics::VerifiedPhoneNumber{source, lastStep, !lastStep});
  });
}

using Use = std::function<Task<>(VerifiedPhoneNumber)>;

// Exchanges number and code for an access token and hands all three to use. No token means a wrong
// code and gives false; an exception from use goes on to UIVerifyPhoneNumber::Use.
Task<bool> Verify(std::string phoneNumber, std::string code, Ref<Analytics::FlowTracker> tracker, Use use) {
  const auto token = co_await Module::Get<AccountManager>().VerifyPhoneNumber(phoneNumber, code);
  if (!token) co_return false;
  // Finished before use runs, so the number counts as verified even if what follows fails.
  tracker->Finish();
  co_await use({phoneNumber, *token, code});
  co_return true;
}

Ref<UIView> AskForPhoneNumber(std::string source, LocalizedString description, Use use, std::function<void()> giveUp) {
  auto tracker = Track(std::move(source));
  return UILinkPhoneNumberSettings::Instantiate(std::make_shared<PhoneFlow>(PhoneFlow{
      .Description = description,
      .AsksForConsent = true,
      .SendCode = [](auto phoneNumber) { return Module::Get<AccountManager>().RequestVerificationCode(phoneNumber); },
      .UseCode = [=](auto phoneNumber, auto code) { return Verify(phoneNumber, code, tracker, use); },
      .GiveUp = std::move(giveUp),
      .Tracker = tracker}));
}

// Calls onEnd only on success. On failure the user sees an error and stays on the code page, while
// Verify still returns true because the code itself was right.
Task<> Link(VerifiedPhoneNumber number, std::function<void(bool)> onEnd) {
  if (co_await Module::Get<AccountManager>().AddPhoneNumberRegistration(number.PhoneNumber, number.AccessToken)) {
    ScheduleCommand(ShowConfirmationToast{Strings::phone_number_connected});
    onEnd(true);
  } else {
    Notify(Toast::Error(Strings::unknown_error));
  }
}

// Wraps a plain callback as a task, so that it fits Use; it awaits nothing.
Task<> Pass(VerifiedPhoneNumber number, std::function<void(VerifiedPhoneNumber)> onEnd) {
  onEnd(std::move(number));
  co_return;
}

}  // namespace

Ref<UIView> LinkPhoneNumber(std::string source, LocalizedString description, std::function<void(bool)> onEnd) {
  return AskForPhoneNumber(std::move(source), description, [=](auto number) { return Link(std::move(number), onEnd); },
                           [=] { onEnd(false); });
}

Ref<UIView> VerifyPhoneNumber(std::string source, LocalizedString description,
                              std::function<void(VerifiedPhoneNumber)> onEnd) {
  return AskForPhoneNumber(std::move(source), description, [=](auto number) { return Pass(std::move(number), onEnd); },
                           {});
}

// Skips Verify: number and code go to the caller as credentials, and its answer decides whether
// the code was right. AsksForConsent stays false, which hides the consent part and keeps
// UpdateNext from waiting for it. With SaysWhyNot false, the code page leaves explaining a refusal
// to the caller.
Ref<UIView> ProvePhoneNumber(std::string source, std::function<Task<bool>(LoginCredentials)> use) {
  auto tracker = Track(std::move(source));
  return UILinkPhoneNumberSettings::Instantiate(std::make_shared<PhoneFlow>(PhoneFlow{
      .Description = Strings::other_cannot_see_phone_number,
      .SendCode = RequestLoginCode,
      .UseCode = [=](auto phoneNumber, auto code) -> Task<bool> {
        const bool isRight = co_await use(LoginCredentials::Phone(phoneNumber, code));
        if (isRight) tracker->Finish();
        co_return isRight;
      },
      .SaysWhyNot = false,
      .Tracker = tracker}));
}

// --- The number

// None if the servers can't be reached, which the user is told.
static Task<std::optional<VerificationCode>> AskForCode(Ref<const PhoneFlow> flow, std::string phoneNumber) {
  // Both kinds of failure end in the same toast and an empty result, on which callers stop. Other
  // exceptions pass through.
  try {
    co_return co_await flow->SendCode(phoneNumber);
  } catch (const ConnectionErrorException&) {
  } catch (const HttpException&) {
  }
  Notify(Toast::Error(Strings::no_internet_error));
  co_return std::nullopt;
}

Ref<UILinkPhoneNumberSettings> UILinkPhoneNumberSettings::Instantiate(Ref<const PhoneFlow> flow) {
  auto page = UIView::Instantiate<UILinkPhoneNumberSettings>();
  page->_descriptionLabel->SetText(flow->Description);
  page->_consent->SetDisplay(flow->AsksForConsent);
  // Has to be set before UpdateNext below, which reads the flow's wish for consent.
  page->_flow = std::move(flow);
  auto* plugins = Module::TryGet<INativePluginManager>();
  const auto region = plugins ? plugins->GetNetworkCountryCode() : std::nullopt;
  // Starts with the country of the phone network. Without the plugin or a network country it falls
  // back to the one found for 1.
  page->Select(region ? PhoneNumbersManager::GetCountry(*region) : PhoneNumbersManager::GetCountry(1));
  page->UpdateNext();
  return page;
}

void UILinkPhoneNumberSettings::Bind() {
  _error->SetDisplay(false);
  BeginWith(*_phoneField);
  _optInDescriptionLabel->SetOnLinkPress([](auto& link) { ExecuteCommand(RouteToExternalUrl{link}); });
  _optInToggle->AnswerFor(*_consent);
  _optInToggle->RegisterCallback<Engine::BoolChangeEvent>([this] { UpdateNext(); }).Keep();
  _phoneField->TouchKeyboardType = NativeKeyboardType::Number;
  _phoneField->TouchKeyboardReturnType = NativeKeyboardReturnType::Send;
  _phoneField->TouchKeyboardContentType = NativeKeyboardContentType::PhoneNumber;
  _phoneField->SetInputPattern("[0-9() -]*");  // with its country, a number is rejected, and taken apart
  OnTyped(*_phoneField, [this](auto&) { Check(); });
  _phoneField->RegisterCallback<ValueRejectedEvent>([this](ValueRejectedEvent& event) { OnRejected(event.Value); })
      .Keep();
  BindPress(*_countryButton, [this] { ChooseCountry(); }, {.effect = PressEffect::Highlight});
  OnSubmit(*_nextButton, {&*_phoneField}, [this] { SendCode(); });
}

bool UILinkPhoneNumberSettings::IsValid() const {
  // The same digits can be valid in one country and not in another, so the answer changes with
  // _selected as well as with the field.
  return !_phoneField->Value().empty() && PhoneNumbersManager::IsPhoneNumberValid(_phoneField->Value(), _selected);
}

void UILinkPhoneNumberSettings::Select(PhoneNumberCountry country) {
  _selected = std::move(country);
  // Region "US" with code 1 reads "US +1".
  _countryLabel->SetPrelocalizedText(fmt::format("{} +{}", _selected.Region, _selected.Code));
}

void UILinkPhoneNumberSettings::ChooseCountry() {
  auto picker = UIView::Instantiate<UIPhoneCountryPicker>();
  picker->OnCountrySelected = WhileThere(*this, [this](auto country) {
    _flow->Tracker->SetStep("PhoneCountryCodeSelected");
    Select(std::move(country));
    _showNext = false;  // unless the number is one of that country, too
    Check();
  });
  // At once: who signs in has no session yet that would carry it out.
  ExecuteCommand(OpenPopup{.View = picker,
                           .Config = PopupConfig::BottomSheet({.AnimationDuration = 200, .IsHalfExpandable = true})});
}

// Runs after typing and after a change of country. A valid number clears an earlier error, and
// with it a running countdown; an invalid one leaves the error as it is, so nobody is told off
// while still typing.
void UILinkPhoneNumberSettings::Check() {
  if (_phoneField->Value().empty()) _showNext = false;
  if (IsValid()) ShowError({});
  UpdateNext();
}

// Handles text that the input pattern refuses, such as a pasted number with a leading "+". If it
// can be taken apart, its country is selected and the rest goes into the field; if not, nothing
// changes.
void UILinkPhoneNumberSettings::OnRejected(const std::string& text) {
  const auto parts = PhoneNumbersManager::TryGetPhoneNumber(text);
  if (!parts) return;
  // Selected before the value is set, so that a check set off by the new value already uses the
  // right country. An invalid country leaves the current choice.
  if (parts->Country != PhoneNumberCountry::Invalid()) Select(parts->Country);
  _phoneField->SetValue(parts->PhoneNumber);
}

void UILinkPhoneNumberSettings::ShowError(LocalizedString text) {
  // Stops the countdown first, as it writes to the same label and would replace the new text.
  // Whoever wants a countdown must therefore start it after this call.
  _wait.Stop();
  _error->SetDisplay(text != LocalizedString::None);
  _errorLabel->SetText(text);
}

void UILinkPhoneNumberSettings::UpdateNext() {
  // Once a number has been valid the button stays while the number is edited; only an emptied
  // field or a new country takes it back. The button can thus be shown for an invalid number,
  // which is why SendCode checks again.
  _showNext = _showNext || IsValid();
  const bool lacksConsent = _flow->AsksForConsent && !_optInToggle->Value();
  Find("_consentNote").SetDisplay(_showNext && lacksConsent);
  _nextButton->SetDisplay(_showNext);
  // With a valid number but no consent, the button is visible and disabled and the note tells why.
  // A displayed error disables it too, which blocks sending during a throttle countdown.
  _nextButton->SetEnabled(!_error->IsDisplayed() && !lacksConsent);
}

void UILinkPhoneNumberSettings::SendCode() {
  if (!IsValid()) {
    ShowError(Strings::invalid_phone_number);
    return UpdateNext();
  }
  RunAsync([this, number = fmt::format("+{} {}", _selected.Code, _phoneField->Value())](Ref<AsyncContext>) -> Task<> {
    // Remembers this number and tells whether the last request for the same one went without an
    // answer.
    const bool isAskedAgain = std::exchange(_unanswered, number) == number;
    const auto answer = co_await AskForCode(_flow, number);
    // Without an answer _unanswered keeps the number, so that the next attempt knows of it.
    if (IsDisposed() || !answer) co_return;
    _unanswered.clear();
    const auto [status, nextRetry] = *answer;
    // A throttled answer can mean that the code is already on its way. Say the first request loses
    // its connection: _unanswered holds the number, the second request comes back Throttled,
    // isAskedAgain is true and the code page opens. Throttled without such a lost request shows
    // the error instead.
    if (status == SendStatus::Sent || (status == SendStatus::Throttled && isAskedAgain)) {
      co_return Push(UIVerifyPhoneNumber::Instantiate(_flow, number, nextRetry));
    }
    ShowError(Strings::invalid_phone_number);
    if (status == SendStatus::Throttled) {
      // Replaces the error text just set with the time left until nextRetry. At its end the error
      // goes and the button can be pressed again.
      _wait.Start(*_errorLabel, {.End = nextRetry,
                                 .Text = [](int seconds) {
                                   return Strings::next_resend_code_in.Format(LocalizedValue::TimeLeft(seconds));
                                 },
                                 .OnEnd = [this] {
                                   ShowError({});
                                   UpdateNext();
                                 }});
    }
    UpdateNext();
  });
}

// --- The code

Ref<UIVerifyPhoneNumber> UIVerifyPhoneNumber::Instantiate(Ref<const PhoneFlow> flow, std::string phoneNumber,
                                                          Clock::Utc nextRetry) {
  auto page = UIView::Instantiate<UIVerifyPhoneNumber>();
  page->_flow = std::move(flow);
  page->_flow->Tracker->SetStep("VerificationCodeInput");
  page->_phoneNumber = std::move(phoneNumber);
  // No-break spaces keep the formatted number together on one line of the title.
  constexpr std::string_view noBreak = "\u00A0";
  page->_titleLabel->SetText(Strings::enter_the_six_digit_code,
                             Replace(PhoneNumbersManager::Format(page->_phoneNumber), " ", noBreak));
  page->_errorContainer->SetDisplay(false);
  // Captures a plain pointer: the page holds the field and the field holds this callback, so a Ref
  // would keep the page alive through itself.
  page->_codeField->OnComplete = [page = page.get()](auto code) { page->Use(std::move(code)); };
  BindPress(*page->_resendButton, [page = page.get()] { page->Resend(); });
  page->WaitUntil(nextRetry);
  return page;
}

void UIVerifyPhoneNumber::WaitUntil(Clock::Utc nextRetry) {
  // Sending again stays disabled until nextRetry, both when the page opens and after each
  // successful resend.
  _resendButton->SetEnabled(false);
  _wait.Start(*_resendLabel, {.End = nextRetry,
                              .Text = [](int seconds) {
                                return Strings::resend_code_in.Format(LocalizedValue::TimeLeft(seconds));
                              },
                              .OnEnd = [this] {
                                _resendButton->SetEnabled(true);
                                _resendLabel->SetText(Strings::resend_code);
                              }});
}

void UIVerifyPhoneNumber::Resend() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto answer = co_await AskForCode(_flow, _phoneNumber);
    if (!answer) co_return;
    const auto [status, nextRetry] = *answer;
    // Anything but Sent, throttling included, only shows an error; the countdown is not started
    // again and the button stays as it was.
    if (status != SendStatus::Sent) co_return Notify(Toast::Error(Strings::error_sending_code));
    _flow->Tracker->SetStep("VerificationCodeResent");
    if (!IsDisposed()) WaitUntil(nextRetry);
    ExecuteCommand(ShowConfirmationToast{Strings::code_sent});
  });
}

void UIVerifyPhoneNumber::Use(std::string code) {
  RunAsync([this, code](Ref<AsyncContext>) -> Task<> {
    bool isRight = false;
    // Empties the code field for another try when the attempt ends without success, also if
    // UseCode throws something not caught below. It reads isRight by reference, so that must be
    // declared first.
    const Connection tryAgain([&] {
      if (IsDisposed() || isRight) return;
      Schedule([this] { _codeField->Reset(); }).Keep();
    });
    try {
      isRight = co_await _flow->UseCode(_phoneNumber, code);
    } catch (const AddRegistrationException&) {
      // The code was right, but the number could not be added to this account. Counting it as
      // right prevents both the error and the reset, and the next page can offer to sign in with
      // the same number and code.
      isRight = true;
      Push(UIPhoneAlreadyInUse::Instantiate(LoginCredentials::Phone(_phoneNumber, code), _flow->GiveUp));
    }
    if (!IsDisposed()) _errorContainer->SetDisplay(!isRight && _flow->SaysWhyNot);
  });
}

Ref<UIPhoneAlreadyInUse> UIPhoneAlreadyInUse::Instantiate(LoginCredentials credentials, std::function<void()> giveUp) {
  auto page = UIView::Instantiate<UIPhoneAlreadyInUse>();
  page->_description->SetText(Strings::this_number_is_already_linked);
  // Shared, so that the press handler and the signal refer to one set of credentials without
  // copying it.
  auto login = std::make_shared<const LoginCredentials>(std::move(credentials));
  BindPress(*page->_loginButton, [login] { Signal::Dispatch(Signals::SwitchAccount{login}); });
  BindPress(*page->_okButton, std::move(giveUp));
  return page;
}

// --- The country

void UIPhoneCountryPicker::Bind() {
  const auto language = Localization::Culture::Current().LanguageCode();
  for (auto& country : PhoneNumbersManager::GetCountries()) {
    auto name = PhoneNumbersManager::GetCountryName(country.Region, language);
    // Countries without a name in the current language are left out of the list.
    if (name && !name->empty()) _countries.push_back({*name, fmt::format("+{}", country.Code), country});
  }
  // Sorted once by the rules of the current culture; Filter copies in this order, so results stay
  // sorted.
  std::ranges::sort(_countries, [](auto& one, auto& other) {
    return Localization::Culture::Current().IsBefore(one.Name, other.Name);
  });
  _countryCells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIPhoneCountryCell>(); },
      [this](UIView& cell, int index) {
        // The index counts in the filtered list, so the number of cells must match its size
        // whenever cells are shown.
        auto& [name, code, country] = _filteredCountries[index];
        // Keeps its own copy of the country, because the next search empties the list to which the
        // reference points.
        static_cast<UIPhoneCountryCell&>(cell).Show(name, code, [this, country] {
          // Calls a copy, so that the function lives on even if the member is cleared by
          // ForgetCallbacks during the call.
          if (const auto tell = OnCountrySelected) tell(country);
          ClosePopupOrNavigateBack(*this);
        });
      }));
  // Reads the field when the debouncer fires and not when a key is pressed, so the filter uses the
  // latest text.
  _searching.OnReady = [this] { Filter(_search->Value()); };
  _search->RegisterCallback<Engine::StringChangeEvent>([this] { _searching.Start(); }).Keep();
  Filter("");
}

void UIPhoneCountryPicker::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (IsKeyboardAtHand()) _search->Focus();
}

void UIPhoneCountryPicker::Filter(const std::string& query) {
  const auto wanted = ToSearchText(query);
  // The list and its cells change within one update, since cells are filled by index from
  // _filteredCountries. The old cells go before the list is emptied, and new ones are added once
  // it is full.
  _countryCells->Collection()->PerformUpdates([&] {
    _countryCells->RemoveAllCells();
    _filteredCountries.clear();
    std::ranges::copy_if(_countries, std::back_inserter(_filteredCountries), [&](auto& entry) {
      // Finds countries by name or by calling code, anywhere in the text: 44 matches "+44" and
      // also "+244".
      return ToSearchText(entry.Name).contains(wanted) || entry.Code.contains(wanted);
    });
    _countryCells->AddCells(static_cast<int>(_filteredCountries.size()));
  });
  _countryCells->Collection()->ScrollToBeginning(0);
}

void UIPhoneCountryPicker::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // The callback captures the number page, so it is let go here together with those of the base
  // class.
  OnCountrySelected = nullptr;
}

// Runs again when the list reuses a cell for another country, so everything that depends on the
// country has to be set here.
void UIPhoneCountryCell::Show(const std::string& name, const std::string& code, std::function<void()> onPressed) {
  _countryName->SetPrelocalizedText(name);
  _countryCode->SetPrelocalizedText(code);
  BindPress(*this, std::move(onPressed), {.effect = PressEffect::Highlight});
}

}  // namespace Vaziza::UI
