/*
 * Holds the colours and the name of each rarity in one switch, so that a rarity is described in a
 * single place. Each public function builds the whole look and hands out one field of it. Colours
 * that depend on the appearance are picked during the call, so a caller that keeps one has to ask
 * again when the appearance changes.
 */
#include "items/RarityColors.h"

#include "device/Palettes.h"
#include "l10n/strings/items.h"

namespace Vaziza {

namespace {

using UI::DarkRarities;
using UI::ForAppearance;
using UI::Rarities;

struct Look {
  Color Usual, Text, Background, ProgressBar;
  LocalizedString Name;
};

Look LookOf(ItemRarity rarity) {
  // There is no default label, so a compiler can warn when a new rarity lacks a case. A number
  // outside the enum passes all cases and reaches the throw.
  switch (rarity) {
    case ItemRarity::None:
    case ItemRarity::Common:
      // None looks just like Common and differs only in having no name.
      return {Rarities::Common, ForAppearance(Rarities::Common, DarkRarities::LightText), Rarities::CommonDark(),
              Rarities::CommonDark(),
              rarity == ItemRarity::None ? LocalizedString::None : Strings::rarity_common};
    case ItemRarity::Uncommon:
      // The first colour is for the light appearance, the second for the dark one. Components run
      // from 0 to 1: 0.478 is about 122 of 255.
      return {Rarities::Uncommon, ForAppearance({0, 0.478f, 0.314f}, Rarities::Uncommon), Rarities::UncommonDark(),
              Rarities::UncommonDark(), Strings::rarity_uncommon};
    case ItemRarity::Rare:
      // Here the progress bar also picks its colour by appearance, apart from the background.
      return {Rarities::Rare(), ForAppearance({0.039f, 0.431f, 0.722f}, DarkRarities::Rare), Rarities::RareDark(),
              ForAppearance(DarkRarities::Rare, DarkRarities::RareDark), Strings::rarity_rare};
    case ItemRarity::Epic:
      return {Rarities::Epic, ForAppearance({0.42f, 0.275f, 0.898f}, Rarities::Epic), Rarities::Epic, Rarities::Epic,
              Strings::rarity_epic};
    case ItemRarity::Legendary:
      return {Rarities::Legendary, ForAppearance({0.561f, 0.392f, 0}, Rarities::Legendary), Rarities::Legendary,
              Rarities::Legendary, Strings::rarity_legendary};
    case ItemRarity::Mythical:
      return {Rarities::MythicalText, ForAppearance(Rarities::MythicalText, DarkRarities::Mythical),
              Rarities::Mythical(), Rarities::MythicalProgress, Strings::rarity_mythical};
  }
  throw Error("Unknown rarity");
}

}  // namespace

Color ToColor(ItemRarity rarity) { return LookOf(rarity).Usual; }
Color ToTextColor(ItemRarity rarity) { return LookOf(rarity).Text; }
Color ToBackgroundColor(ItemRarity rarity) { return LookOf(rarity).Background; }
Color ToProgressBarColor(ItemRarity rarity) { return LookOf(rarity).ProgressBar; }
LocalizedString ToLocalizedString(ItemRarity rarity) { return LookOf(rarity).Name; }

}  // namespace Vaziza
