/*
 * Signs in somebody who already has an account. When a device id is stored, the page first asks
 * for the accounts known on this device and offers them as a list; with none, no answer in time or
 * a key press, the form for name and password takes its place. Password, device account and social
 * login each hand credentials to SignIn, while the phone pages call SignInAsync directly. There
 * the game is loaded, and a session signal decides whether the login succeeded. _isFormKept keeps
 * a late list from replacing the form.
 */
#include "screens/start/UILogin.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "app/UIApplication.h"
#include "base/Text.h"
#include "core/signals/AppSignals.h"
#include "device/Screen.h"
#include "device/Settings.h"
#include "engine/ui/Panel.h"
#include "l10n/strings/screens/start.h"
#include "net/LoginTypes.h"
#include "net/NetworkExceptions.h"
#include "net/RemoteEnvironment.h"
#include "screens/main/GameApplication.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/PhoneSettings.h"
#include "screens/start/UISocialLogin.h"
#include "social/Registration.h"
#include "social/User.h"
#include "ui/KeyboardFocus.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UILogin, UINavigationView)
VIEW_CLASS(UIDeviceLoginCell, UIView)

using fbs::networking::http::AnyLoginType;

void UILogin::Bind() {
  SetReportToAnalytics(true);
  _deviceLogin->SetDisplay(false);
  _username->SetValueWithoutNotify(Settings::LoginUsername.Get().value_or(""));
  for (auto* field : {&*_username, &*_password}) {
    field->DisableAutocorrection = true;
    field->ShowPlaceholderOnEmptyFocus = true;  // one of them has the keyboard from the start
    field->RegisterCallback<Engine::StringChangeEvent>([this](auto&) { UpdateLogin(); }).Keep();
    field->RegisterCallback<ReturnEvent>([this](auto&) {
      // Return moves on to the password while that is empty. With a password but no name,
      // SignInWithPassword finds the button disabled and does nothing.
      if (_password->Value().empty()) _password->Focus();
      else SignInWithPassword();
    }).Keep();
  }
  _password->TouchKeyboardType = NativeKeyboardType::Password;
  // The name was filled in without a change event, so the button's first state has to be worked
  // out here.
  UpdateLogin();
  BindPress(*_login, [this] { SignInWithPassword(); });
  BindPress(*_forgot, [this] {
    auto* stack = NavigationController();
    if (!stack) return;
    const auto page = Instantiate<UIForgotPassword>();
    page->SetUsername(_username->Value());
    stack->Push(page);
  });
  BindPress(*_createAccountButton, [this] { GoBack(); });
  BindPress(*_createAccountDeviceLoginButton, [this] { GoBack(); });
  BindPress(*_logIntoAnotherAccountButton, [this] {
    ShowDeviceAccounts(false);
    CloseOverride = [this] {  // the way back leads to those one could choose from
      CloseOverride = nullptr;
      Screen::Blur(nullptr, true);
      ShowDeviceAccounts(true);
    };
  });
  // A choice of one is none, so the button needs at least two environments.
  _environments->SetDisplay(GameApplication::Instance() && GameApplication::Instance()->RemoteEnvironments().size() > 1);
  BindPress(*_environments, [this] { OpenEnvironments(); });

  _socialLogin->OnSuccess = [this](auto credentials) { SignIn(std::move(credentials)); };
  _socialLogin->OnPhone = [this] {
    if (auto* stack = NavigationController()) {
      stack->Push(ProvePhoneNumber("Login", [this](auto credentials) { return SignInAsync(std::move(credentials)); }));
    }
  };
}

void UILogin::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(KeepWritingIn(*this, [this] {  // whoever has read what was wrong goes on
    // Focus goes to the first gap: the name if it is empty, else the password, and to nothing
    // while a login is running.
    return IsRunningAsync() ? nullptr : _username->Value().empty() ? &*_username : &*_password;
  }));
  // The accounts are asked for once per page, not on each display, and not at all without a device
  // id.
  if (_knownAccounts || Settings::DeviceId.Get().value_or("").empty()) return;
  _regularLogin->SetDisplay(false);  // nobody begins to type into what goes again, nor waits for it long
  auto keepForm = [this] {
    // Once a first account is in the list, neither the timer nor a key takes the list away.
    if (_isFormKept || _deviceAccountList->ChildCount() > 0) return;
    _isFormKept = true;
    ShowDeviceAccounts(false);
  };
  Schedule(keepForm, {.delay = 1.5}).Keep();
  // Who takes to the keyboard doesn't want to choose, and Tab has to find the fields.
  WhileDisplayed(GetPanel()->VisualTree()->RegisterCallback<Engine::KeyDownEvent>(keepForm));
  _knownAccounts = Async::Run([this, self = Share()] { return LoadDeviceAccounts(); });
}

void UILogin::OnDispose() {
  AsyncContext::Cancel(_knownAccounts);
  UINavigationView::OnDispose();
}

// Without an answer there is still the other way.
Task<> UILogin::LoadDeviceAccounts() {
  // Runs on every way out of the coroutine, errors included, so that a page still open isn't left
  // with both the list and the form hidden.
  const Connection show([this] {
    if (!IsDisposed() && !_isFormKept && _deviceAccountList->ChildCount() == 0) ShowDeviceAccounts(false);
  });
  try {
    std::set<std::string> shown;
    bool hasMore = true;
    for (uint32_t page = 0; hasMore; ++page) {
      const auto known = co_await Async::Wait(GetLocalUsersAsync(page));
      const auto before = shown.size();
      for (auto& user : known.Users) {
        if (shown.insert(user->Id).second) AddDeviceAccount(user);
      }
      // Only the first page chooses between list and form; later pages just add cells. After
      // _isFormKept the cells are still added, but the form stays.
      if (page == 0 && !_isFormKept) ShowDeviceAccounts(!known.Users.empty());
      // A page that brings no new id ends the loop, whatever HasMore says: if page 0 gave 3 ids
      // and page 1 repeats them, the size stays 3 and page 2 isn't asked for.
      hasMore = known.HasMore && shown.size() > before;
    }
  } catch (const HttpException&) {
  } catch (const ConnectionErrorException&) {
  }
}

void UILogin::AddDeviceAccount(const Ref<User>& user) {
  auto cell = Instantiate<UIDeviceLoginCell>();
  cell->Show(user, [this, id = user->Id, name = user->Name] {
    Settings::LoginUsername.Set(name);
    LoginCredentials credentials;
    credentials.LoginType = AnyLoginType::LoginDeviceId;
    credentials.AccessToken = Settings::DeviceId.Get().value_or("");
    credentials.UserId = id;
    SignIn(std::move(credentials));
  });
  _deviceAccountList->Add(cell);
}

void UILogin::ShowDeviceAccounts(bool show) {
  _deviceLogin->SetDisplay(show);
  _regularLogin->SetDisplay(!show);
  NavigationItem().SetTitle(show ? std::string(Strings::pick_account_to_log_in) : std::string());
}

void UILogin::UpdateLogin() { _login->SetEnabled(!_username->Value().empty() && !_password->Value().empty()); }

void UILogin::GoBack() {
  if (auto* stack = NavigationController()) stack->Pop();
}

// For those who work on the client. The choice lasts until the program ends.
void UILogin::OpenEnvironments() {
  UIGenericMenu::Configuration menu{.ClassName = "registration-environments",
                                    .Icon = UIGenericMenu::IconType::Alert,
                                    .Content = UILabel::PreLocalized("Select Environment")};
  for (auto& environment : GameApplication::Instance()->RemoteEnvironments()) {
    const bool isCurrent = environment->Name() == Settings::RemoteEnvironment.Get();
    menu.Buttons.push_back(
        {.Type = isCurrent ? UIGenericMenu::ButtonType::Primary25 : UIGenericMenu::ButtonType::Primary,
         .Text = environment->Name(),
         .Callback = [name = environment->Name()] {
           Settings::RemoteEnvironment.Set(name);
           UIApplication::Restart();
         }});
  }
  menu.Buttons.push_back(UIGenericMenu::Button::Cancel());
  UIGenericMenu::Open(std::move(menu));
}

void UILogin::SignInWithPassword() {
  // The Return key gets here without the button, so the button's state is checked again.
  if (!_login->EnabledSelf()) return;
  Settings::LoginUsername.Set(_username->Value());
  LoginCredentials credentials;
  credentials.LoginType = AnyLoginType::LoginPassword;
  // Only the name is trimmed; blanks may belong to a password.
  credentials.Username = std::string(Trim(_username->Value()));
  credentials.Password = _password->Value();
  SignIn(std::move(credentials));
}

void UILogin::SignIn(LoginCredentials credentials) {
  // A second press while one login runs is dropped, not queued.
  if (IsRunningAsync()) return;
  RunAsync([this, credentials = std::move(credentials)](Ref<AsyncContext>) -> Task<> {
    co_await SignInAsync(credentials);
  }, {.modal = false});  // the loading screen covers it, and has a sign and a way out of its own
}

// The application says what went wrong.
Task<bool> UILogin::SignInAsync(LoginCredentials credentials) {
  Screen::Blur(nullptr, true);
  TaskSource<bool> outcome;
  // Both listeners are in place before LoadGame, so a signal sent during that call isn't missed.
  // They refer to outcome and are declared after it, so they are gone before it is.
  const auto begin = Signal::AddListener<Signals::SessionBegin>([&](auto&) { outcome.Finish(true); });
  const auto end = Signal::AddListener<Signals::SessionEnd>([&](auto&) { outcome.Finish(false); });
  // Read before the credentials are moved away.
  const auto method = GetInfo(credentials.LoginType).AnalyticsLoginMethod;
  GameApplication::Instance()->LoadGame(std::move(credentials));
  bool isIn = false;
  try {
    isIn = co_await Async::Wait(outcome.GetTask());
  } catch (const OperationCancelled&) {
    // Cancelled before either signal came, the load would go on unwatched, so the application is
    // sent back to registration. With an outcome already there it is left as it is.
    if (!outcome.IsSettled()) GameApplication::Instance()->OpenRegistration();  // or they would be in all the same
    throw;
  }
  Analytics::Log(Analytics::RegistrationLoggedIn{.success = isIn, .method = method});
  co_return isIn;
}

void UIDeviceLoginCell::Show(const Ref<User>& user, std::function<void()> onLogIn) {
  _userThumbnail->Load(user);
  _userName->SetPrelocalizedText(user->Name);
  BindPress(*_loginButton, std::move(onLogIn));
}

}  // namespace Vaziza::UI
