/*
 * Reads, joins and compares lists of rewards.
 */
#include "shop/Rewards.h"

namespace Vaziza::Shop {

Rewards ReadRewards(const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>* tables) {
  const auto items = GameItem::Read(tables);
  return {items.begin(), items.end()};
}

// Null parts are skipped. Order and duplicates stay as they are.
Rewards Join(std::initializer_list<const Rewards*> parts) {
  Rewards all;
  for (auto* part : parts) {
    if (part) all.insert(all.end(), part->begin(), part->end());
  }
  return all;
}

// Ids don't count: two different things of one type and the same amount are similar.
bool HasSimilar(const Rewards& rewards, const GameItem& reward) {
  return std::ranges::any_of(rewards,
                             [&](auto& one) { return one->Type == reward.Type && one->Amount == reward.Amount; });
}

}  // namespace Vaziza::Shop
