#pragma once
#include "items/Item.h"

namespace Vaziza {

// Something that users gather while an event lasts.
struct CollectibleDescriptor final : ItemDescriptor {
  static Ref<const CollectibleDescriptor> Read(const fbs::events::Collectible& table);
  ItemDescriptorType Type() const override { return ItemDescriptorType::Collectible; }
};

class CollectibleItem final : public ItemOf<CollectibleDescriptor> {
 public:
  using ItemOf::ItemOf;
  static Ref<CollectibleItem> Read(const fbs::events::Collectible& table);
  ItemType Type() const override { return ItemType::Collectible; }
  std::string ImageUrl() const override { return Descriptor()->ThumbnailUrl; }
  void AddAmount(int64_t amount);  // may leave less than nothing, until the servers tell what there was

  std::string Subtitle;
  std::chrono::seconds SuperBoostDuration{};  // of the party that it starts
  float SuperBoostBonus = 0;                  // 0.25: a quarter more
};

}  // namespace Vaziza
