#pragma once
#include "items/Item.h"

namespace Vaziza {

// A movement that any avatar can play.
struct EmoteDescriptor final : ItemDescriptor {
  static Ref<const EmoteDescriptor> Read(const fbs::emote::EmoteDescriptor& table, bool isBuiltIn = false);
  ItemDescriptorType Type() const override { return ItemDescriptorType::Emote; }

  uint32_t AssetVersion = 0;  // 0: it has no asset that this client can load
  bool IsBuiltIn = false;     // it came with the program
};

class EmoteItem final : public ItemOf<EmoteDescriptor> {
 public:
  using ItemOf::ItemOf;
  ItemType Type() const override { return ItemType::Emote; }
  static std::vector<Ref<EmoteItem>> Read(const fbs::emote::EmoteItem& table);  // what is bound has a stack of its own
};

}  // namespace Vaziza
