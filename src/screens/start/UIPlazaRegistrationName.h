#pragma once
#include "screens/start/NameVerdict.h"
#include "screens/start/RegistrationFlow.h"
#include "social/NameValidators.h"
#include "ui/fields/TypedRequest.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UITextField;

// Asks for a name, which stands in a speech bubble of whoever it is for, and says whether it will do.
class UIPlazaNamePage : public UINavigationView {
  VIEW(UIPlazaNamePage)

 protected:
  void SetUp(RegistrationFlow flow) { _flow = std::move(flow); }
  const RegistrationFlow& Flow() const { return _flow; }
  int Attempts() const { return _changeAttempts; }  // that came to nothing

  virtual std::string& Name() { return _flow.Account->Name; }
  virtual std::string Correct(std::string typed) const { return typed; }
  virtual std::string FindError(const std::string& /*name*/) const { return {}; }  // before the servers are asked
  virtual Task<NameVerdict> CheckAsync(std::string /*name*/) { co_return NameVerdict(); }
  virtual void GoOn() {}

  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void OnNameUpdated(const std::string& typed);
  void Present(const NameVerdict& verdict);
  void ShowState(std::optional<bool> isGood, const std::string& text);
  void Next();

  BIND(VisualElement, _form);
  BIND(UITextField, _name);
  BIND(UIButton, _nextButton);
  BIND(UILabel, _statusLabel);
  BIND(VisualElement, _textsContainer);
  BIND(VisualElement, _suggestedContainer);

  RegistrationFlow _flow;
  TypedRequest<NameVerdict> _check{*this, 400};
  int _changeAttempts = 0;
  bool _isUntouched = true;
  bool _isDone = false;  // whoever typed wants to go on, as soon as it is known that the name is good
};

// By which one is found. Nobody else has it.
class UIPlazaRegistrationName final : public UIPlazaNamePage {
  VIEW(UIPlazaRegistrationName)

 public:
  static Ref<UIPlazaRegistrationName> Instantiate(RegistrationFlow flow);

 private:
  std::string Correct(std::string typed) const override { return UserNameValidator::Correct(typed); }
  std::string FindError(const std::string& name) const override { return UserNameValidator::FindError(name); }
  Task<NameVerdict> CheckAsync(std::string name) override;
  void GoOn() override;
};

// That others see.
class UIPlazaRegistrationDisplayName final : public UIPlazaNamePage {
  VIEW(UIPlazaRegistrationDisplayName)

 public:
  static Ref<UIPlazaRegistrationDisplayName> Instantiate(RegistrationFlow flow);

 private:
  std::string& Name() override { return Flow().Account->DisplayName; }
  std::string FindError(const std::string& name) const override { return DisplayNameValidator::FindError(name); }
  Task<NameVerdict> CheckAsync(std::string name) override { return JudgeDisplayName(std::move(name)); }
  void GoOn() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

  bool _continuedFlow = false;
};

}  // namespace Vaziza::UI
