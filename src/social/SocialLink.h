#pragma once

namespace Vaziza {

class WireBuilder;

using fbs::user::SocialLinkType;

// Where else a user is to be found.
struct SocialLink {
  std::string Value;  // a name or an address, as it was typed
  SocialLinkType Type = SocialLinkType::Instagram;

  static SocialLink Read(const fbs::user::SocialLink& link);
  flatbuffers::Offset<fbs::user::SocialLink> Serialize(WireBuilder& builder) const;
  friend bool operator==(const SocialLink&, const SocialLink&) = default;
};

}  // namespace Vaziza
