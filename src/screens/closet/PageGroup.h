#pragma once
#include "items/ClothingType.h"
#include "l10n/LocalizedString.h"

namespace Vaziza::UI {

// The pages of a closet. Links and commands name them by their ids.
enum class PageGroup {
  BodyModifiers, SavedOutfits, Pets, Sets, Layers, All, Tops, Bottoms, OnePiece, Auras, Accessories, Shoes, Skin,
  HairFront, HairBack, Eyes, FaceHair, Nose, Mouth, Freckles,
};

std::string_view GetId(PageGroup page);        // "all" if it has none
PageGroup ToPageGroup(std::string_view id);    // All for what is none
PageGroup ToPageGroup(ClothingGroupType group);
std::optional<ClothingGroupType> ToClothingGroupType(PageGroup page);  // none: it shows something else than clothes
LocalizedString LabelOf(PageGroup page);
std::optional<ClothingType> ColorsOf(PageGroup page);  // that can be chosen below what it shows
bool IsAboutTheFace(PageGroup page);
constexpr PageGroup FirstOfItems = PageGroup::All, LastOfItems = PageGroup::Freckles;

}  // namespace Vaziza::UI
