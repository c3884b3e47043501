/*
 * Fills descriptors from wire data and answers what depends on their kind. Shop attributes are the
 * source of rarity and tradability, so these are set together and never apart here. Choosing an
 * asset version is separate and needs no descriptor.
 */
#include "items/ItemDescriptor.h"

#include "content/Asset.h"
#include "items/CurrencyDescriptor.h"
#include "net/WireRead.h"

namespace Vaziza {

void ItemDescriptor::SetShopAttributes(std::optional<Vaziza::ShopAttributes> attributes) {
  ShopAttributes = std::move(attributes);
  // Read from the member, as the parameter has been moved from. Without attributes both values
  // fall back, which is what makes Item::IsDefaultItem() true.
  Rarity = ShopAttributes ? ShopAttributes->Rarity : ItemRarity::None;
  IsTradable = ShopAttributes && ShopAttributes->IsTradable;
}

void ItemDescriptor::SetMetadata(const fbs::item::DescriptorMetadata* table) {
  // A table that can't be read clears the name and the attributes rather than keeping the old
  // ones.
  auto metadata = DescriptorMetadata::Read(table).value_or(DescriptorMetadata());
  Name = std::move(metadata.Name);
  SetShopAttributes(std::move(metadata.ShopAttributes));
}

std::string ItemDescriptor::SignatureImageUrl(bool useThumbnail) const {
  if (!ShopAttributes) return "";
  return useThumbnail ? ShopAttributes->ThumbnailSignatureImageUrl : ShopAttributes->SignatureImageUrl;
}

GameItemType ToGameItemType(const ItemDescriptor& descriptor) {
  switch (descriptor.Type()) {
    case ItemDescriptorType::Clothing: return GameItemType::Clothing;
    case ItemDescriptorType::Furniture: return GameItemType::Furniture;
    case ItemDescriptorType::Emote: return GameItemType::Emote;
    case ItemDescriptorType::Character: return GameItemType::Pet;
    case ItemDescriptorType::Container: return GameItemType::Container;
    case ItemDescriptorType::Set: return GameItemType::Set;
    case ItemDescriptorType::Currency: return static_cast<const CurrencyDescriptor&>(descriptor).GameItemType;
    default: return GameItemType::Unknown;
  }
}

uint32_t GetAssetVersion(const fbs::asset::AssetInfo* asset, int32_t minSerializationFormat) {
  // One below the minimum, so that the minimum itself still qualifies.
  int64_t bestFormat = minSerializationFormat - 1;
  uint32_t version = 0;
  for (auto* entry : Entries(asset ? asset->versions() : nullptr)) {
    const int64_t format = entry->serialization_format();
    // With a minimum of 4 and a client that reads up to 6, formats 3, 5, 6 and 7 leave the version
    // of 6. Of two entries with the same format the first wins.
    if (format <= bestFormat || format > Asset::SerializationFormat) continue;
    bestFormat = format;
    version = entry->version();
  }
  return version;
}

}  // namespace Vaziza
