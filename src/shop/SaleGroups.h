#pragma once
#include "engine/device/StorePlugin.h"
#include "shop/IAPSaleV2.h"
#include "shop/IapItem.h"

namespace Vaziza::Shop {

using StoreProduct = Engine::StorePlugin::Product;

// Whether each way to pay for it works on this device.
bool IsValid(const IAPSaleV2& sale);

// A pack of gold, or something else that the shop always has.
struct GoldPackItem {
  Ref<const IapItem> Item;
  std::optional<StoreProduct> Product;  // none: the store doesn't sell it
};

// One card of the shop: a sale, or a pack.
struct CashShopSaleEntry {
  Ref<const IAPSaleV2> Sale{};
  std::optional<GoldPackItem> GoldPack{};
};

// Cards of which one is shown at a time.
struct CashShopSaleGroup {
  std::vector<CashShopSaleEntry> Entries{};

  CashShopSaleGroup() = default;
  explicit CashShopSaleGroup(Ref<const IAPSaleV2> sale) { Entries.push_back({.Sale = std::move(sale)}); }
  explicit CashShopSaleGroup(GoldPackItem pack) { Entries.push_back({.GoldPack = std::move(pack)}); }
  explicit CashShopSaleGroup(std::span<const Ref<IAPSaleV2>> sales);

  size_t DefaultEntryIndex() const;
  Ref<const IAPSaleV2> DefaultSale() const;  // may be none
};

// Those that can be bought, together with all others of their groups.
std::vector<CashShopSaleGroup> GroupSales(std::span<const Ref<IAPSaleV2>> sales);

}  // namespace Vaziza::Shop
