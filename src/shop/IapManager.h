#pragma once
#include "core/Newest.h"
#include "net/Changes.h"
#include "shop/IIapManager.h"
#include "shop/PurchaseJournal.h"

namespace Vaziza {

namespace Shop {
class IAPSaleV2;
struct PurchaseIapResult;
}  // namespace Shop

// Between the store of the device and our servers. What the store has taken money for is handed to the servers with its
// receipt, and confirmed to the store once they have given the goods. Until then it is kept and tried again: in this
// session, in the next one of whoever has paid, and when the store hands it over anew. A receipt that the servers know
// already brings nothing more.
class IapManager final : public ModuleOf<IapManager, IIapManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void ReadFields(Engine::DataReader& fields) override;

  bool IsStoreInitialized() const override { return _isInitialized; }
  Task<> WhenInitialized() const override;
  const std::vector<Product>& GetAllProducts() const override { return _products; }
  std::optional<Product> GetProduct(std::string_view productId) const override;
  std::optional<Product> FindActiveSubscriptionInfo() const override;
  Task<> PurchaseProduct(std::string productId, std::string saleId, std::string description) override;
  Task<> UpgradeSubscription(std::string fromProductId, Ref<const Shop::IapItem> to) override;

 private:
  using Store = Engine::StorePlugin;
  struct ProductIds {  // ours, the store's, and those that it has for tests
    std::string id, storeId, testId;
    void ReadFields(Engine::DataReader& fields);
  };

  Task<> InitializeStore();
  Task<> Add(std::vector<Store::Definition> definitions);
  Task<> SynchroniseRemoteIapDefinitions();

  Task<> WaitFor(std::string productId, std::function<void()> start);  // the end of its purchase
  void End(const std::string& productId);
  void OnCompleted(const Store::Purchase& purchase);
  void RememberPlan(const std::string& productId);  // or the next one would be paid for beside it
  void OnFailed(const std::string& id, Store::Failure failure);
  void AcknowledgeAll();
  void Acknowledge(const std::string& transactionId);
  Task<> AcknowledgeAsync(Store::Purchase purchase, PurchaseJournal::Entry known);
  Task<Shop::PurchaseIapResult> BuyIap(Store::Purchase purchase, std::string saleId);
  Task<> TellOf(Store::Purchase purchase, std::string saleId, Ref<const Shop::IAPSaleV2> sale,
                Shop::PurchaseIapResult result);

  std::vector<ProductIds> _consumables, _subscriptions;
  bool _isInitialized = false, _isSessionActive = false;
  std::vector<Product> _products;
  std::optional<Clock::Utc> _definitionsAddedAt;

  std::map<std::string, TaskSource<>> _waiting;  // by product
  Ref<const Shop::IapItem> _planChange;          // that the store is about to make
  struct Unconfirmed {
    Store::Purchase Purchase;
    PurchaseJournal::Entry Known;
    bool IsRefused = false;  // by the servers, in this session
  };
  std::map<std::string, Unconfirmed> _unconfirmed;  // by transaction
  int _pause = 0;  // before the next attempt, in milliseconds
  Newest _retrying;
  Changes _changes;
};

}  // namespace Vaziza
