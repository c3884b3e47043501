#pragma once

namespace Vaziza {

enum class NavigationWindowType;
namespace ShopTracking {
enum class IapSaleSource;
}

// Writes the app links that the program shares, keeps in notifications and follows itself. Texts that may be empty are
// left out then.
class DeepLinkBuilder {
 public:
  static std::string BuildWebPageLink(std::string_view path, bool requiresLogin, std::string_view root = {});
  static std::string BuildRoomLink(std::string_view roomId, std::string_view inviteId = {});
  static std::string BuildRoomCodeLink(std::string_view codeName);
  static std::string BuildUserProfileLinkByUsername(std::string_view username, bool miniProfile = false);
  static std::string BuildGachaLink(std::string_view gachaId, std::optional<NavigationWindowType> navigationType = {});
  static std::string BuildItemCollectionLink(std::string_view itemCollectionId);
  static std::string BuildMainShopLink();
  static std::string BuildStyleChallengeEntryLink();
  static std::string BuildStyleChallengeJudgeLink(std::string_view judgeBotId);
  static std::string BuildFeaturedGrabsLink();
  static std::string BuildTipJarLink(std::string_view tipJarId);
  static std::string BuildMarketplaceItemLink(std::string_view itemId, fbs::item::GameItemType itemType, bool isNFI);
  static std::string BuildItemDetailsLink(std::string_view itemId, fbs::item::GameItemType itemType);
  // An owned room has its one instance: the other id is not needed then.
  static std::string BuildWorldLink(std::string_view worldId, std::string_view instanceId = {},
                                    std::string_view ownedRoomId = {}, std::string_view inviteId = {});
  static std::string BuildPostLink(std::string_view postId, std::string_view commentId = {});
  static std::string BuildSaleLink(std::string_view saleId, ShopTracking::IapSaleSource source);
};

}  // namespace Vaziza
