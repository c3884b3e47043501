/*
 * Copies a serialized table into a new descriptor and hands it out as const, so that whoever
 * shares it can't change it through that reference.
 */
#include "avatar/CharacterDescriptor.h"

namespace Vaziza {

Ref<const CharacterDescriptor> CharacterDescriptor::Read(const fbs::character::CharacterDescriptor& table) {
  using flatbuffers::GetString;
  auto character = std::make_shared<CharacterDescriptor>();
  character->Id = GetString(table.id());
  character->Name = GetString(table.species_name());
  // A table without shop attributes gets default ones, so the setter has a value either way.
  character->SetShopAttributes(
      Vaziza::ShopAttributes::Read(table.shop_attributes()).value_or(Vaziza::ShopAttributes()));
  character->ImageUrl = GetString(table.image_url());
  character->ThumbnailUrl = GetString(table.thumbnail_url());
  character->ParentId = GetString(table.parent_id());
  character->IconOverrideURL = GetString(table.icon_url());
  character->SkeletonType = table.skeleton_type();
  character->AssetVersion = GetAssetVersion(table.asset());
  return character;
}

}  // namespace Vaziza
