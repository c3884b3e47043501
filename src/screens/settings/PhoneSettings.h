#pragma once
#include "core/PhoneNumberCountry.h"
#include "core/Timers.h"
#include "l10n/LocalizedString.h"
#include "net/LoginCredentials.h"
#include "screens/settings/UISettingsView.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/texts/Countdown.h"

namespace Vaziza {
struct VerificationCode;

namespace Analytics {
class FlowTracker;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UIOneTimeCodeField;
class UISwitchToggle;

// Somebody shows that a telephone is theirs: a page for its number, another for the code that is sent there.
struct PhoneFlow {
  LocalizedString Description;
  bool AsksForConsent = false;  // to be sent offers
  std::function<Task<VerificationCode>(std::string phoneNumber)> SendCode;
  std::function<Task<bool>(std::string phoneNumber, std::string code)> UseCode;  // false: it is wrong
  bool SaysWhyNot = true;       // otherwise whoever uses it has said so
  std::function<void()> GiveUp{};
  Ref<Analytics::FlowTracker> Tracker;
};

// What connects it to an account.
struct VerifiedPhoneNumber {
  std::string PhoneNumber{}, AccessToken{}, VerificationCode{};
};

// The pages of a flow that connects a telephone to the account. At its end the page that opened it has to show itself
// again, with or without a new number.
Ref<UIView> LinkPhoneNumber(std::string source, LocalizedString description, std::function<void(bool isLinked)> onEnd);
// For those who connect it later.
Ref<UIView> VerifyPhoneNumber(std::string source, LocalizedString description,
                              std::function<void(VerifiedPhoneNumber)> onEnd);
// One that ends with what the servers accept in place of a password.
Ref<UIView> ProvePhoneNumber(std::string source, std::function<Task<bool>(LoginCredentials)> use);

class UILinkPhoneNumberSettings final : public UISettingsView {
  VIEW(UILinkPhoneNumberSettings)

 public:
  static Ref<UILinkPhoneNumberSettings> Instantiate(Ref<const PhoneFlow> flow);

 protected:
  void Bind() override;

 private:
  bool IsValid() const;
  void Select(PhoneNumberCountry country);
  void ChooseCountry();
  void Check();
  void OnRejected(const std::string& text);
  void ShowError(LocalizedString text);  // none: there is none
  void UpdateNext();
  void SendCode();

  BIND(UILabel, _descriptionLabel);
  BIND(VisualElement, _countryButton);
  BIND(UILabel, _countryLabel);
  BIND(UITextField, _phoneField);
  BIND(VisualElement, _error);
  BIND(UILabel, _errorLabel);
  BIND(VisualElement, _consent);
  BIND(UILabel, _optInDescriptionLabel);
  BIND(UISwitchToggle, _optInToggle);
  BIND(UIButton, _nextButton);
  Ref<const PhoneFlow> _flow;
  PhoneNumberCountry _selected;
  bool _showNext = false;
  std::string _unanswered;  // the number to which a code was asked for without an answer: perhaps it is there
  Countdown _wait;
};

class UIVerifyPhoneNumber final : public UISettingsView {
  VIEW(UIVerifyPhoneNumber)

 public:
  static Ref<UIVerifyPhoneNumber> Instantiate(Ref<const PhoneFlow> flow, std::string phoneNumber,
                                              Clock::Utc nextRetry);

 private:
  void WaitUntil(Clock::Utc nextRetry);
  void Resend();
  void Use(std::string code);

  BIND(UILabel, _titleLabel);
  BIND(UIOneTimeCodeField, _codeField);
  BIND(VisualElement, _errorContainer);
  BIND(UIButton, _resendButton);
  BIND(UILabel, _resendLabel);
  Ref<const PhoneFlow> _flow;
  std::string _phoneNumber;
  Countdown _wait;
};

// Another account has that number: its user may sign in to it.
class UIPhoneAlreadyInUse final : public UISettingsView {
  VIEW(UIPhoneAlreadyInUse)

 public:
  static Ref<UIPhoneAlreadyInUse> Instantiate(LoginCredentials credentials, std::function<void()> giveUp);

 private:
  BIND(UILabel, _description);
  BIND(UIButton, _loginButton);
  BIND(UIButton, _okButton);
};

class UIPhoneCountryPicker final : public UIView {
  VIEW(UIPhoneCountryPicker)

 public:
  std::function<void(PhoneNumberCountry)> OnCountrySelected;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  struct Entry {
    std::string Name, Code;
    PhoneNumberCountry Country;
  };
  void Filter(const std::string& query);

  BIND(UITextField, _search);
  BIND(UICollectionCells, _countryCells);
  std::vector<Entry> _countries, _filteredCountries;
  CallsDebouncer _searching{0.3f};
};

class UIPhoneCountryCell final : public UIRecyclableCell {
  VIEW(UIPhoneCountryCell)

 public:
  void Show(const std::string& name, const std::string& code, std::function<void()> onPressed);

 private:
  BIND(UILabel, _countryName);
  BIND(UILabel, _countryCode);
};

}  // namespace Vaziza::UI
