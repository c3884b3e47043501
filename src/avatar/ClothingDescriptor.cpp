/*
 * Builds descriptors of clothing from a server's table or from values that the program supplies
 * itself. Both ways end in Complete, which derives the fields that follow from others, so id and
 * type must be set before it is called.
 */
#include "avatar/ClothingDescriptor.h"

#include "avatar/LegacyClothing.h"
#include "core/Constants.h"
#include "net/WireRead.h"

namespace Vaziza {

namespace {

void Complete(ClothingDescriptor& clothing, std::string characterId) {
  clothing.CharacterId = characterId.empty() ? "Humanoid" : std::move(characterId);
  clothing.IsHumanoid = clothing.CharacterId == "Humanoid";
  // Both conditions count: an effect without the prefix still has to be owned, as does a piece of
  // another type that has it.
  const bool isBodySize =
      clothing.ClothingType == ClothingType::Effect && clothing.Id.starts_with(Constants::LocalBodySizeIdPrefix);
  clothing.RequiresOwnership = clothing.ClothingType != ClothingType::Body && !isBodySize;
}

}  // namespace

Ref<const ClothingDescriptor> ClothingDescriptor::Read(const fbs::clothing::ClothingDescriptor& table, bool isBuiltIn) {
  using flatbuffers::GetString;
  auto clothing = std::make_shared<ClothingDescriptor>();
  clothing->Id = GetString(table.id());
  clothing->Name = GetString(table.name());
  clothing->SetShopAttributes(Vaziza::ShopAttributes::Read(table.shop_attributes()).value_or(Vaziza::ShopAttributes()));
  clothing->ImageUrl = GetString(table.image_url());
  clothing->ThumbnailUrl = GetString(table.thumbnail_url());
  clothing->LinkedId = GetString(table.link_equip_id());
  clothing->ItemSkeletonId = OptionalText(table.item_skeleton_id());
  clothing->AnimationOverrides = Texts(table.animation_overrides());
  clothing->ClothingType = table.type();
  clothing->Gender = table.gender();
  clothing->AssetVersion = GetAssetVersion(table.asset(), 2);
  // Version 0 means that no bundle can be loaded, so the older art is read instead. This may give
  // null; ClothingAsset::LoadAsync chooses its way by whether the result is there.
  if (clothing->AssetVersion == 0) clothing->RenderData = LegacyClothingRenderData::Read(table);
  // A count of 0 becomes 1, and 250 becomes 100.
  clothing->StyleCount = std::clamp(table.number_of_styles(), 1u, 100u);  // each gets a page
  clothing->IsBuiltIn = isBuiltIn;
  Complete(*clothing, GetString(table.character_id()));
  return clothing;
}

Ref<const ClothingDescriptor> ClothingDescriptor::MakeLocal(std::string id, std::string name,
                                                            Vaziza::ClothingType type, std::string skeletonId) {
  auto clothing = std::make_shared<ClothingDescriptor>();
  clothing->Id = std::move(id);
  clothing->Name = std::move(name);
  clothing->ClothingType = type;
  clothing->IsBuiltIn = true;
  // An empty skeleton id makes it clothing for people. The asset version stays 0 and there is no
  // render data.
  Complete(*clothing, std::move(skeletonId));
  return clothing;
}

}  // namespace Vaziza
