#pragma once
#include "items/CurrencyCost.h"
#include "items/ItemTypes.h"

namespace Vaziza {

class GameItem;

// What the shop gives for things that it takes back. Whoever has collected for years has more than a price can hold.
struct RecyclingEarnings {
  CurrencyCost Currency;  // which one; not how much
  int64_t Amount = 0;

  bool IsBubbles() const { return Currency.Type == fbs::item::CurrencyType::Bubbles; }
  CurrencyCost ToCost() const;  // at most what one can hold
};

struct RecyclingRow {
  ItemRarity Rarity = ItemRarity::None;
  int64_t Count = 0;
  std::vector<std::string> Names{};  // of what goes
  std::vector<RecyclingEarnings> Earnings{};  // bubbles first
};

using RecycledItems = std::span<const Ref<const GameItem>>;
std::vector<RecyclingRow> GroupByRarity(RecycledItems items);  // the most common first
std::vector<RecyclingEarnings> EarningsFrom(RecycledItems items);  // by rarity, what the rarest bring first
bool IsDear(const GameItem& item);  // rare, or worn: nobody should lose it by mistake

}  // namespace Vaziza
