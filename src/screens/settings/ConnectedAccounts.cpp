/*
 * Lists the telephone number and the social services that can lead into the account, and connects
 * or disconnects each on a page of its own. The Services table ties rows to services and drives
 * both the list and ConnectedServices(), while NameAt reads the shared registration status for all
 * of them. A page gets its service in Instantiate, before it is displayed. Connect and Disconnect
 * hand the work on and do not touch the labels: the pages redraw when RegistrationStatusUpdated
 * arrives.
 */
#include "screens/settings/ConnectedAccounts.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "core/Async.h"
#include "core/RichText.h"
#include "core/signals/AppSignals.h"
#include "l10n/strings/screens/settings.h"
#include "net/LoginTypes.h"
#include "net/PhoneNumbersManager.h"
#include "net/SocialAuthManager.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/PhoneSettings.h"
#include "social/RegistrationStatus.h"
#include "ui/QuickPresses.h"

namespace Vaziza::UI {

VIEW_CLASS(UIConnectedAccounts, UISettingsView)
VIEW_CLASS(UIConnectedAccountSettings, UISettingsView)

namespace {

using AnyLoginType = fbs::networking::http::AnyLoginType;

// An empty name is a way in, too.
std::optional<std::string> NameAt(AnyLoginType service) {
  // No status gives no name for each service, so nothing counts as connected while nobody is
  // there.
  const auto status = Registration();
  if (!status) return std::nullopt;
  switch (service) {
    // Formats the number only if there is one; a missing number stays missing and does not become
    // an empty text.
    case AnyLoginType::LoginPhoneNumber: return status->PhoneNumber.transform(PhoneNumbersManager::Format);
    case AnyLoginType::LoginFacebook: return status->FacebookName;
    case AnyLoginType::LoginGoogle: return status->GoogleName;
    case AnyLoginType::LoginApple: return status->AppleName;
    case AnyLoginType::LoginSnapchat: return status->SnapchatName;
    default: return std::nullopt;
  }
}

// The order here is also the order in which ConnectedServices() returns them. The names are those
// of elements in the layout.
constexpr std::pair<std::string_view, AnyLoginType> Services[] = {{"_phoneNumberCell", AnyLoginType::LoginPhoneNumber},
                                                                  {"_facebookCell", AnyLoginType::LoginFacebook},
                                                                  {"_googleCell", AnyLoginType::LoginGoogle},
                                                                  {"_appleCell", AnyLoginType::LoginApple},
                                                                  {"_snapchatCell", AnyLoginType::LoginSnapchat}};

bool IsSupported(AnyLoginType service) {
  auto* social = SocialAuthManager::Instance();
  // Without the manager nothing is ruled out, and all rows stay visible.
  return !social || social->DoesPlatformSupport(service);
}

}  // namespace

std::vector<AnyLoginType> ConnectedServices() {
  std::vector<AnyLoginType> connected;
  for (auto [row, service] : Services) {
    // A service that is connected but not supported on this platform is left out, just as its row
    // is hidden in the list.
    if (NameAt(service) && IsSupported(service)) connected.push_back(service);
  }
  return connected;
}

void UIConnectedAccounts::Bind() {
  for (auto [row, service] : Services) {
    Find<UISettingButton>(row).SetTitle(ServiceName(service));
    Find(row).SetDisplay(IsSupported(service));
    // The service is captured by value, because the loop variable is gone by the time the row is
    // pressed.
    OnPress(row, [this, service] { Push(UIConnectedAccountSettings::Instantiate(service)); });
  }
}

void UIConnectedAccounts::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  auto showNames = [this] {
    for (auto [row, service] : Services) {
      const auto name = NameAt(service).value_or("");
      // Names come from other services, and tags in them would be taken for formatting of the
      // label.
      Find<UISettingButton>(row).SetValue(name.empty() ? Strings::not_connected : RichTextUtils::RemoveAllTags(name));
    }
  };
  ListenWhileDisplayed<Signals::RegistrationStatusUpdated>([showNames](auto&) { showNames(); });
  // The signal brings only later changes, so the present names are shown once directly.
  showNames();
}

// A telephone is no service, and its texts are others.
Ref<UIConnectedAccountSettings> UIConnectedAccountSettings::Instantiate(AnyLoginType service) {
  auto page = UIView::Instantiate<UIConnectedAccountSettings>();
  const bool isPhone = service == AnyLoginType::LoginPhoneNumber;
  const auto name = ServiceName(service);
  const std::string connect = isPhone ? Strings::use_phone_number : Strings::connect_with_service.Format(name);
  page->_service = service;
  page->NavigationItem().SetTitle(isPhone ? name : connect);
  page->_serviceIcon->AddToClassList(fmt::format("icon-{}", GetInfo(service).ServiceClass));
  page->_connectLabel->SetPrelocalizedText(connect);
  // The telephone's text contains the number, which can change while the page is open, so UpdateUI
  // sets it instead.
  if (!isPhone) page->_disconnectLabel->SetText(Strings::disconnect_account, name);
  if (isPhone) page->_privacyLabel->SetText(Strings::other_cannot_see_phone_number);
  if (service == AnyLoginType::LoginFacebook) page->_privacyLabel->SetText(Strings::we_wont_post_anything_to, name);
  // The handlers hold a plain pointer: the buttons belong to the page, and a counted reference in
  // them would keep the page alive through itself. Connect leaves the button enabled while it
  // runs, so a double click has to be caught here, or it would start two sign-ins.
  BindPress(*page->_connectButton, OnceForTwoClicks([page = page.get()] { page->Connect(); }));
  BindPress(*page->_disconnectButton, [page = page.get()] { page->Disconnect(); });
  return page;
}

void UIConnectedAccountSettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RegistrationStatusUpdated>([this](auto&) { UpdateUI(); });
  UpdateUI();
}

void UIConnectedAccountSettings::UpdateUI() {
  // Whether there is a name decides, not what it says: a service that gave an empty one is
  // connected all the same.
  const auto name = NameAt(_service);
  const bool isConnected = name.has_value();
  _serviceStand->EnableInClassList("stand--lit", isConnected);
  _usernameLabel->SetPrelocalizedText(RichTextUtils::RemoveAllTags(name.value_or("")));
  _usernameLabel->SetDisplay(isConnected);
  if (_service == AnyLoginType::LoginPhoneNumber) {
    _disconnectLabel->SetText(Strings::disconnect_account, name.value_or(""));
    _logInUsingServiceLabel->SetText(Strings::you_can_use_your_phone_number);
  } else {
    _logInUsingServiceLabel->SetText(
        isConnected ? Strings::you_can_login_using : Strings::you_will_be_able_to_login_using, ServiceName(_service));
  }
  // Only the telephone and Facebook are given a text in Instantiate. A label left empty is hidden,
  // so that it takes no room.
  _privacyLabel->SetDisplay(!isConnected && !_privacyLabel->Text().empty());
  _youCanDisconnectLabel->SetDisplay(!isConnected);
  _connectButton->SetDisplay(!isConnected);
  _disconnectButton->SetDisplay(isConnected);
}

void UIConnectedAccountSettings::Connect() {
  if (_service == AnyLoginType::LoginPhoneNumber) {
    // Linking takes the user through further pages, and this returns past all of them to the list,
    // whatever the result was.
    auto goBack = [this](bool) { NavigationController()->PopTo<UIConnectedAccounts>(); };
    return Push(LinkPhoneNumber("ConnectAccount", Strings::you_can_use_your_phone_number, goBack));
  }
  // Whoever turns away from the other service's page may try again at once.
  RunAsync([service = _service](Ref<AsyncContext>) -> Task<> {
    // Captures the service but not the page, since the user can leave while the other service's
    // page is open. Nothing below may use members for that reason.
    std::string problem = Strings::unknown_error;
    try {
      auto* social = SocialAuthManager::Instance();
      // Without the manager the credentials are empty, and the test of the token below turns that
      // into the general error.
      const auto login = social ? co_await Async::Wait(social->Authenticate(service)) : LoginCredentials();
      auto& account = Module::Get<AccountManager>();
      if (!login.AccessToken.empty() && co_await account.ConnectSocialMediaAccount(service, login.AccessToken)) {
        // Success leaves the coroutine here. An empty token, a refused connection and a
        // SocialAuthException all end at the error menu below, the last with its own message if it
        // has one.
        co_return Analytics::Log(Analytics::RegistrationAddedNewRegistration{GetInfo(service).AnalyticsLoginMethod});
      }
    } catch (const SocialAuthException& error) {
      if (!error.Message().empty()) problem = error.Message();
    }
    UIGenericMenu::Error(Strings::error, {}, UILabel::PreLocalized(problem));
  }, {.modal = false, .disable = false});
}

// What is left has to be a way in that a password can be reset by, or another service.
bool UIConnectedAccountSettings::MayDisconnect() const {
  // Without a status nothing is known about other ways in, so the answer is no.
  const auto status = Registration();
  if (!status) return false;
  const std::optional<std::string>* const names[] = {&status->FacebookName, &status->GoogleName, &status->AppleName,
                                                     &status->SnapchatName};
  // The service to be removed is itself among those counted, hence more than one. With no email,
  // Google alone gives 1 and must stay; Google and Apple give 2, and one may go. An email is
  // enough by itself. Services with an empty name and the telephone number are not counted.
  const auto count = std::ranges::count_if(names, [](auto* name) { return !name->value_or("").empty(); });
  return !status->Email.value_or("").empty() || count > 1;
}

void UIConnectedAccountSettings::Disconnect() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The last way in is not removed. The user is offered the email page instead, and has to press
    // the button again after adding an address, as nothing is disconnected on this path.
    if (!MayDisconnect()) {
      const bool wantsEmail = co_await UIGenericMenu::Confirm(
          {.Title = Strings::link_email,
           .Icon = UIGenericMenu::IconType::Alert,
           .Content = Engine::Make<UILabel>(Strings::link_email_description),
           .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::link_email},
                       UIGenericMenu::Button::Cancel()}});
      if (wantsEmail) Push(UIView::Instantiate<UIEmailSettings>());
    } else if (!co_await Module::Get<AccountManager>().DisconnectSocialMediaAccount(_service)) {
      UIGenericMenu::Error(Strings::error, {}, Engine::Make<UILabel>(Strings::unknown_error));
    }
  });
}

}  // namespace Vaziza::UI
