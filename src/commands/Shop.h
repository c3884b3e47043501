/*
 * Plain records, each naming a place or a popup and carrying what is needed to open it; they hold
 * data and do nothing themselves. A sender fills one in with braces and hands it over. Members
 * without an initializer stand first in their record, so a sender can give those and leave out the
 * rest. Shop types are declared here instead of included, which works because they appear behind
 * references, in function signatures or as scoped enums.
 */
#pragma once
#include "base/EnumNames.h"
#include "commands/AppCommand.h"
#include "commands/PopupConfig.h"
#include "core/signals/Types.h"

// Commands that lead to the shop, to currencies and offers.
namespace Vaziza {

class TipJar;
struct CurrencyCostDescriptor;
namespace Shop {
class Gacha;
class ShopPageOffer;
class ShopPageOfferEntry;
}  // namespace Shop
namespace ShopTracking {
struct DropAnalyticsData;
// A scoped enum that is merely declared has int as its underlying type, so records can hold it by
// value. Its definition must therefore not choose another type, and whoever names an enumerator
// needs that definition.
enum class IapSaleSource;
}  // namespace ShopTracking
enum class CashShopPage;
enum class TipSelectionMode;

enum class NavigationWindowType { Popup, Modal, Fullscreen };
ENUM_NAMES(NavigationWindowType, Popup, Modal, Fullscreen)

struct RouteToShop {};
struct RouteToGrabs {};
struct RouteToTipJar {
  std::string TipJarId, RoomId{}, InstanceId{};
};
struct RouteToCashShop {
  CashShopPage Page;
  Ref<Shop::IAPSaleV2> Sale{};
  std::optional<ShopTracking::IapSaleSource> Source{};
  UI::PopupShouldClose ShouldClose{};
};
struct RouteToCurrencyShop {
  // It has no initializer but still starts empty, as an optional does, so a sender may name
  // CustomCurrencyId alone.
  std::optional<fbs::item::CurrencyType> CurrencyType;
  std::string CustomCurrencyId{};
};
struct RouteToPremiumOverview {
  Weak<Engine::VisualElement> ParentView{};
};
struct OpenGachaPopup {
  std::string GachaId;
  NavigationWindowType NavigationType = NavigationWindowType::Popup;
  Ref<const ShopTracking::DropAnalyticsData> DropAnalyticsData{};
};
struct OpenFreeBlindBox {
  Ref<const Shop::Gacha> Gacha;
  std::function<void(bool hasOpened)> OnEnd{};
};
struct RouteToGachaInfo {
  Ref<const Shop::Gacha> Gacha;
};
struct RouteToItemCollection {
  std::string CollectionId;
  uint32_t Stock = 0;  // as the link said
  Ref<const ShopTracking::DropAnalyticsData> DropAnalyticsData{};
};
struct RouteToSellItems {
  std::string NpcId;
};
struct RouteToSale {
  std::string SaleId;
  std::optional<ShopTracking::IapSaleSource> Source{};
  Ref<const ShopTracking::DropAnalyticsData> DropAnalyticsData{};
};
struct RouteToShopFreeOffer {
  Ref<const Shop::ShopPageOffer> Offer;
  Ref<const Shop::ShopPageOfferEntry> Entry{};
};
struct RouteToVoiceTokenStore {};
struct RouteToRoomBoostTokenStore {};
struct OpenMarketplace {
  enum class MarketplacePage { Featured, AllListings, AllListingsEmotes, MyListings };
  MarketplacePage Page = MarketplacePage::Featured;
};
struct RouteToMarketplaceItem {
  std::string ItemId;
  fbs::item::GameItemType ItemType;
  bool IsNFI = false;  // one numbered copy
};
struct RouteToTipSelection {
  using OnTipSentDelegate = std::function<void(const CurrencyCostDescriptor& tip, const std::string& message)>;
  TipSelectionMode Mode;
  Ref<Vaziza::TipJar> TipJar{};  // in that mode; in the others somebody receives the tip
  Ref<User> Receiver{};
  OnTipSentDelegate OnTipSent{};
};
struct OpenEnergyRefillPopup {};
struct OpenActiveSuperBoostPopup {
  Clock::Utc ExpirationTime;
};

}  // namespace Vaziza
