/*
 * Writes links below the short web host out of a fixed path and a few named values. The public
 * methods differ only in the path and the pairs they pass on, and Build does the joining and
 * escaping for them. Nothing is kept between calls: the host is asked for anew each time, so a
 * link bears the one in the current settings. An empty value means that its parameter is left out,
 * which the methods use to drop what does not apply.
 */
#include "commands/DeepLinkBuilder.h"

#include "analytics/ShopTracking.h"
#include "commands/Shop.h"
#include "net/LinkSettings.h"
#include "net/Url.h"

namespace Vaziza {

namespace {

using Parameter = std::pair<std::string_view, std::string_view>;

// The first parameter that is written gets the question mark and later ones the ampersand, so
// skipped ones leave no gap: an empty id and the invite "x" give "room?invite_id=x". Only values
// are escaped; paths and keys must be fit for a link as they are.
std::string Build(std::string_view path, std::initializer_list<Parameter> parameters = {}) {
  auto link = fmt::format("https://{}/{}", LinkSettings::Current().shortLinkHost, path);
  char separator = '?';
  for (auto& [key, value] : parameters) {
    if (value.empty()) continue;
    // Slashes do no harm in a query, and paths stay readable.
    link += fmt::format("{}{}={}", std::exchange(separator, '&'), key, Replace(EscapeUrl(value), "%2F", "/"));
  }
  return link;
}

// Returns a new string. Callers may pass it on as a view within the same expression, since it
// lives until Build has returned its own text.
std::string NameInLink(std::string_view name) { return ToLowerAscii(name); }
std::string NameInLink(fbs::item::GameItemType type) { return NameInLink(fbs::item::EnumNameGameItemType(type)); }

}  // namespace

// The login parameter is written in both cases, as "false" is not empty. Flags that pass ""
// instead are missing from the link when they are off.
std::string DeepLinkBuilder::BuildWebPageLink(std::string_view path, bool requiresLogin, std::string_view root) {
  return Build("web-open",
               {{"login", requiresLogin ? "true" : "false"}, {"path", path}, {"root", root}});
}
std::string DeepLinkBuilder::BuildRoomLink(std::string_view roomId, std::string_view inviteId) {
  return Build("room", {{"id", roomId}, {"invite_id", inviteId}});
}
std::string DeepLinkBuilder::BuildRoomCodeLink(std::string_view codeName) {
  return Build("room", {{"code", codeName}});
}
std::string DeepLinkBuilder::BuildUserProfileLinkByUsername(std::string_view username, bool miniProfile) {
  return Build("user", {{"name", username}, {"mini", miniProfile ? "true" : ""}});
}
std::string DeepLinkBuilder::BuildGachaLink(std::string_view gachaId,
                                            std::optional<NavigationWindowType> navigationType) {
  return Build("shop", {{"type", "gacha"},
                        {"id", gachaId},
                        {"navigation-type", navigationType ? NameInLink(NameOf(*navigationType)) : ""}});
}
std::string DeepLinkBuilder::BuildItemCollectionLink(std::string_view itemCollectionId) {
  return Build("shop", {{"type", "ic"}, {"id", itemCollectionId}});
}
std::string DeepLinkBuilder::BuildMainShopLink() { return Build("shop", {{"type", "main"}}); }
std::string DeepLinkBuilder::BuildStyleChallengeEntryLink() { return Build("style-challenge-entry"); }
std::string DeepLinkBuilder::BuildStyleChallengeJudgeLink(std::string_view judgeBotId) {
  return Build("style-challenge-judge", {{"judge", judgeBotId}});
}
std::string DeepLinkBuilder::BuildFeaturedGrabsLink() { return Build("featured-grabs"); }
std::string DeepLinkBuilder::BuildTipJarLink(std::string_view tipJarId) {
  return Build("tip-jar", {{"id", tipJarId}});
}
std::string DeepLinkBuilder::BuildMarketplaceItemLink(std::string_view itemId, fbs::item::GameItemType itemType,
                                                      bool isNFI) {
  return Build("marketplace",
               {{"id", itemId}, {"type", NameInLink(itemType)}, {"nfi", isNFI ? "true" : ""}});
}
std::string DeepLinkBuilder::BuildItemDetailsLink(std::string_view itemId, fbs::item::GameItemType itemType) {
  return Build("item", {{"id", itemId}, {"type", NameInLink(itemType)}});
}
// A given owned room empties the instance, so the two never stand in one link: instance "a" with
// owned room "b" gives only ownedRoomId=b.
std::string DeepLinkBuilder::BuildWorldLink(std::string_view worldId, std::string_view instanceId,
                                            std::string_view ownedRoomId, std::string_view inviteId) {
  return Build("world", {{"id", worldId},
                         {"instance", ownedRoomId.empty() ? instanceId : ""},
                         {"ownedRoomId", ownedRoomId},
                         {"invite_id", inviteId}});
}
std::string DeepLinkBuilder::BuildPostLink(std::string_view postId, std::string_view commentId) {
  return Build("post", {{"id", postId}, {"comment", commentId}});
}
std::string DeepLinkBuilder::BuildSaleLink(std::string_view saleId, ShopTracking::IapSaleSource source) {
  return Build("sale", {{"id", saleId}, {"source", NameInLink(NameOf(source))}});
}

}  // namespace Vaziza
