/*
 * Keeps one table that ties each page of the closet to its id, its group of clothes and the type
 * whose colours can be chosen there. The position of a row is the value of its page, so going from
 * a page to its data is an index, and going back is a search that falls back to All. Labels come
 * from the group where there is one and are spelled out for the other pages.
 */
#include "screens/closet/PageGroup.h"

#include "l10n/strings/screens/closet.h"


namespace Vaziza::UI {

namespace {

struct Row {
  std::string_view Id;
  std::optional<ClothingGroupType> Group{};
  std::optional<ClothingType> Colors{};
};

// The rows must stand in the order of PageGroup. The size only catches a row too many: with one
// too few, the last would be empty and those after the gap would belong to the wrong pages.
constexpr std::array<Row, size_t(PageGroup::Freckles) + 1> Rows{{
    {"all"},
    {"saved-outfits"},
    {"pets"},
    {"sets"},
    {"layers"},
    {"all", ClothingGroupType::All},
    {"tops", ClothingGroupType::Top},
    {"bottoms", ClothingGroupType::Bottom},
    {"one-piece", ClothingGroupType::FullBody},
    {"auras", ClothingGroupType::Aura},
    {"accessories", ClothingGroupType::Accessory},
    {"shoes", ClothingGroupType::Shoe},
    {"skin", ClothingGroupType::Skin},
    {"hair-front", ClothingGroupType::Hair, ClothingType::HairFront},
    {"hair-back", ClothingGroupType::HairBack, ClothingType::HairBack},
    {"eyes", ClothingGroupType::Eyes, ClothingType::Eye},
    {"face-hair", ClothingGroupType::Eyebrows, ClothingType::Eyebrow},
    {"nose", ClothingGroupType::Nose},
    {"mouth", ClothingGroupType::Mouth, ClothingType::Mouth},
    {"freckles", ClothingGroupType::Extras},
}};
const Row& RowOf(PageGroup page) { return Rows.at(size_t(page)); }

}  // namespace

std::string_view GetId(PageGroup page) { return RowOf(page).Id; }
std::optional<ClothingGroupType> ToClothingGroupType(PageGroup page) { return RowOf(page).Group; }
std::optional<ClothingType> ColorsOf(PageGroup page) { return RowOf(page).Colors; }

PageGroup ToPageGroup(std::string_view id) {
  // The first row is skipped because BodyModifiers bears the id "all" as well. So "all" is found
  // at position 5, which is All, and "tops" at 6, which is Tops.
  const auto found = std::ranges::find(Rows.begin() + 1, Rows.end(), id, &Row::Id);
  return found == Rows.end() ? PageGroup::All : PageGroup(found - Rows.begin());
}

PageGroup ToPageGroup(ClothingGroupType group) {
  // Rows without a group hold an empty optional, which equals no given group, so they are not
  // found here.
  const auto found = std::ranges::find(Rows, std::optional(group), &Row::Group);
  return found == Rows.end() ? PageGroup::All : PageGroup(found - Rows.begin());
}

// Of the pages without a group, four are named below, and the default is left for Layers.
LocalizedString LabelOf(PageGroup page) {
  if (const auto group = ToClothingGroupType(page)) return ClosetDisplayName(*group);
  switch (page) {
    case PageGroup::BodyModifiers: return Strings::body;
    case PageGroup::SavedOutfits: return Strings::saved_outfits;
    case PageGroup::Pets: return Strings::pets;
    case PageGroup::Sets: return Strings::sets;
    default: return Strings::layers;
  }
}

// On these pages the closet brings the figure nearer.
bool IsAboutTheFace(PageGroup page) {
  using enum PageGroup;
  return page == Eyes || page == FaceHair || page == Nose || page == Mouth || page == Freckles || page == HairFront ||
         page == HairBack;
}

}  // namespace Vaziza::UI
