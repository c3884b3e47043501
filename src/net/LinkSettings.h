#pragma once
#include "engine/DataAsset.h"

namespace Vaziza {

// Which addresses are ours: assets/links.json
class LinkSettings : public Engine::DataAsset {
 public:
  static const LinkSettings& Current();

  std::string shortLinkHost;          // of the links that lead into the program
  std::string attributionLinkDomain;  // of links that a service has to resolve first
  std::string webSiteHost;
  std::string creatorPortalHost;
  std::vector<std::string> vazizaDomains;  // all hosts of the product
  std::map<std::string, std::string> socialProfileRoots;  // where the pages of users are, by network

  bool IsVazizaHost(std::string_view host) const;

 protected:
  void ReadFields(Engine::DataReader& fields) override;
};

// A host itself, or one below it: "www.vaziza.example" belongs to "vaziza.example", "notvaziza.example" does not.
bool BelongsToDomain(std::string_view host, std::string_view domain);

}  // namespace Vaziza
