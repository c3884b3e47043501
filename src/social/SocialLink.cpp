#include "social/SocialLink.h"

#include "commands/Account.h"
#include "net/LinkSettings.h"
#include "net/Url.h"
#include "net/WireBuilder.h"

namespace Vaziza {

SocialLink SocialLink::Read(const fbs::user::SocialLink& link) {
  return {flatbuffers::GetString(link.value()), link.type()};
}

flatbuffers::Offset<fbs::user::SocialLink> SocialLink::Serialize(WireBuilder& builder) const {
  return fbs::user::CreateSocialLink(builder, Type, builder.Text(Value));
}

namespace {

struct Network {
  std::string_view displayName, icon, beforeName{};
};

// None for a number that is none of them.
const Network* Find(SocialLinkType type) {
  static constexpr Network networks[] = {{"Instagram", "instagram"},
                                         {"Snapchat", "snapchat"},
                                         {"TikTok", "tiktok", "@"},
                                         {"X", "twitter"},
                                         {"Discord", "discord"}};
  return size_t(type) < std::size(networks) ? &networks[size_t(type)] : nullptr;
}

std::string IconOf(SocialLinkType type, std::string_view size) {
  auto* network = Find(type);
  return network ? fmt::format("icon-{}-{}", network->icon, size) : "";
}

}  // namespace

std::string_view SocialLink::DisplayName() const {
  auto* network = Find(Type);
  return network ? network->displayName : "";
}
std::string SocialLink::IconClass() const { return IconOf(Type, "small"); }
std::string SocialLink::TinyIconClass() const { return IconOf(Type, "tiny"); }

// Whatever somebody calls themselves is one part of the path, and leads nowhere else.
std::optional<RouteToWebPage> SocialLink::RouteCommand() const {
  const auto& roots = LinkSettings::Current().socialProfileRoots;
  auto* network = Find(Type);
  auto root = network ? roots.find(std::string(network->icon)) : roots.end();
  if (root == roots.end() || Value.empty() || Value == "." || Value == "..") return std::nullopt;
  return RouteToWebPage{.Path = fmt::format("{}{}", network->beforeName, EscapeUrl(Value)), .Root = root->second};
}

}  // namespace Vaziza
