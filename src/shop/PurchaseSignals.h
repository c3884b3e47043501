#pragma once

namespace Vaziza {

class GameItem;
enum class CashShopPage;

// What is bought, and what the user has got for it. Whoever shows rewards listens; the inventory has them already.
namespace Shop {

class IAPSaleV2;
struct IapItem;
struct PaymentMethod;

// One purchase at a time: whatever it comes to, it ends once.
struct Purchase {
  Ref<const PaymentMethod> Method;
  std::string SaleId{};  // empty: it is no sale
};
struct PurchaseInProgress {  // another one, or none any more
  Ref<const Shop::Purchase> Purchase;
};

struct SalePurchased {
  std::vector<Ref<const GameItem>> Rewards;
  uint32_t ReceivedFallbackGold = 0;  // in place of what can't be given
};
struct IapProductPurchased {
  std::vector<Ref<const GameItem>> AllRewards;
  bool ShouldShowRewardScreen;
  Ref<const IapItem> Iap{};
};
struct SubscriptionPurchased {
  Ref<const IapItem> Iap;
  bool ShouldShowRewardScreen = true;
  bool IsUpgrade = false;  // from another plan
};
struct InAppPurchaseFlowEnded {  // at the store of the device
  bool IsSuccess = false;
  Ref<const IapItem> Iap{};  // none: nothing was bought, or the shop doesn't have it any more
};

struct IAPSalesChanged {};
struct ShowSalePopup {  // the servers want the user to see it
  Ref<IAPSaleV2> Sale;
};
struct StoreProductsChanged {};     // the store has told what it sells, or sells more: prices and sales may be others
struct RefreshCashShop {            // something there has changed
  std::optional<CashShopPage> Page{};  // to show
};
struct ActiveSubscriptionChanged {};

}  // namespace Shop

}  // namespace Vaziza
