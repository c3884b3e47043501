/*
 * Declares the manager that other modules reach as IShopManager and IItemShop to pay for sales and
 * to buy, sell and recycle items. PurchaseInProgress, Sales and GiftingUserId answer at once from
 * members, while whatever needs the server returns a Task. Paying passes through Begin, the one
 * place where _purchase is set and cleared again, and _spending is shared by payments, claims and
 * item trades.
 */
#pragma once
#include "core/Newest.h"
#include "items/Spending.h"
#include "shop/IItemShop.h"
#include "shop/IShopManager.h"

namespace Vaziza {

class ShopManager final : public ModuleOf<ShopManager, IShopManager, IItemShop> {
 public:
  using Sale = Ref<Shop::IAPSaleV2>;
  using WireSales = flatbuffers::Vector<flatbuffers::Offset<fbs::shop::IAPSaleV2>>;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void ReadFields(Engine::DataReader& fields) override;
  int SaleImpressionSampleRate = 0;  // of 100, which analytics hear of

  Ref<const Shop::Purchase> PurchaseInProgress() const override { return _purchase; }
  Task<> MakePurchase(Ref<const Shop::PaymentMethod> method, std::string saleId, Drop drop,
                      std::string description) override;
  void UpgradeSubscription(std::string fromProductId, Ref<const Shop::IapItem> to) override;
  // Returned by reference, and UpdateSales replaces the content, so copy what is needed beyond the
  // next co_await.
  const std::vector<Sale>& Sales() const override { return _sales; }
  void UpdateSales(const WireSales* sales);  // all that are left: none for none
  Sale FindSale(std::string_view productId, const std::string& saleId) const;  // or another one with that product
  Task<Ref<const Shop::CashShop>> GetCashShop() override;
  Task<Ref<const Shop::IapItem>> FindIapItem(std::string productId);  // none: the shop doesn't have it
  Task<Sale> GetIapSale(std::string saleId) override;
  Task<Shop::ClaimPaymentCardResult> ClaimPaymentCardAsync(std::string cardId) override;
  Task<> LogSaleImpression(ShopTracking::SaleAnalyticsData sale) override;
  void ReportPurchaseButtonTap(const Shop::PaymentMethod& method) override;

  Task<Ref<const GameItem>> BuyItem(Ref<const GameItem> item) override;
  Task<Shop::BoughtOffer> RequestBuyOfferAsync(Ref<const Shop::ItemCollection> collection, int sectionIndex,
                                               int offerIndex, int amount) override;
  Task<std::string> SellItems(Items items) override;
  Task<> SellGoldBars(Items items) override;

  std::optional<CurrencyCost> GetRecyclePrice(const GameItem& item) const override;
  Task<Ref<const GameItem>> RecycleAsync(Ref<const GameItem> item) override;
  std::optional<std::string> GiftingUserId() const override { return _giftingUserId; }
  // Lasts for one session at most: it's reset both when a session begins and when it ends.
  void SetGiftingUserId(std::optional<std::string> userId) override { _giftingUserId = std::move(userId); }
  Task<Ref<const GameItem>> FindOwnedContainerAsync(Ref<const GameItem> item) override;

 private:
  Task<> Begin(Shop::Purchase purchase, std::function<Task<>()> pay);  // one at a time; nothing while another one runs
  void SetPurchase(Ref<const Shop::Purchase> purchase);
  Task<> BuyRegularSale(std::string saleId, Ref<const Shop::PaymentMethod> method, Drop drop);
  Task<> PayOnTheWeb(std::string path);
  Task<bool> FetchSales();  // whether the user should see one at once
  Task<> ShowSales();

  // Null while nothing is being paid for; its address tells one purchase from another.
  Ref<const Shop::Purchase> _purchase;
  std::vector<Sale> _sales;
  Ref<const Shop::CashShop> _cashShop;  // as last heard
  std::optional<std::string> _giftingUserId;
  // Ids of sales whose impression is logged or on its way; a failed one is taken out again. The
  // end of a session doesn't empty it.
  std::set<std::string> _saleImpressionsLogged;
  Newest _showingSales;
  Spending _spending;
};

}  // namespace Vaziza
