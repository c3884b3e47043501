/*
 * Merges rewards with the same key into one entry with their summed amount, and on request sorts
 * the entries by group and rank. An entry stands where its key was first met, and the stable sort
 * keeps that order among equals.
 */
#include "events/season/SeasonRewards.h"

#include "base/Numbers.h"

namespace Vaziza {

namespace {

enum class ItemGroup { Currency, Consumable, Avatar, Furniture };  // in this order

ItemGroup GroupOf(const GameItem& item) {
  if (item.IsCurrency()) return ItemGroup::Currency;
  if (item.Type == GameItemType::Container) return ItemGroup::Consumable;
  return item.Type == GameItemType::Furniture ? ItemGroup::Furniture : ItemGroup::Avatar;
}

int RankOf(const GameItem& item) {
  return static_cast<int>(item.Type == GameItemType::Gold ? ItemRarity::Mythical : item.Rarity);
}

}  // namespace

GameItemList GroupedBasicRewards(const GameItemList& rewards) {
  GameItemList grouped;
  std::unordered_map<ItemKey, size_t> places;
  std::vector<double> amounts;
  for (auto& reward : rewards) {
    // For a new key grouped.size() is the index that push_back is about to fill; a known key keeps
    // its first place.
    const auto [place, isNew] = places.try_emplace(reward->Key(), grouped.size());
    if (isNew) {
      grouped.push_back(reward);
      amounts.push_back(0);
    }
    amounts[place->second] += reward->Amount;
  }
  // Sums are doubles: 2000000000 twice gives 4000000000, cut here to 2147483647.
  for (size_t i = 0; i < grouped.size(); ++i) grouped[i] = grouped[i]->WithAmount(Saturate<int32_t>(amounts[i]));
  return grouped;
}

GameItemList GroupedRewards(const GameItemList& rewards) {
  auto grouped = GroupedBasicRewards(rewards);
  std::ranges::stable_sort(grouped, {}, [](auto& item) { return std::pair(GroupOf(*item), -RankOf(*item)); });
  return grouped;
}

}  // namespace Vaziza
