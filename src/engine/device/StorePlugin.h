#pragma once

namespace Vaziza::Engine {

// Where things are sold for money. What is bought has to be confirmed, or the store hands it over again: in this run or
// in a later one. For the main thread; events come with a frame of their own, never from within a call.
struct StorePlugin {
  enum class ProductKind { Consumable, NonConsumable, Subscription };
  struct Definition {
    std::string Id, StoreId;  // ours, and the store's own
    ProductKind Kind = ProductKind::Consumable;
  };
  struct Product {
    std::string Id{}, StoreId{};
    std::string PriceText{}, CurrencyCode{};  // as the store writes it: "4,99 €"
    double Price = 0;
    ProductKind Kind = ProductKind::Consumable;
    bool HasReceipt = false, IsSubscribed = false;
  };
  struct Purchase {
    std::string StoreId, TransactionId, Receipt, Signature{};
  };
  enum class Failure { Unavailable, Pending, NoProduct, Signature, Cancelled, Declined, Duplicate, Unknown };
  enum class ReplacementMode { ChargeProratedPrice = 2, Deferred = 4 };  // at once, or with the next bill

  virtual ~StorePlugin() = default;
  virtual bool IsTest() const { return false; }  // it charges nothing, and has products of its own
  // Gives those that the store sells. More may be added later. Without a store: PluginError.
  virtual Task<std::vector<Product>> Register(std::vector<Definition> products);
  // Something that it sells. Both end in one of the events.
  virtual void Buy(const std::string& /*id*/, const std::string& /*description*/) {}
  virtual void ChangePlan(const std::string& /*fromId*/, const std::string& /*toId*/, ReplacementMode /*mode*/) {}
  virtual void Confirm(const std::string& /*transactionId*/) {}

  Event<const Purchase&> Completed;                  // also what earlier runs have not confirmed
  Event<const std::string& /*id*/, Failure> Failed;
};

}  // namespace Vaziza::Engine
