#pragma once
#include "screens/settings/UISettingsView.h"

namespace Vaziza::UI {

class UIOneTimeCodeField;
class UISwitchToggle;

class UISafetyLockSettings final : public UISettingsView {
  VIEW(UISafetyLockSettings)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Switch(bool isOn);

  BIND(UISettingToggle, _safetyLockToggle);
  BIND(UILabel, _warningMessage);
};

// The PIN is chosen, or asked for. Only the servers know it.
class UISafetyLockPin final : public UISettingsView {
  VIEW(UISafetyLockPin)

 public:
  enum class State { EnterNewPin, RepeatNewPin, DisablePin, VerifyPin };
  static Ref<UISafetyLockPin> Instantiate(State state);
  static void AskForPin();  // the servers want it, for what the user tried to do

 private:
  void OnPin(std::string pin);
  void AskAgain();
  void ShowChosen();
  void Enable();
  void Continue();
  void AskForReset();
  void Leave();

  BIND(UILabel, _enterPinLabel);
  BIND(UILabel, _hintText);
  BIND(UIOneTimeCodeField, _pinInput);
  BIND(VisualElement, _incorrectPinLabel);
  BIND(VisualElement, _confirmation);
  BIND(UISwitchToggle, _confirmationToggle);
  BIND(UIButton, _confirmationButton);
  BIND(UIButton, _forgotPinButton);
  UIButton* _nextButton = nullptr;
  State _state = State::VerifyPin;
  std::string _pin;
};

}  // namespace Vaziza::UI
