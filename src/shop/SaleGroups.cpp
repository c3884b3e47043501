/*
 * Sorts sales into the cards of the shop and picks the one to show first. GroupSales uses IsValid
 * to decide which sales bring a card, and DefaultSale relies on DefaultEntryIndex.
 */
#include "shop/SaleGroups.h"

#include "shop/IIapManager.h"

namespace Vaziza::Shop {

// A single unusable method rules the sale out, but a sale without methods passes. Without a store
// manager no product id counts.
bool IsValid(const IAPSaleV2& sale) {
  const auto* store = Module::TryGet<IIapManager>();
  return std::ranges::all_of(sale.PaymentMethods, [&](auto& method) {
    return method->IsFree() || method->Cost || (method->ProductId && store && store->GetProduct(*method->ProductId)) ||
           (method->IsWeb() && method->WebUsdPrice != 0);
  });
}

CashShopSaleGroup::CashShopSaleGroup(std::span<const Ref<IAPSaleV2>> sales) {
  for (auto& sale : sales) Entries.push_back({.Sale = sale});
}

// Also 0 for an empty group, so check that before using it as an index.
size_t CashShopSaleGroup::DefaultEntryIndex() const {
  if (Entries.empty() || !Entries.front().Sale || Entries.front().Sale->GroupId.empty()) return 0;
  const auto chosen =
      std::ranges::find_if(Entries, [](auto& entry) { return entry.Sale && entry.Sale->IsGroupDefault; });
  return chosen == Entries.end() ? 0 : static_cast<size_t>(chosen - Entries.begin());
}

Ref<const IAPSaleV2> CashShopSaleGroup::DefaultSale() const {
  return Entries.empty() ? nullptr : Entries[DefaultEntryIndex()].Sale;
}

std::vector<CashShopSaleGroup> GroupSales(std::span<const Ref<IAPSaleV2>> sales) {
  std::map<std::string, std::vector<Ref<IAPSaleV2>>> byGroup;
  for (auto& sale : sales) {
    if (!sale->GroupId.empty()) byGroup[sale->GroupId].push_back(sale);
  }
  std::vector<CashShopSaleGroup> groups;
  // A group stands where its first valid sale does, and extract keeps it from coming twice. If A
  // and C share a group, only A is invalid and B is alone, then A, B, C give [B], [A, C].
  for (auto& sale : sales) {
    if (!IsValid(*sale)) continue;
    if (sale->GroupId.empty()) groups.emplace_back(Ref<const IAPSaleV2>(sale));
    else if (const auto group = byGroup.extract(sale->GroupId)) groups.emplace_back(group.mapped());
  }
  return groups;
}

}  // namespace Vaziza::Shop
