#pragma once
#include "shop/PurchaseSignals.h"

namespace Vaziza {

namespace ShopTracking {
struct DropAnalyticsData;
struct SaleAnalyticsData;
}  // namespace ShopTracking

namespace Shop {
struct CashShop;
struct ClaimPaymentCardResult;
struct ItemCollection;
struct ItemCollectionReward;

struct BoughtOffer {
  fbs::networking::socket::shop::BuyItemCollectionOfferCodeType Code{};
  std::vector<ItemCollectionReward> Rewards;  // the offer's own first, then bonuses; nothing unless it was bought
};
}  // namespace Shop

// Where the user pays and sells. Two taps buy once, and whoever asked may leave: what the answer brings is booked before
// anybody hears of it, wallet and goods together. Errors come to whoever asks.
class IShopManager {
 public:
  using Items = std::vector<Ref<const GameItem>>;
  using Drop = Ref<const ShopTracking::DropAnalyticsData>;  // that led to the purchase; may be none

  virtual ~IShopManager() = default;

  // --- For money, and sales

  // None: nothing is being bought, and all buttons are free. PurchaseInProgress tells of changes.
  virtual Ref<const Shop::Purchase> PurchaseInProgress() const = 0;
  // With the user's money in the game it ends with the purchase. A store or a page on the web takes over from here: then
  // signals tell what came of it, and PurchaseInProgress that it has ended. Does nothing while another purchase runs.
  virtual Task<> MakePurchase(Ref<const Shop::PaymentMethod> method, std::string saleId, Drop drop = {},
                              std::string description = {}) = 0;
  // The store replaces one plan by another. Goes on like a purchase at the store.
  virtual void UpgradeSubscription(std::string fromProductId, Ref<const Shop::IapItem> to) = 0;

  virtual const std::vector<Ref<Shop::IAPSaleV2>>& Sales() const = 0;  // as last heard
  virtual Task<Ref<const Shop::CashShop>> GetCashShop() = 0;          // none: it isn't available
  virtual Task<Ref<Shop::IAPSaleV2>> GetIapSale(std::string saleId) = 0;  // none: it is over, or can't be paid here
  virtual Task<Shop::ClaimPaymentCardResult> ClaimPaymentCardAsync(std::string cardId) = 0;
  virtual Task<> LogSaleImpression(ShopTracking::SaleAnalyticsData sale) = 0;  // once for each sale
  virtual void ReportPurchaseButtonTap(const Shop::PaymentMethod& method) = 0;

  // --- With what the game has

  virtual Task<Ref<const GameItem>> BuyItem(Ref<const GameItem> item) = 0;  // what was bought; none: nothing
  virtual Task<Shop::BoughtOffer> RequestBuyOfferAsync(Ref<const Shop::ItemCollection> collection, int sectionIndex,
                                                       int offerIndex, int amount) = 0;
  virtual Task<std::string> SellItems(Items items) = 0;  // a link to open, or nothing
  virtual Task<> SellGoldBars(Items items) = 0;
};

}  // namespace Vaziza
