#pragma once
#include "items/Item.h"

namespace Vaziza {

// What crews give: "diamond", "gold". Nothing more is known of one than its name.
struct GiftPackDescriptor final : ItemDescriptor {
  static Ref<const GiftPackDescriptor> Of(const GameItem& item);
  ItemDescriptorType Type() const override { return ItemDescriptorType::GiftPack; }
};

class GiftPackItem final : public ItemOf<GiftPackDescriptor> {
 public:
  using ItemOf::ItemOf;
  ItemType Type() const override { return ItemType::GiftPack; }
};

}  // namespace Vaziza
