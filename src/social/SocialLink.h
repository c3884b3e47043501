#pragma once

namespace Vaziza {

class WireBuilder;
struct RouteToWebPage;

using fbs::user::SocialLinkType;

// Where else a user is to be found.
struct SocialLink {
  std::string Value{};  // a name or an address, as it was typed
  SocialLinkType Type = SocialLinkType::Instagram;

  static SocialLink Read(const fbs::user::SocialLink& link);
  flatbuffers::Offset<fbs::user::SocialLink> Serialize(WireBuilder& builder) const;
  friend bool operator==(const SocialLink&, const SocialLink&) = default;

  std::string_view DisplayName() const;  // of the network; empty for one that this client does not know
  std::string IconClass() const;
  std::string TinyIconClass() const;
  std::optional<RouteToWebPage> RouteCommand() const;  // none if there is no such page
};

}  // namespace Vaziza
