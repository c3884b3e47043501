#pragma once
#include "items/ShopAttributes.h"

namespace Vaziza {

// What is known of an item, whoever owns it: each kind of item has its own. Items only carry its id. Descriptors are
// filled where they are made and never change once they are shared; newer ones take their place (items/IDescriptors.h).
struct ItemDescriptor {
  virtual ~ItemDescriptor() = default;
  virtual ItemDescriptorType Type() const = 0;

  std::string Id, Name;
  ItemRarity Rarity = ItemRarity::None;
  bool IsTradable = false;
  std::optional<Vaziza::ShopAttributes> ShopAttributes;
  std::string ImageUrl, ThumbnailUrl;
  std::string LinkedId;                       // of what comes with it: the hair behind the head
  std::optional<std::string> ItemSkeletonId;  // of the bones that it brings, if it brings any
  std::vector<std::string> AnimationOverrides;  // names of the animations that it changes

  void SetShopAttributes(std::optional<Vaziza::ShopAttributes> attributes);  // rarity and tradability with them
  void SetMetadata(const fbs::item::DescriptorMetadata* table);              // name and shop attributes
  bool HasEffects() const { return ItemSkeletonId || !AnimationOverrides.empty(); }
  std::string SignatureImageUrl(bool useThumbnail = false) const;  // empty: its creator did not sign it
};

GameItemType ToGameItemType(const ItemDescriptor& descriptor);

// The version of an asset that this client can load best; 0: it can load none.
uint32_t GetAssetVersion(const fbs::asset::AssetInfo* asset, int32_t minSerializationFormat = 4);

}  // namespace Vaziza
