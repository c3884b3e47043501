#pragma once

namespace Vaziza {

class GameItem;
struct CurrencyCost;
struct ItemDetails;

namespace Shop {
struct GiftPage;
struct ItemCollection;
struct MarketplaceConfiguration;
struct ShopItemEntry;
struct ShopPage;
struct ShopPageLink;
struct ShopPageOfferDetails;
enum class ShopPageIdentifier : int32_t;

struct ShopFeatures {
  bool LuckyWheelEnabled = false, DailyVideosEnabled = false, VideoAdsEnabled = false, OfferwallsEnabled = false;
  std::string ConceptsUrl{}, IdeasUrl{};  // empty: there is no such page
  Ref<const MarketplaceConfiguration> Marketplace{};  // none: users can't sell to each other
};

struct TokenShop {  // the collections that sell tokens
  std::string RoomBoostTokenICId, RoomVoiceTokenICId;
};
}  // namespace Shop

// What there is in the shop. Errors come to whoever asks; none of what can't be there: a page without a user, a
// collection that has gone.
class IShopCatalogue {
 public:
  using Page = Shop::ShopPageIdentifier;
  using Links = std::vector<Ref<Shop::ShopPageLink>>;
  using Items = std::vector<Ref<const GameItem>>;

  virtual ~IShopCatalogue() = default;
  virtual Task<Ref<const Shop::ShopFeatures>> GetShopFeaturesAsync() = 0;  // asked once
  virtual Task<Ref<const Shop::TokenShop>> GetTokenShopAsync() = 0;        // the same

  virtual Task<Ref<Shop::ShopPage>> GetShopPageAsync(Page page) = 0;
  virtual Task<std::vector<Ref<Shop::ShopItemEntry>>> GetShopItemTabAsync(Page page, std::string tabId) = 0;
  virtual Task<Shop::ShopPageOfferDetails> FetchShopOfferDetails(Page page, std::string offerId) = 0;
  virtual Task<Ref<Shop::ItemCollection>> GetItemCollectionAsync(std::string collectionId) = 0;
  virtual Task<> SetDropNotificationAsync(Ref<Shop::ShopPageLink> link, bool enable) = 0;

  virtual Task<Links> GetCurrenciesShopLinks(std::vector<CurrencyCost> currencies) = 0;  // where one gets them, in turn
  virtual Task<Shop::GiftPage> GetGiftPage(int page) = 0;
  virtual Task<ItemDetails> GetItemDetailsAsync(Ref<const GameItem> item) = 0;
  virtual Task<Items> SearchItemsAsync(std::string query, int page) = 0;
};

}  // namespace Vaziza
