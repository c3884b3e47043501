/*
 * Reads emotes that servers describe: descriptors with their shop data and asset version, and from
 * a table of what is owned, the stacks of items that refer to such a descriptor.
 */
#include "avatar/EmoteItem.h"

#include "core/Dates.h"
#include "items/IDescriptors.h"
#include "items/StackReader.h"

namespace Vaziza {

Ref<const EmoteDescriptor> EmoteDescriptor::Read(const fbs::emote::EmoteDescriptor& table, bool isBuiltIn) {
  using flatbuffers::GetString;
  auto emote = std::make_shared<EmoteDescriptor>();
  emote->Id = GetString(table.id());
  emote->Name = GetString(table.name());
  emote->SetShopAttributes(Vaziza::ShopAttributes::Read(table.shop_attributes()));
  emote->ImageUrl = GetString(table.image_url());
  emote->ThumbnailUrl = GetString(table.thumbnail_url());
  emote->AssetVersion = GetAssetVersion(table.asset(), 5);
  emote->IsBuiltIn = isBuiltIn;
  return emote;
}

std::vector<Ref<EmoteItem>> EmoteItem::Read(const fbs::emote::EmoteItem& table) {
  const auto descriptor = GetDescriptor<EmoteDescriptor>(flatbuffers::GetString(table.descriptor_id()));
  // ReadStacks splits the table into items; the callback gives the same time of update to each
  // item it is called with, as the table has just one.
  return ReadStacks<EmoteItem>(table, descriptor,
                               [&](EmoteItem& item, bool) { item.UpdatedAt = FromUnixSeconds(table.updated_at()); });
}

}  // namespace Vaziza
