#pragma once

namespace Vaziza {

// Pages of the product's web site, which can open with the user signed in:
//
//   auto token = co_await WebPageManager::CreateLoginToken("/shop");
//   Open(WebPageUrlBuilder::BuildTokenUrl(RemoteEnvironment::Current->HostPrefix(), token));
namespace WebPageManager {

Task<std::string> CreateLoginToken(std::string redirectUrl);  // good for one visit, which goes on to that path

}  // namespace WebPageManager

namespace WebPageUrlBuilder {

std::string BuildUrl(std::string_view host, std::string_view path);
// On the web site of that environment.
std::string BuildTokenUrl(std::string_view hostPrefix, std::string_view token);

}  // namespace WebPageUrlBuilder

}  // namespace Vaziza
