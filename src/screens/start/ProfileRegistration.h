#pragma once
#include "l10n/LocalizedString.h"
#include "screens/settings/PhoneSettings.h"
#include "screens/start/NameVerdict.h"
#include "ui/fields/TypedRequest.h"

namespace Vaziza::UI {

class UISocialLogin;

// What somebody without a way to sign in again has chosen so far. Each page has a copy.
struct RegistrationData {
  std::string Email{}, Password{}, Username{}, DisplayName{};
  std::optional<fbs::networking::http::AnyLoginType> Service{};  // whose token is there
  std::string Token{};
  std::optional<VerifiedPhoneNumber> PhoneNumber{};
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

// Leads there, on pages of one's own: <UISecureYourAccount name="_secureYourAccount"/>
class UISecureYourAccount final : public UIView {
  VIEW(UISecureYourAccount)

 protected:
  void Bind() override;
};

// One question of it, with one field.
class UIProfileRegistrationStep final : public UISettingsView {
  VIEW(UIProfileRegistrationStep)

 public:
  struct Question {
    LocalizedString Title{};
    std::string Text{}, Answer{};
    bool IsPassword = false, CorrectsName = false;
    std::function<bool(const std::string&)> IsGood{};           // at once
    std::function<std::string(const std::string&)> FindError{};  // likewise, but says why not; empty: it is good
    std::function<Task<NameVerdict>(std::string)> CheckAsync{};  // what the servers say
    std::function<void(UIProfileRegistrationStep&, std::string)> OnNext;
    std::function<void(UIProfileRegistrationStep&)> OnGivenUp{};  // who is here has gone back
  };
  static Ref<UIProfileRegistrationStep> Instantiate(Question question);
  using UISettingsView::Push;
  int Rejections() const { return _rejections; }  // by the servers

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Check(const std::string& text);
  void ShowState(std::optional<bool> isGood, const std::string& text = {});

  BIND(UILabel, _title);
  BIND(UILabel, _text);
  BIND(UITextField, _field);
  BIND(VisualElement, _state);
  BIND(UILabel, _stateLabel);
  BIND(VisualElement, _suggestedContainer);
  BIND(UIButton, _nextButton);
  Question _question;
  TypedRequest<NameVerdict> _check{*this};
  int _rejections = 0;
  bool _hasContinued = false;
};

}  // namespace Vaziza::UI
