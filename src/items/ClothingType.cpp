/*
 * Answers what a clothing type is and how it may be worn, from one table that is indexed by the
 * type. Each row gives a group, used for tabs and names, and a set of flags, which the small
 * predicates test one by one. The two are independent, so a type can count as a top without being
 * in the group of tops. Types beyond the table get the default row: an accessory without flags.
 */
#include "items/ClothingType.h"

#include "l10n/strings/items.h"


namespace Vaziza {

namespace {

// Each flag is a bit of its own so that a row can combine them. HairBack is Head | OnHead | Linked
// = 2 + 4 + 1024 = 1030, hence 1030 & Head is 2, which is true, and 1030 & Face is 0.
enum {
  Face = 1, Head = 2, OnHead = 4, Neck = 8, OnBody = 16, Deselectable = 32, Stackable = 64, Upper = 128, Lower = 256,
  Whole = 512, Linked = 1024,
};

struct Rules {
  ClothingGroupType Group = ClothingGroupType::Accessory;
  int Is = 0;
};

constexpr int Extra = Deselectable | Stackable;  // any number of them, or none

// By ClothingType.
constexpr Rules rules[] = {
    {ClothingGroupType::Accessory, Extra},                    // Bag
    {ClothingGroupType::Extras, Face | Head | Extra},         // Blush
    {ClothingGroupType::Skin},                                // Body
    {ClothingGroupType::FullBody, Whole},                 // Dress
    {ClothingGroupType::Accessory, Head | Neck | Extra},      // Earrings
    {ClothingGroupType::Eyes, Face | Head},                   // Eye
    {ClothingGroupType::Eyebrows, Face | Head},               // Eyebrow
    {ClothingGroupType::Eyebrows, Face | Head | Extra},       // FaceHair
    {ClothingGroupType::Extras, Face | Head | Extra},         // Freckle
    {ClothingGroupType::Accessory, Face | Head | Extra},      // Glasses
    {ClothingGroupType::Accessory, Extra},                    // Gloves
    {ClothingGroupType::HairBack, Head | OnHead | Linked},    // HairBack
    {ClothingGroupType::Hair, Head | OnHead},                 // HairFront
    {ClothingGroupType::Accessory, Extra},                    // Handbag
    {ClothingGroupType::Accessory, Head | OnHead | Extra},    // Hat
    {ClothingGroupType::Extras, Extra},                       // Mole
    {ClothingGroupType::Mouth, Face | Head},                  // Mouth
    {ClothingGroupType::Accessory, Head | Neck | Extra},      // Necklace
    {ClothingGroupType::Nose, Face | Head},                   // Nose
    {ClothingGroupType::Bottom, Lower},                     // Pants
    {ClothingGroupType::Top, Upper},                           // Shirt
    {ClothingGroupType::Shoe, Deselectable},                  // Shoes
    {ClothingGroupType::Bottom, Lower},                     // Shorts
    {ClothingGroupType::Bottom, Lower},                     // Skirt
    {ClothingGroupType::Accessory, Extra},                    // Watch
    {ClothingGroupType::Accessory, OnBody | Extra},            // Tattoo
    {ClothingGroupType::FullBody, Whole},                 // FullSuit
    {ClothingGroupType::Shoe, Extra},                         // Sock
    {ClothingGroupType::Aura, Extra},                         // Aura
    {ClothingGroupType::Accessory, Upper},                     // Jacket
    {ClothingGroupType::Accessory},                           // Lash
    {ClothingGroupType::Accessory, Deselectable},             // Effect
    {ClothingGroupType::Accessory},                           // Nametag
};
// A type added to the schema stops the build until it has its row. Only the number of rows is
// checked, not their order, so a new row must stand at the index of its type.
static_assert(std::size(rules) == static_cast<size_t>(ClothingType::MAX) + 1);

constexpr Rules RulesOf(ClothingType type) {
  // A negative value becomes a huge index here and so gets the default row too.
  const auto index = static_cast<size_t>(type);
  return index < std::size(rules) ? rules[index] : Rules();
}

}  // namespace

ClothingGroupType ToClothingGroupType(ClothingType type) { return RulesOf(type).Group; }
bool IsFaceItem(ClothingType type) { return RulesOf(type).Is & Face; }
bool IsHeadItem(ClothingType type) { return RulesOf(type).Is & Head; }
bool IsOnHeadItem(ClothingType type) { return RulesOf(type).Is & OnHead; }
bool IsNeckItem(ClothingType type) { return RulesOf(type).Is & Neck; }
bool IsBodyItem(ClothingType type) { return RulesOf(type).Is & OnBody; }
bool IsDeselectable(ClothingType type) { return RulesOf(type).Is & Deselectable; }
// Not the same as deselectable: Shoes can be taken off but not stacked, while Sock allows both.
bool IsStackable(ClothingType type) { return RulesOf(type).Is & Stackable; }
// Also true for Jacket, whose group is Accessory; compare groups instead where jackets must not
// count.
bool IsTop(ClothingType type) { return RulesOf(type).Is & Upper; }
bool IsBottom(ClothingType type) { return RulesOf(type).Is & Lower; }
bool IsFullBody(ClothingType type) { return RulesOf(type).Is & Whole; }
bool IsLinked(ClothingType type) { return RulesOf(type).Is & Linked; }

// Eyebrow and FaceHair lead to each other, but HairFront leads to HairBack only one way: HairBack
// returns itself, as does any type without a partner. A result equal to the argument therefore
// means that there is nothing to follow.
ClothingType ToLinkedType(ClothingType type) {
  switch (type) {
    case ClothingType::Eyebrow: return ClothingType::FaceHair;
    case ClothingType::FaceHair: return ClothingType::Eyebrow;
    case ClothingType::HairFront: return ClothingType::HairBack;
    default: return type;
  }
}

std::vector<ClothingType> ToClothingTypes(ClothingGroupType group) {
  std::vector<ClothingType> types;
  // The table is searched backwards by trying each type of the schema, so Bottom gives Pants,
  // Shorts and Skirt. No row has the group All, for which the result is empty.
  for (auto type : fbs::clothing::EnumValuesClothingType()) {
    if (ToClothingGroupType(type) == group) types.push_back(type);
  }
  return types;
}

LocalizedString DisplayName(ClothingGroupType group) {
  static constexpr LocalizedString names[] = {
      Strings::all,   Strings::skin,   Strings::hair, Strings::hair_back, Strings::eyes,      Strings::eyebrow_facehair,
      Strings::nose,  Strings::mouth,  Strings::extras, Strings::top,     Strings::bottom,    Strings::full_body,
      Strings::accessories, Strings::shoes, Strings::auras};
  // The names are found by the value of the group and must stay in that order. There are 15, so 14
  // gives auras and 15 or more throws.
  if (static_cast<size_t>(group) >= std::size(names)) throw Error("This group of clothes has no name");
  return names[static_cast<size_t>(group)];
}

LocalizedString ClosetDisplayName(ClothingGroupType group) {
  // Just these two groups are worded differently in the closet; all others, and the error for an
  // unknown group, come from DisplayName.
  if (group == ClothingGroupType::Top) return Strings::closet_category_tops;
  if (group == ClothingGroupType::Bottom) return Strings::closet_category_bottoms;
  return DisplayName(group);
}

}  // namespace Vaziza
