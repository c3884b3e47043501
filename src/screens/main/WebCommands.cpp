/*
 * Carries out the commands that lead out of the program: web pages, mail, social apps, age
 * verification and notification settings. The table at the end maps each command to its handler,
 * and those with an address for the browser end in OpenUrl. It hands the address to the web plugin
 * and, only if that fails, offers a second text for copying or shows an error. Pages that require
 * login and links into other apps first wait for an answer within the executor's RunAsync.
 */
#include "screens/main/WebCommands.h"

#include "commands/Account.h"
#include "commands/Uri.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/AppInfo.h"
#include "device/INativePluginManager.h"
#include "device/Screen.h"
#include "engine/device/Plugins.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/main.h"
#include "net/LinkSettings.h"
#include "net/RemoteEnvironment.h"
#include "net/SocialAuthManager.h"
#include "net/Url.h"
#include "net/WebPages.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/people/UIFindFriends.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "social/IUserAccountStatusManager.h"
#include "ui/popups/Ask.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace {

// The page of that path, and never of another host: browsers drop blanks from the front, take a backslash for a slash,
// and what begins with two of them for a host.
std::string ToRelative(std::string_view path) {
  size_t begin = 0;
  while (begin < path.size() && (path[begin] == '/' || path[begin] == '\\' || uint8_t(path[begin]) <= ' ')) ++begin;
  return std::string(path.substr(begin));
}

}  // namespace

// No host below ".example" exists: where the servers are those of a test, they have its pages.
static std::string FindPage(const std::string& address) {
  const auto& environment = RemoteEnvironment::Current;
  const auto uri = Uri::Parse(address);
  if (!environment || environment->WebUrl().empty() || !uri || !BelongsToDomain(uri->Host, "example")) return address;
  // Only the scheme and "://" are cut off. The host stays as the first part of the path: for host
  // a.example and page b, "a.example/b" is appended.
  return AddQuery(environment->WebUrl() + address.substr(address.find("://") + 3), "locale=" + AppInfo::Current().Language);
}

// Until the user has seen enough of it, or has what was to be paid for there: on another device, perhaps.
static Task<> OfferToCopy(std::string text) {
  auto copy = [text] {
    Engine::Plugins::Current().clipboard->SetText(text);
    // A mail address has no "://" and is therefore confirmed as text, not as a link.
    Notify(Toast::Confirmation(text.contains("://") ? Strings::link_copied : Strings::text_copied));
  };
  using fbs::networking::socket::notification::InventoryChangeSource;
  const auto root = Screen::Root();
  // Declared outside the lambda so that it lives until the question is answered; inside, it would
  // be gone as soon as the menu was returned.
  Connection paid;
  co_await UI::Ask<bool>([&](auto close) {
    paid = Signal::AddListener<Signals::RewardReceived>([close](auto& received) {
      // Other rewards may arrive in the meantime and leave the menu open.
      if (received.ChangeSource == InventoryChangeSource::DirectPurchase) close(true);
    });
    return UI::UIGenericMenu::Open(
        {.Icon = UI::UIGenericMenu::IconType::Alert,
         .Sign = "icon-link",
         .Content = UI::UILabel::PreLocalized(text),
         .Buttons = {{.Type = UI::UIGenericMenu::ButtonType::Primary, .Text = Strings::copy, .Callback = copy},
                     {.Type = UI::UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::close}}},
        {.ParentView = root ? UI::TopmostPopup(*root) : nullptr});  // errors lie over all other menus
  });
}

// What may be copied goes through FindPage too, so that it is the same page as the one to be
// opened. The other overload takes its second text as it is given.
void OpenUrl(const std::string& address) { OpenUrl(address, FindPage(address)); }

void OpenUrl(const std::string& address, const std::string& forCopying) {
  // The failure may be reported after this function has returned, so the callback holds copies of
  // both texts.
  Engine::Plugins::Current().web->OpenUrl(FindPage(address), [address, forCopying] {
    Log::Warning("UICommandExecutor.OpenUrl: could not open {}", Uri::WithoutSecrets(address));
    if (forCopying.empty()) Notify(Toast::Error(Strings::unknown_error));
    else Async::Run([forCopying] { return OfferToCopy(forCopying); });
  });
}

// The whole text is escaped, and then "%40" is turned back into "@", so a@b stays a@b. Users copy
// the bare mail address, without "mailto:".
static void OpenMail(const OpenMailTo& command) {
  // Without headers that the text might bring
  OpenUrl("mailto:" + Replace(EscapeUrl(command.Mail), "%40", "@"), command.Mail);
}

static void OpenWebPage(const RouteToWebPage& command, UICommandExecutor& executor) {
  auto path = ToRelative(command.Path);
  if (!command.RequiresLogin) {
    auto& root = command.Root.empty() ? LinkSettings::Current().webSiteHost : command.Root;
    return OpenUrl(WebPageUrlBuilder::BuildUrl(root, path));
  }
  executor.RunAsync([path](Ref<AsyncContext>) -> Task<> {
    // ToRelative has taken the slash from the front, and the token is asked for a path that begins
    // with one.
    auto token = co_await WebPageManager::CreateLoginToken("/" + path);
    // The address that is opened carries the token; the one for copying is the plain page without
    // it.
    OpenUrl(WebPageUrlBuilder::BuildTokenUrl(RemoteEnvironment::Current->HostPrefix(), token),
            FindPage(WebPageUrlBuilder::BuildUrl(LinkSettings::Current().webSiteHost, path)));
  });
}

static void OpenSocialUrl(const RouteToSocialUrl& command, UICommandExecutor& executor) {
  auto* plugins = Module::TryGet<INativePluginManager>();
  // Without an address for the app, or without plugins, there is nothing to try first and the
  // browser gets the link.
  if (command.Url.InternalAppUrl.empty() || !plugins) return OpenUrl(command.Url.BrowserUrl);
  executor.RunAsync([plugins, url = command.Url](Ref<AsyncContext> context) -> Task<> {
    bool isOpen = co_await plugins->OpenNativeLink(url);
    // The command may have been cancelled during the wait. This then throws, and the browser
    // doesn't open.
    context->ThrowIfCancelled();
    if (!isOpen) OpenUrl(url.BrowserUrl);
  });
}

static void OpenVerifyAgeFlow(const RouteToVerifyAge& command) {
  auto* plugins = Module::TryGet<INativePluginManager>();
  if (!plugins) return;
  // An address that came with the command is used at once; otherwise the account manager is asked
  // for one, and an empty answer is shown to the user as an expired attempt.
  if (!command.VerifyAgeUrl.empty()) return plugins->OpenVerifyAgeFlow(command.VerifyAgeUrl);
  auto* account = Module::TryGet<IUserAccountStatusManager>();
  if (!account) return Log::Warning("UICommandExecutor.RouteToVerifyAge: IUserAccountStatusManager is missing");
  Async::Run([plugins, account]() -> Task<> {
    auto address = co_await account->GenerateVerifyAgeUrl();
    if (!address.empty()) co_return plugins->OpenVerifyAgeFlow(std::move(address));
    UI::UIGenericMenu::Error(Strings::verification_attempt_expired, {},
                             UI::UILabel::PreLocalized(Strings::your_verification_attempt_has_expired));
  });
}

static void OpenNotificationSettings(const OpenNativePushNotificationSettings&) {
  if (auto* plugins = Module::TryGet<INativePluginManager>()) {
    Async::Run([plugins] { return plugins->OpenNotificationSettings(); });
  }
}

// RouteToOAuthUrl passes an empty text for copying, so on failure the user gets an error and not
// the address.
COMMANDS(On<OpenNativePushNotificationSettings>(OpenNotificationSettings),
         On<OpenGrantContactsPermissionPopup>([](auto&) { UI::OpenGrantContactsPermission(); }),
         On<HandleSocialAuthResponse>([](auto& command) {
           // A response that comes while there is no manager is dropped.
           if (auto* signIn = SocialAuthManager::Instance()) signIn->OnSocialAuthProviderResponse(command.Response);
         }),
         On<RouteToWebPage>(OpenWebPage), On<CloseWebPage>([](auto&) {}),  // the browser is not ours to close
         On<RouteToExternalUrl>([](auto& command) { OpenUrl(command.Url); }), On<RouteToSocialUrl>(OpenSocialUrl),
         On<RouteToOAuthUrl>([](auto& command) { OpenUrl(command.Url, ""); }), On<OpenMailTo>(OpenMail),
         On<RouteToVerifyAge>(OpenVerifyAgeFlow), On<RouteToVerifyAgeAlert>([](auto&) {
           return UI::UITrustAndSafetyPopup::Open(UI::UITrustAndSafetyPopup::Config::VerifyAge());
         }))

}  // namespace Vaziza
