#include "screens/settings/SafetyLock.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "device/Settings.h"
#include "l10n/strings/screens/settings.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/settings/AccountSettings.h"
#include "screens/shared/UIOneTimeCodeField.h"
#include "social/AccountRequests.h"
#include "social/RegistrationStatus.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(UISafetyLockSettings, UISettingsView)
VIEW_CLASS(UISafetyLockPin, UISettingsView)

void UISafetyLockSettings::Bind() {
  OnToggle("_safetyLockToggle", [this](bool isOn) { Switch(isOn); });
}

void UISafetyLockSettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  _safetyLockToggle->SetValueWithoutNotify(Settings::PinEnabled);
  _warningMessage->SetDisplay(!Settings::PinEnabled);
}

// Without an address nobody could help who forgets the PIN.
void UISafetyLockSettings::Switch(bool isOn) {
  const auto registration = Registration();
  if (!isOn || (registration && !registration->Email.value_or("").empty())) {
    return Push(UISafetyLockPin::Instantiate(isOn ? UISafetyLockPin::State::EnterNewPin
                                                  : UISafetyLockPin::State::DisablePin));
  }
  _safetyLockToggle->SetValueWithoutNotify(false);
  UIGenericMenu::Open({.Title = Strings::register_an_email_first,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::register_an_email_first_description),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::got_it}}});
}

// --- The PIN

Ref<UISafetyLockPin> UISafetyLockPin::Instantiate(State state) {
  auto created = UIView::Instantiate<UISafetyLockPin>();
  auto& page = *created;
  page._state = state;
  const bool isNew = state == State::EnterNewPin, disables = state == State::DisablePin;
  page._enterPinLabel->SetText(isNew ? Strings::enter_a_six_digit_pin : Strings::enter_your_pin);
  page._hintText->SetText(isNew ? Strings::some_features_will_require_pin
                                : Strings::enter_your_pin_to_disable_safety_lock);
  page._hintText->SetDisplay(state != State::VerifyPin);
  page._incorrectPinLabel->SetDisplay(false);
  page._confirmation->SetDisplay(false);
  page._confirmationButton->SetDisplay(false);
  page._forgotPinButton->SetDisplay(!isNew);
  page._pinInput->OnComplete = [&page](auto pin) { page.OnPin(std::move(pin)); };
  page._confirmationToggle->AnswerFor(*page._confirmation);
  page._confirmationToggle
      ->RegisterCallback<Engine::BoolChangeEvent>(
          [&page](Engine::BoolChangeEvent& change) { page._confirmationButton->SetEnabled(change.newValue); })
      .Keep();
  BindPress(*page._confirmationButton, [&page] { page.Enable(); });
  BindPress(*page._forgotPinButton, [&page] { page.AskForReset(); });
  if (isNew) return created;
  page._nextButton = &page.AddMainButton(disables ? Strings::save : Strings::next);
  page._nextButton->SetEnabled(false);
  BindPress(*page._nextButton, [&page] { page.Continue(); });
  page._pinInput->RegisterCallback<ReturnEvent>([&page] {
    if (page._nextButton->EnabledInHierarchy()) page.Continue();
  }).Keep();
  return created;
}

// Several requests may have wanted it.
void UISafetyLockPin::AskForPin() {
  static Weak<UIView> s_asking;
  if (auto page = s_asking.lock(); page && !page->IsDisposed()) return;
  auto page = Instantiate(State::VerifyPin);
  s_asking = page;
  ScheduleCommand(OpenModal{.View = page, .CreateNavController = true});
}

void UISafetyLockPin::OnPin(std::string pin) {
  const std::string before = std::exchange(_pin, std::move(pin));
  switch (_state) {
    case State::EnterNewPin: return AskAgain();
    case State::RepeatNewPin:
      if (before == _pin) return ShowChosen();
      _pin = before;
      return _incorrectPinLabel->SetDisplay(true);
    default: _nextButton->SetEnabled(true);
  }
}

void UISafetyLockPin::AskAgain() {
  _state = State::RepeatNewPin;
  _enterPinLabel->SetText(Strings::enter_your_pin_again);
  _hintText->SetDisplay(false);
  _pinInput->StartAnew();
}

void UISafetyLockPin::ShowChosen() {
  _pinInput->SetEnabled(false);
  _pinInput->Q<UITextField>()->Blur();  // what else is typed must not take the place of what is shown
  _incorrectPinLabel->SetDisplay(false);
  _enterPinLabel->SetText(Strings::your_safety_lock_pin_is);
  _confirmation->SetDisplay(true);
  _confirmationButton->SetDisplay(true);
  _confirmationButton->SetEnabled(false);
}

void UISafetyLockPin::Enable() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    if (!co_await EnablePinLockAsync(_pin)) co_return;
    ScheduleCommand(ShowConfirmationToast{Strings::safety_lock_enabled});
    Leave();
  });
}

void UISafetyLockPin::Continue() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const bool disables = _state == State::DisablePin;
    const bool isRight = co_await (disables ? DisablePinLockAsync(_pin) : AuthPinAsync(_pin));
    if (!isRight) {
      Notify(Toast::Error(Strings::incorrect_pin));
      co_return _pinInput->GoOnEditing();
    }
    if (disables) ScheduleCommand(ShowConfirmationToast{Strings::safety_lock_disabled});
    Leave();
  });
}

void UISafetyLockPin::AskForReset() {
  RunAsync([](Ref<AsyncContext>) -> Task<> {
    const bool wantsReset = co_await UIGenericMenu::Confirm(
        {.Title = Strings::forgot_pin,
         .Icon = UIGenericMenu::IconType::Alert,
         .Content = Engine::Make<UILabel>(Strings::forgot_pin_instructions),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::send_email},
                     UIGenericMenu::Button::Cancel()}});
    if (wantsReset && co_await DisableLostPinAsync()) {
      ScheduleCommand(ShowConfirmationToast{Strings::pin_reset_email_sent});
    }
  });
}

void UISafetyLockPin::Leave() {
  if (_state == State::VerifyPin) GoBack();
  else NavigationController()->Reset();
}

}  // namespace Vaziza::UI
