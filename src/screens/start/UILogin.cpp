#include "screens/start/UILogin.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "app/Settings.h"
#include "app/UIApplication.h"
#include "base/Text.h"
#include "net/LoginTypes.h"
#include "net/NetworkExceptions.h"
#include "screens/main/GameApplication.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/PhoneSettings.h"
#include "screens/start/UISocialLogin.h"
#include "social/Registration.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UILogin, UINavigationView)
VIEW_CLASS(UIDeviceLoginCell, UIView)

using fbs::networking::http::AnyLoginType;

void UILogin::Bind() {
  _deviceLogin->SetDisplay(false);
  _username->SetValueWithoutNotify(Settings::LoginUsername.Get().value_or(""));
  for (auto* field : {&*_username, &*_password}) {
    field->DisableAutocorrection = true;
    field->RegisterCallback<Engine::StringChangeEvent>([this](auto&) { UpdateLogin(); }).Keep();
    field->RegisterCallback<ReturnEvent>([this](auto&) { SignInWithPassword(); }).Keep();
  }
  _password->TouchKeyboardType = NativeKeyboardType::Password;
  UpdateLogin();
  BindPress(*_login, [this] { SignInWithPassword(); });
  BindPress(*_forgot, [this] {
    if (auto* stack = NavigationController()) stack->Push(Instantiate<UIForgotPassword>());
  });
  BindPress(*_createAccountButton, [this] { GoBack(); });
  BindPress(*_createAccountDeviceLoginButton, [this] { GoBack(); });
  BindPress(*_logIntoAnotherAccountButton, [this] { ShowDeviceAccounts({}); });

  _socialLogin->OnSuccess = [this](auto credentials) { SignIn(std::move(credentials)); };
  _socialLogin->OnPhone = [this] {
    if (auto* stack = NavigationController()) {
      stack->Push(ProvePhoneNumber("Login", [this](auto credentials) { return SignInAsync(std::move(credentials)); }));
    }
  };
}

void UILogin::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (std::exchange(_hasAsked, true) || Settings::DeviceId.Get().value_or("").empty()) return;
  _regularLogin->SetDisplay(false);  // nobody begins to type into what goes again
  Async::Run([self = Weak<UIView>(std::static_pointer_cast<UIView>(Share()))]() -> Task<> {
    LocalUsers known;
    try {
      known = co_await GetLocalUsersAsync(0);
    } catch (const HttpException&) {
    } catch (const ConnectionErrorException&) {
    }
    auto page = std::dynamic_pointer_cast<UILogin>(self.lock());
    if (page && !page->IsDisposed()) page->ShowDeviceAccounts(known.Users);
  });
}

void UILogin::ShowDeviceAccounts(const std::vector<Ref<User>>& users) {
  ClearAndDisposeChildren(*_deviceAccountList);
  for (auto& user : users) {
    auto cell = Instantiate<UIDeviceLoginCell>();
    cell->Show(user, [this, id = user->Id] {
      LoginCredentials credentials;
      credentials.LoginType = AnyLoginType::LoginDeviceId;
      credentials.AccessToken = Settings::DeviceId.Get().value_or("");
      credentials.UserId = id;
      SignIn(std::move(credentials));
    });
    _deviceAccountList->Add(cell);
  }
  _deviceLogin->SetDisplay(!users.empty());
  _regularLogin->SetDisplay(users.empty());
  NavigationItem().SetTitle(users.empty() ? std::string() : std::string(Strings::pick_account_to_log_in));
}

void UILogin::UpdateLogin() { _login->SetEnabled(!_username->Value().empty() && !_password->Value().empty()); }

void UILogin::GoBack() {
  if (auto* stack = NavigationController()) stack->Pop();
}

void UILogin::SignInWithPassword() {
  if (!_login->EnabledSelf()) return;
  Settings::LoginUsername.Set(_username->Value());
  LoginCredentials credentials;
  credentials.LoginType = AnyLoginType::LoginPassword;
  credentials.Username = std::string(Trim(_username->Value()));
  credentials.Password = _password->Value();
  SignIn(std::move(credentials));
}

void UILogin::SignIn(LoginCredentials credentials) {
  if (IsRunningAsync()) return;
  RunAsync([this, credentials = std::move(credentials)](Ref<AsyncContext>) { return SignInAsync(credentials); });
}

// The application says what went wrong.
Task<> UILogin::SignInAsync(LoginCredentials credentials) {
  UIApplication::Blur(nullptr, true);
  TaskSource<bool> outcome;
  const auto begin = Signal::AddListener<Signals::SessionBegin>([&](auto&) { outcome.Finish(true); });
  const auto end = Signal::AddListener<Signals::SessionEnd>([&](auto&) { outcome.Finish(false); });
  const auto method = GetInfo(credentials.LoginType).AnalyticsLoginMethod;
  GameApplication::Instance()->LoadGame(std::move(credentials));
  const bool isIn = co_await Async::Wait(outcome.GetTask());
  Analytics::Log(Analytics::RegistrationLoggedIn{.success = isIn, .method = method});
}

void UIDeviceLoginCell::Show(const Ref<User>& user, std::function<void()> onLogIn) {
  _userThumbnail->Load(user);
  _userName->SetPrelocalizedText(user->Name);
  BindPress(*_loginButton, std::move(onLogIn));
}

}  // namespace Vaziza::UI
