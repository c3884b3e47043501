#pragma once
#include "net/LoginCredentials.h"
#include "screens/settings/UISettingsView.h"
#include "social/AccountDeletion.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

// Three steps: to show who one is, to begin, and to wait, when one may still change one's mind.
class UIDeleteAccountSettings final : public UISettingsView {
  VIEW(UIDeleteAccountSettings)

 protected:
  void Bind() override;

 private:
  using Step = std::function<Task<AccountDeletion>()>;

  void Load();
  void Do(Step step);
  void ShowCredentials();
  void Cancel();
  void UpdateUI();

  BIND(LoadingIndicator, _loadingIndicator);
  BIND(VisualElement, _failed);
  BIND(VisualElement, _who);
  BIND(VisualElement, _initialContainer);
  BIND(VisualElement, _beginContainer);
  BIND(VisualElement, _inProgressContainer);
  BIND(UILabel, _deletionHasBegunLabel);
  std::optional<AccountDeletion> _deletion;  // none before the servers have answered
  Countdown _countdown;
};

class UIDeleteAccountCredentials final : public UISettingsView {
  VIEW(UIDeleteAccountCredentials)

 public:
  // What the user shows is tried out by `use`, which throws if it is wrong.
  static Ref<UIDeleteAccountCredentials> Instantiate(std::function<Task<>(LoginCredentials)> use);

 private:
  void Try(std::function<Task<LoginCredentials>()> sign);

  BIND(UITextField, _passwordInput);
  BIND(UIButton, _forgotPasswordButton);
  BIND(VisualElement, _socialLogin);
  std::function<Task<>(LoginCredentials)> _use;
};

}  // namespace Vaziza::UI
