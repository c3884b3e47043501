/*
 * Asks the session for a login token and builds the web addresses that pages are opened with. The
 * token from CreateLoginToken goes into BuildTokenUrl, while BuildUrl needs none.
 */
#include "net/WebPages.h"

#include "net/ISession.h"
#include "net/LinkSettings.h"
#include "net/Url.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

Task<std::string> WebPageManager::CreateLoginToken(std::string redirectUrl) {
  WireBuilder builder;
  auto request = user::CreateCreateWebLoginTokenRequest(builder, builder.Text(redirectUrl));
  auto& session = Module::Get<ISession>();
  auto answer = co_await session.Send<user::CreateWebLoginTokenResponse>(std::move(builder), request);
  co_return flatbuffers::GetString(answer->token());
}

// Path and query are escaped apart, or the "?" between them would become "%3F". For "/shop?id=5"
// the inner call builds the address of "/shop" and AddQuery appends "id=5".
std::string WebPageUrlBuilder::BuildUrl(std::string_view host, std::string_view path) {
  if (const auto end = path.find('?'); end != path.npos) {
    return AddQuery(BuildUrl(host, path.substr(0, end)), EscapeUrlPath(path.substr(end + 1)));
  }
  return fmt::format("https://{}{}{}", host, path.starts_with('/') ? "" : "/", EscapeUrlPath(path));
}

// A prefix "test" puts "test." before the host; an empty one or "production" puts nothing.
std::string WebPageUrlBuilder::BuildTokenUrl(std::string_view hostPrefix, std::string_view token) {
  bool isProduction = hostPrefix.empty() || hostPrefix == "production";
  return fmt::format("https://{}{}{}/account/token?token={}", isProduction ? "" : hostPrefix, isProduction ? "" : ".",
                     LinkSettings::Current().webSiteHost, EscapeUrlValue(token));
}

}  // namespace Vaziza
