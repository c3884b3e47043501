/*
 * Sorts clothing types into the tabs of the user's own closet by way of their group, and copies
 * the shop's categories out of the wire tables into strings that outlive the message.
 */
#include "items/ClosetCategory.h"

namespace Vaziza {

using flatbuffers::GetString;

std::optional<MyClosetTab> ToMyClosetTab(ClothingType type) {
  using enum MyClosetTab;
  switch (ToClothingGroupType(type)) {
    case ClothingGroupType::All: return All;
    case ClothingGroupType::Skin: return Skin;
    case ClothingGroupType::Hair: return HairFront;
    case ClothingGroupType::HairBack: return HairBack;
    case ClothingGroupType::Eyes: return Eyes;
    // This group holds both brows and beards, so the type itself has to decide: FaceHair goes to
    // FacialHair, Eyebrow to Brows.
    case ClothingGroupType::Eyebrows: return type == ClothingType::FaceHair ? FacialHair : Brows;
    case ClothingGroupType::Nose: return Nose;
    case ClothingGroupType::Mouth: return Mouth;
    case ClothingGroupType::Extras: return Freckles;
    case ClothingGroupType::Top: return Tops;
    case ClothingGroupType::Bottom: return Bottoms;
    case ClothingGroupType::FullBody: return OnePiece;
    case ClothingGroupType::Accessory: return Accessories;
    case ClothingGroupType::Shoe: return Shoes;
    case ClothingGroupType::Aura: return Auras;
    default: return std::nullopt;
  }
}

static std::vector<ClosetCategory::Subcategory> Read(
    const fbs::networking::socket::shop::closet::ClosetCategory& table) {
  std::vector<ClosetCategory::Subcategory> read;
  // The null check is part of the loop condition, so a category without subcategories gives an
  // empty vector. Each entry also carries the id of its category and can be used apart from it.
  for (unsigned i = 0; table.subcategories() && i < table.subcategories()->size(); ++i) {
    const auto& subcategory = *table.subcategories()->Get(i);
    read.push_back({GetString(subcategory.display_name()), GetString(subcategory.id()), GetString(table.id())});
  }
  return read;
}

ClosetCategory::ClosetCategory(const fbs::networking::socket::shop::closet::ClosetCategory& table)
    : DisplayName(GetString(table.display_name())), Id(GetString(table.id())), Subcategories(Read(table)) {}

}  // namespace Vaziza
