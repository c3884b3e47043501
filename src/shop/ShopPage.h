#pragma once
#include "shop/ShopPageLink.h"

namespace Vaziza {

namespace Indicators {
struct UnseenIndicators;
}

namespace Shop {

class Gacha;

enum class ShopPageIdentifier : int32_t { Clothes, Furniture, Grabs, Storefront };
std::string ToRawId(ShopPageIdentifier page);  // as servers call it; empty for a number that is none of them

struct ShopItemTab {
  std::string TabId, Title;
};

// An item on a tab of the shop.
struct ShopItemEntry {
  Ref<const GameItem> Item;
  bool IsUnseen = false;  // by the user
  ShopPageIdentifier Page{};
  std::string TabId{};

  static Ref<ShopItemEntry> Read(const fbs::shop::ShopItemEntry& table, ShopPageIdentifier page, std::string tabId);
  void UpdateIsUnseen(const Indicators::UnseenIndicators& unseen);
};

class ShopPageOfferEntry {
 public:
  std::string GachaId, ThumbnailUrl;
};

// Something for nothing: one spin of one of these gachas.
class ShopPageOffer {
 public:
  std::string Id{};
  ShopPageIdentifier ShopPage{};
  fbs::shop::ShopPageOfferType Type{};
  Clock::Utc AvailableInUtc{};
  std::vector<Ref<const ShopPageOfferEntry>> Entries{};
  bool IsUnseen = false;

  static Ref<ShopPageOffer> Read(const fbs::shop::ShopPageOffer& table, ShopPageIdentifier page);
  bool IsAvailable() const { return Clock::Current().UtcNow() >= AvailableInUtc; }
  bool ContainsGacha(const std::string& gachaId) const;
};

struct ShopPage {
  ShopPageIdentifier PageId{};  // that it was asked for
  std::string DisplayId{};
  std::vector<Ref<ShopPageLink>> Links{};
  std::vector<ShopItemTab> ItemTabs{};
  std::vector<Ref<ShopPageOffer>> Offers{};

  static Ref<ShopPage> Read(const fbs::networking::socket::shop::GetShopPageResponse& response,
                            ShopPageIdentifier page);
};

struct ShopPageOfferDetails {
  std::vector<Ref<Gacha>> Gachas;
};

}  // namespace Shop

}  // namespace Vaziza
