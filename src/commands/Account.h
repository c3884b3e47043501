#pragma once
#include "commands/AppCommand.h"
#include "core/SocialMediaUrls.h"
#include "core/signals/Types.h"

// Commands about the account, settings, support and the web. Texts that are empty are not given.
namespace Vaziza {

struct RequestPushNotificationsPermission {};
struct OpenNativePushNotificationSettings {};
struct OpenGrantContactsPermissionPopup {};
struct RouteToAutoTranslationSettings {};
struct RouteToConnectedAccounts {};
struct RouteToEmailSettings {};
struct ShowSupportCenter {};
struct OpenMailTo {
  std::string Mail;
};
struct ShowCommunityGuidelines {};
struct HandleSocialAuthResponse {  // the user signs in with an outside account: there is no session to wait for
  std::map<std::string, std::string> Response;
  static constexpr bool IsImmediate = true;
};
struct RedeemPromoCode {
  std::string Code;
};
struct RouteToWebPage {
  std::string Path;
  std::string Root{};          // a host; none: the product's web site
  bool RequiresLogin = false;  // the user is signed in there
  bool ForceExternalBrowser = false;
};
struct CloseWebPage {};
struct RouteToExternalUrl {
  std::string Url;
};
struct RouteToSocialUrl {
  SocialMediaUrl Url;
};
struct RouteToOAuthUrl {
  std::string Url;
};
struct RouteToVerifyAge {
  std::string VerifyAgeUrl{};  // none: the server is asked for one
};
struct RouteToVerifyAgeAlert {};
struct OpenRequires18PlusMenu {};  // somebody wants what is for adults

}  // namespace Vaziza
