/*
 * Loads the link settings once, at first use, and tells whether a host is one of the listed
 * domains or lies below one.
 */
#include "net/LinkSettings.h"

namespace Vaziza {

const LinkSettings& LinkSettings::Current() {
  static const auto settings = Load<LinkSettings>("links");
  return *settings;
}

bool LinkSettings::IsVazizaHost(std::string_view host) const {
  // "elsewhere.example/.vaziza.example" is none.
  const bool isHost = std::ranges::all_of(host, [](char c) { return std::isalnum(uint8_t(c)) || c == '.' || c == '-'; });
  return isHost &&
         std::ranges::any_of(vazizaDomains, [&](auto& domain) { return BelongsToDomain(host, domain); });
}

void LinkSettings::ReadFields(Engine::DataReader& fields) {
  FIELDS(shortLinkHost, attributionLinkDomain, webSiteHost, creatorPortalHost, vazizaDomains, socialProfileRoots);
}

bool BelongsToDomain(std::string_view host, std::string_view domain) {
  // Every host ends with an empty domain, so that one is ruled out first.
  if (domain.empty() || !host.ends_with(domain)) return false;
  return host.size() == domain.size() || host[host.size() - domain.size() - 1] == '.';
}

}  // namespace Vaziza
