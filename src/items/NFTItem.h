/*
 * Pairs a preview URL with the outfit of an avatar, as an item that is account-bound from the
 * start.
 */
#pragma once
#include "items/Item.h"

namespace Vaziza {

class Outfit;

struct NFTDescriptor final : ItemDescriptor {
  // ItemDescriptorType has no value for NFTs; NFTItem::Type tells them apart.
  ItemDescriptorType Type() const override { return ItemDescriptorType::Unknown; }
  std::string PreviewUrl;
};

// A whole avatar that somebody owns.
class NFTItem final : public ItemOf<NFTDescriptor> {
 public:
  NFTItem(Ref<const NFTDescriptor> descriptor, Ref<const ItemMetaData> metadata, Ref<const Vaziza::Outfit> outfit)
      : ItemOf(std::move(descriptor), {.IsAccountBound = true, .Metadata = std::move(metadata)}),
        Outfit(std::move(outfit)) {}
  ItemType Type() const override { return ItemType::NFT; }
  const Ref<const Vaziza::Outfit> Outfit;
};

}  // namespace Vaziza
