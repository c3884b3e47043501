#pragma once
#include "engine/device/StorePlugin.h"

namespace Vaziza {

namespace Shop {
struct IapItem;
}

// The store of the device. Products go by its own ids, as servers name them.
class IIapManager {
 public:
  using Product = Engine::StorePlugin::Product;

  virtual ~IIapManager() = default;
  virtual bool IsStoreInitialized() const = 0;  // it has told what it sells, if anything
  virtual Task<> WhenInitialized() const = 0;   // or after a few seconds, for those who can do without
  virtual const std::vector<Product>& GetAllProducts() const = 0;
  virtual std::optional<Product> GetProduct(std::string_view productId) const = 0;  // none: it doesn't sell that
  virtual std::optional<Product> FindActiveSubscriptionInfo() const = 0;            // that the store knows of

  // For IShopManager, who is to be asked. Each ends with the purchase, whatever it comes to: then the user has been told.
  virtual Task<> PurchaseProduct(std::string productId, std::string saleId, std::string description) = 0;
  virtual Task<> UpgradeSubscription(std::string fromProductId, Ref<const Shop::IapItem> to) = 0;
};

namespace Shop {
struct PaymentMethod;

std::string GetInappPrice(std::string_view productId);       // "4,99 €"; "N/A" if the store doesn't sell it
std::string GetDisplayPrice(const PaymentMethod& method);    // of what costs money, or nothing
}  // namespace Shop

}  // namespace Vaziza
