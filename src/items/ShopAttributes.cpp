/*
 * Converts what the shop and the marketplace tell of items between wire tables and plain structs.
 * Reading treats missing parts as none or as defaults, so callers need not know which fields a
 * server has filled. Writing finishes the inner strings, vectors and tables first and then passes
 * their offsets to the outer table, which FlatBuffers requires.
 */
#include "items/ShopAttributes.h"

#include "core/Dates.h"
#include "items/GameItem.h"
#include "items/ItemDescriptor.h"
#include "net/WireBuilder.h"
#include "net/WireRead.h"

namespace Vaziza {

std::optional<ShopAttributes> ShopAttributes::Read(const fbs::item::ShopAttributes* table) {
  if (!table) return std::nullopt;
  ShopAttributes attributes{.Cost = CurrencyCost::Read(table->cost()),
                            .Exclude = table->exclude(),
                            .IsTradable = table->tradable(),
                            .BecomesTradableAt = FromUnixSeconds(table->tradable_at()),
                            .Rarity = ReadRarity(table->rarity()),
                            .SignatureImageUrl = flatbuffers::GetString(table->signature_image_url()),
                            .ThumbnailSignatureImageUrl =
                                flatbuffers::GetString(table->thumbnail_signature_image_url())};
  // Read only if present, because a missing price has a meaning of its own: recycling passes over
  // items without one.
  if (table->sell_price()) attributes.SellPrice = CurrencyCost::Read(table->sell_price());
  // Whoever shows the small signature can rely on this field alone; it is empty only if there is
  // no signature image at all.
  if (attributes.ThumbnailSignatureImageUrl.empty()) {
    attributes.ThumbnailSignatureImageUrl = attributes.SignatureImageUrl;
  }
  for (auto tag : Entries(table->color_tags())) attributes.ColorTags.push_back(fbs::item::ColorTag(tag));
  return attributes;
}

flatbuffers::Offset<fbs::item::ShopAttributes> ShopAttributes::Serialize(WireBuilder& builder) const {
  // An offset that is never set stays null, and its field is then left out of the table.
  flatbuffers::Offset<fbs::item::CurrencyCost> cost, sellPrice;
  if (Cost) cost = Cost->Serialize(builder);
  if (SellPrice) sellPrice = SellPrice->Serialize(builder);
  const auto colorTags = builder->CreateVector(ColorTags);
  flatbuffers::Offset<flatbuffers::String> signature;
  if (!SignatureImageUrl.empty()) signature = builder.Text(SignatureImageUrl);
  // BecomesTradableAt and the small signature image are not written. Reading the result back gives
  // the small image the address of the full one.
  return fbs::item::CreateShopAttributes(builder, cost, 0, Rarity, sellPrice, 0, false, IsTradable, colorTags, Exclude,
                                         0, signature);
}

std::optional<DescriptorMetadata> DescriptorMetadata::Read(const fbs::item::DescriptorMetadata* table) {
  if (!table) return std::nullopt;
  // Only a missing table gives none. A table without shop attributes gives the name together with
  // default attributes.
  return DescriptorMetadata{flatbuffers::GetString(table->name()),
                            Vaziza::ShopAttributes::Read(table->shop_attributes()).value_or(Vaziza::ShopAttributes())};
}

DescriptorMetadata DescriptorMetadata::Of(const GameItem& item) {
  const auto descriptor = item.Descriptor();
  // Without a descriptor the name is empty and the attributes are defaults, which is no different
  // from an item that the shop knows nothing of.
  if (!descriptor) return {};
  return {descriptor->Name, descriptor->ShopAttributes.value_or(Vaziza::ShopAttributes())};
}

flatbuffers::Offset<fbs::item::DescriptorMetadata> DescriptorMetadata::Serialize(WireBuilder& builder) const {
  const auto name = builder.Text(Name);
  // The attributes are an argument, so they are complete before the outer table is begun.
  return fbs::item::CreateDescriptorMetadata(builder, name, ShopAttributes.Serialize(builder));
}

namespace {

// Takes any table with these three accessors, so that two unrelated wire types share one reading.
ListingMetadata ReadListing(const auto& table) {
  auto first = [](auto* prices) {
    // Just the first price counts: of 120 and 80 it is 120. A missing or empty list gives none,
    // which differs from a price of zero.
    return prices && prices->size() > 0 ? std::optional(CurrencyCost::Read(prices->Get(0))) : std::nullopt;
  };
  return {table.listings_count(), first(table.floor_prices()), first(table.avg_prices())};
}

}  // namespace

ListingMetadata ListingMetadata::Read(const fbs::shop::MarketplaceListingMetadata& table) { return ReadListing(table); }
ListingMetadata ListingMetadata::Read(
    const fbs::networking::socket::shop::marketplace::GetListingMetadataResponse& response) {
  return ReadListing(response);
}

}  // namespace Vaziza
