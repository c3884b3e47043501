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

inline constexpr std::string_view PublicWebDomain = "vaziza.example";  // until the product has one

std::string BuildUrl(std::string_view host, std::string_view path);
std::string BuildTokenUrl(std::string_view hostPrefix, std::string_view token);  // the environment's prefix

}  // namespace WebPageUrlBuilder

}  // namespace Vaziza
