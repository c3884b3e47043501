#pragma once
#include "screens/settings/UISettingsView.h"
#include "social/AccountManager.h"
#include "ui/fields/TypedRequest.h"

namespace Vaziza {
class RegistrationStatus;
}

// How one gets into the account, and what it is called.
namespace Vaziza::UI {

Ref<const RegistrationStatus> Registration();  // how the user can sign in; none while nobody is there
bool IsEmailVerificationEnabled();  // an experiment
bool IsEmail(std::string_view text);
bool IsPassword(std::string_view text);  // good enough for a new one

class UIAccountManagementSettings final : public UISettingsView {
  VIEW(UIAccountManagementSettings)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void UpdateUI();

  BIND(UISettingButton, _emailButton);
  BIND(UISettingButton, _passwordButton);
  BIND(UISettingButton, _safetyLockButton);
};

// While addresses are being verified, what was changed is saved with leaving the page.
class UIEmailSettings final : public UISettingsView {
  VIEW(UIEmailSettings)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  bool IsVerified() const;
  bool IsValid() const;
  bool CanSave() const;
  int CooldownSeconds() const;  // until another message may be sent
  void UpdateUI();
  void Save();
  void SendVerificationEmail();
  void Leave();

  BIND(UITextField, _emailInput);
  BIND(UITextField, _repeatEmailInput);
  BIND(VisualElement, _emailCaptionContainer);
  BIND(UILabel, _emailCaption);
  BIND(VisualElement, _marketingOptInContainer);
  BIND(UISettingToggle, _marketingOptInToggle);
  BIND(UILabel, _sendVerificationEmailCaption);
  BIND(UIButton, _sendVerificationEmailButton);
  BIND(UILabel, _sendVerificationEmailLabel);
  UIButton* _nextButton = nullptr;  // none while addresses are being verified
};

class UIUsernameChange final : public UISettingsView {
  VIEW(UIUsernameChange)

 protected:
  void Bind() override;

 private:
  enum class State { FirstTime, BackToReserved, Paid };

  State CurrentState() const;
  std::string ChangeText() const;
  std::string Objection(ChangeUsernameResponseCodeType answer) const;  // none: the name can be had
  void Load(std::string wanted = {});  // a name that the user may have by now
  void Check(const std::string& name);
  void ShowVerdict(const std::string& objection);
  void Change();
  static void ShowChanged();

  BIND(UILabel, _descriptionText);
  BIND(UILabel, _noteText);
  BIND(VisualElement, _changeValidation);
  BIND(VisualElement, _changeValidationIcon);
  BIND(UILabel, _changeValidationText);
  BIND(UITextField, _newUsernameInput);
  BIND(UIButton, _changeUsernameButton);
  BIND(UILabel, _buttonChangePrice);
  ChangeUsernameInfo _info;
  TypedRequest<CheckUsernameResult> _check{*this};
};

// The first password of an account, or another one after the current one.
class UIChangePassword final : public UISettingsView {
  VIEW(UIChangePassword)

 protected:
  void Bind() override;

 private:
  enum class State { SetPassword, EnterCurrentPassword, UpdatePassword };

  void Render(State state);
  void Continue();

  BIND(UILabel, _title);
  BIND(UILabel, _description);
  BIND(UITextField, _passwordInput);
  BIND(UIButton, _forgotPasswordButton);
  UIButton* _nextButton = nullptr;
  State _state{};
  std::string _originalPassword;
  int _numberOfPasswordSetTries = 0;
};

class UIForgotPassword final : public UISettingsView {
  VIEW(UIForgotPassword)

 public:
  void SetUsername(const std::string& name);

 protected:
  void Bind() override;

 private:
  void Send();

  BIND(UITextField, _username);
  BIND(UIButton, _send);
};

}  // namespace Vaziza::UI
