#pragma once
#include "net/LoginCredentials.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UIButton;
class UIScrollView;
class UISocialLogin;
class UILabel;
class UITextField;
class UIUserThumbnail;

// The way in for those who have an account: who was here before, a name with its password, a telephone, or an account
// elsewhere.
class UILogin final : public UINavigationView {
  VIEW(UILogin)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  Task<> LoadDeviceAccounts();
  void AddDeviceAccount(const Ref<User>& user);
  void ShowDeviceAccounts(bool show);
  void SignInWithPassword();
  void SignIn(LoginCredentials credentials);
  Task<bool> SignInAsync(LoginCredentials credentials);
  void UpdateLogin();
  void GoBack();
  void OpenEnvironments();

  BIND(UIScrollView, _regularLogin);
  BIND(UITextField, _username);
  BIND(UITextField, _password);
  BIND(UIButton, _login);
  BIND(UIButton, _forgot);
  BIND(UISocialLogin, _socialLogin);
  BIND(UIButton, _createAccountButton);
  BIND(UIButton, _environments);
  BIND(VisualElement, _deviceLogin);
  BIND(VisualElement, _deviceAccountList);
  BIND(UIButton, _logIntoAnotherAccountButton);
  BIND(UIButton, _createAccountDeviceLoginButton);
  Ref<AsyncContext> _knownAccounts;  // on their way
  bool _isFormKept = false;          // they came too late
};

// Somebody who was here before.
class UIDeviceLoginCell final : public UIView {
  VIEW(UIDeviceLoginCell)

 public:
  void Show(const Ref<User>& user, std::function<void()> onLogIn);

 private:
  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UILabel, _userName);
  BIND(UIButton, _loginButton);
};

}  // namespace Vaziza::UI
