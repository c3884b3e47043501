#pragma once
#include "l10n/LocalizedString.h"
#include "screens/settings/UISettingsView.h"
#include "ui/fields/TypedRequest.h"

namespace Vaziza::UI {

class UISocialLogin;

// What somebody without a way to sign in again has chosen so far. Each page has a copy.
struct RegistrationData {
  std::string Email{}, Password{}, Username{}, DisplayName{};
  std::optional<fbs::networking::http::AnyLoginType> Service{};  // whose token is there
  std::string Token{};
  bool HasPhoneNumber = false;  // connected already
};

// Who has signed up on the plaza makes sure here to get into the account again.
class UIProfileRegistration final : public UISettingsView {
  VIEW(UIProfileRegistration)

 public:
  static void Open();    // over everything
  static void Prompt();  // says why first

 protected:
  void Bind() override;

 private:
  BIND(UIButton, _emailButton);
  BIND(UISocialLogin, _socialLogin);
  BIND(UILabel, _termsAndPrivacy);
};

// One question of it, with one field.
class UIProfileRegistrationStep final : public UISettingsView {
  VIEW(UIProfileRegistrationStep)

 public:
  struct Question {
    LocalizedString Title{};
    std::string Text{}, Answer{};
    bool IsPassword = false, CorrectsName = false;
    std::function<bool(const std::string&)> IsGood;              // at once
    std::function<Task<std::string>(std::string)> CheckAsync{};  // what is wrong with it, or nothing
    std::function<void(UIProfileRegistrationStep&, std::string)> OnNext;
  };
  static Ref<UIProfileRegistrationStep> Instantiate(Question question);
  using UISettingsView::Push;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Check(const std::string& text);
  void ShowState(std::optional<bool> isGood, const std::string& text = {});

  BIND(UILabel, _title);
  BIND(UILabel, _text);
  BIND(UITextField, _field);
  BIND(VisualElement, _state);
  BIND(UILabel, _stateLabel);
  BIND(UIButton, _nextButton);
  Question _question;
  TypedRequest<std::string> _check{*this};
};

}  // namespace Vaziza::UI
