#pragma once
#include "analytics/ShopTracking.h"
#include "items/CurrencyCost.h"

namespace Vaziza {

class GameItem;

namespace Shop {
class IAPSaleV2;
struct GachaSpinResult;
struct ItemCollection;
struct PaymentMethod;
struct PurchaseIapResult;
}  // namespace Shop

// Tells analytics what was bought and won.
class ShopTracker final : public ModuleOf<ShopTracker> {
 public:
  using Drop = std::optional<ShopTracking::DropAnalyticsData>;
  using Items = std::span<const Ref<const GameItem>>;

  // For money, at the store of the device.
  struct StorePurchase {
    const Shop::PurchaseIapResult& Result;
    std::string ProductId;
    CurrencyCost Gained{};
    std::string Receipt{}, Signature{};
    std::optional<ShopTracking::SaleAnalyticsData> Sale{};  // if it was one
    bool IsKnownToStore = true;                             // otherwise it is no revenue
  };
  static void TrackPurchase(const StorePurchase& purchase);
  static void TrackSalePurchase(const std::string& saleId, const Shop::PaymentMethod& method, Items items,
                                std::optional<double> revenueInUsd, const Drop& drop = {});

  static void TrackSaleImpression(const ShopTracking::SaleAnalyticsData& sale);
  // With its price at the store, if it has one there.
  static void TrackPurchaseButtonTap(const Shop::PaymentMethod& method, double localPrice,
                                     const std::string& localCurrency);

  static void TrackItemPurchase(const GameItem& item);
  static void TrackItemOfferPurchase(const Shop::ItemCollection& collection, size_t sectionIndex, size_t offerIndex,
                                     int amount, const Drop& drop = {});
  static void TrackSoldGoldBars(Items items);
  static void TrackGachaSpin(const Shop::GachaSpinResult& spin, const Drop& drop, bool shownMultiSpinConfirmation);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
};

ShopTracking::SaleAnalyticsData ToAnalyticsData(const Shop::IAPSaleV2& sale,
                                                ShopTracking::IapSaleSource source = ShopTracking::IapSaleSource::Other,
                                                const std::string& saleId = {});  // empty: that of the sale

}  // namespace Vaziza
