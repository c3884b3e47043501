#pragma once
#include "items/CurrencyCost.h"
#include "items/ItemTypes.h"

namespace Vaziza {

class GameItem;

// What the shop knows of an item. New ones cost nothing, can't be sold or traded, and have no rarity.
struct ShopAttributes {
  std::optional<CurrencyCost> Cost{};
  std::optional<CurrencyCost> SellPrice{};  // none: the shop does not take it back
  bool Exclude = false, IsTradable = false;
  Clock::Utc BecomesTradableAt{};
  ItemRarity Rarity = ItemRarity::None;
  std::string SignatureImageUrl{}, ThumbnailSignatureImageUrl{};  // of its creator
  std::vector<fbs::item::ColorTag> ColorTags{};

  static std::optional<ShopAttributes> Read(const fbs::item::ShopAttributes* table);  // none for none
  flatbuffers::Offset<fbs::item::ShopAttributes> Serialize(WireBuilder& builder) const;
};

// What simple kinds of items carry with them.
struct DescriptorMetadata {
  std::string Name{};
  Vaziza::ShopAttributes ShopAttributes{};

  static std::optional<DescriptorMetadata> Read(const fbs::item::DescriptorMetadata* table);
  static DescriptorMetadata Of(const GameItem& item);  // as far as its descriptor is there
  flatbuffers::Offset<fbs::item::DescriptorMetadata> Serialize(WireBuilder& builder) const;
};

// What the marketplace has of an item.
struct ListingMetadata {
  int32_t ListingsCount = 0;
  std::optional<CurrencyCost> FloorPrice{}, AveragePrice{};

  static ListingMetadata Read(const fbs::shop::MarketplaceListingMetadata& table);
  static ListingMetadata Read(const fbs::networking::socket::shop::marketplace::GetListingMetadataResponse& response);
};

}  // namespace Vaziza
