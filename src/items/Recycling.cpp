/*
 * Adds up what items bring when they are recycled, either in one row per rarity or over all of
 * them. Both ways use AddEarnings, which keeps one entry per currency in the order in which
 * currencies first turn up; the callers arrange items or entries around that. Sums stay in 64 bits
 * until ToCost narrows them.
 */
#include "items/Recycling.h"

#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "items/Item.h"

namespace Vaziza {

CurrencyCost RecyclingEarnings::ToCost() const {
  auto cost = Currency;
  // Limited before the cast: 3,000,000,000 becomes 2,147,483,647 and does not wrap to a negative
  // number.
  cost.Amount = int32_t(std::min<int64_t>(Amount, std::numeric_limits<int32_t>::max()));
  return cost;
}

static void AddEarnings(std::vector<RecyclingEarnings>& earnings, const GameItem& item) {
  const auto attributes = GetShopAttributes(item);
  if (!attributes || !attributes->SellPrice) return;
  auto currency = *attributes->SellPrice;
  // Taking the amount out leaves a bare currency to search by, so prices of 5 and 20 in one
  // currency share an entry. Widening comes before the product: 100,000 times 50,000 does not fit
  // into 32 bits.
  const int64_t amount = int64_t(std::exchange(currency.Amount, 0)) * item.Amount;
  if (amount == 0) return;
  const auto found = std::ranges::find(earnings, currency, &RecyclingEarnings::Currency);
  if (found == earnings.end()) earnings.push_back({currency, amount});
  else found->Amount += amount;
}

std::vector<RecyclingRow> GroupByRarity(RecycledItems items) {
  // The map keeps its keys in ascending order, which sorts the rows by rarity.
  std::map<ItemRarity, RecyclingRow> rows;
  for (auto& item : items) {
    auto& row = rows[item->Rarity];
    row.Rarity = item->Rarity;
    row.Count += item->Amount;
    row.Names.push_back(item->DisplayName());
    AddEarnings(row.Earnings, *item);
  }
  std::vector<RecyclingRow> sorted;
  for (auto& [rarity, row] : rows) {
    // Stable, so the other currencies keep their order behind the bubbles.
    std::ranges::stable_partition(row.Earnings, &RecyclingEarnings::IsBubbles);
    sorted.push_back(std::move(row));
  }
  return sorted;
}

std::vector<RecyclingEarnings> EarningsFrom(RecycledItems items) {
  std::vector<Ref<const GameItem>> sorted(items.begin(), items.end());
  // Entries follow first appearance, so the rarest items must be added first.
  std::ranges::stable_sort(sorted, std::greater(), [](auto& item) { return item->Rarity; });
  std::vector<RecyclingEarnings> earnings;
  for (auto& item : sorted) AddEarnings(earnings, *item);
  return earnings;
}

bool IsDear(const GameItem& item) {
  if (item.Rarity >= ItemRarity::Rare) return true;
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const auto owned = inventory ? inventory->Find(item.Key()) : nullptr;
  // With 3 owned and 2 in use, giving away 2 leaves 1, too few for what is worn; giving away 1
  // leaves enough.
  return owned && owned->InUseCount() > owned->Count() - item.Amount;
}

}  // namespace Vaziza
