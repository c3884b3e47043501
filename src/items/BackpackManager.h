#pragma once
#include "items/CollectibleItem.h"

namespace Vaziza {

class GameItem;

// What belongs to the running event: things that the user gathers while it lasts, and which of their items give more
// points in it.
class BackpackManager final : public ModuleOf<BackpackManager> {
 public:
  struct ItemBoost {
    std::string ItemId;
    float Boost = 0;
  };
  struct EventItems {
    std::vector<ItemBoost> Boosts{};
    std::set<std::string> LuckyGachaItemIds{};
    std::vector<Ref<CollectibleItem>> Collectibles{};
  };
  struct BoostItem {
    Ref<Vaziza::Item> Item;
    float Boost;
    friend bool operator==(const BoostItem&, const BoostItem&) = default;
  };

  Task<> LoadAsync(Ref<AsyncContext> context) override;

  void UpdateEventData(EventItems items);  // of none, when the event is over
  void UpdateBoosts(std::vector<ItemBoost> boosts);  // when another theme of the event begins
  // One for each copy that the user has and could give away, the best first, as many as count.
  const std::vector<BoostItem>& ActiveRegularBoostItems() const { return _regularBoosts; }
  const std::vector<BoostItem>& ActiveLuckyGachaBoostItems() const { return _luckyGachaBoosts; }
  float GetItemBoost(const GameItem& item) const;

  std::vector<Ref<GameItem>> GetOwnedItems() const;  // lucky tokens first
  Ref<CollectibleItem> GetCollectibleItem(std::string_view id) const;  // also one of which the user has nothing
  Ref<CollectibleItem> AddCollectible(const GameItem& item);
  Ref<CollectibleItem> ConsumeCollectible(std::string_view id, int32_t amount);  // none: there is none of that id

 private:
  void UpdateActiveBoostItems();

  EventItems _event;
  std::vector<BoostItem> _regularBoosts, _luckyGachaBoosts;
};

}  // namespace Vaziza
