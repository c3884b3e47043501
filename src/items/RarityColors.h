#pragma once
#include "items/ItemTypes.h"

namespace Vaziza {

namespace Localization {
struct LocalizedString;
}

// How rarities look where code draws them; style sheets have .rarity-epic and --color-rarity. They change with the
// appearance. Throw for a number that is no rarity.
Color ToColor(ItemRarity rarity);
Color ToTextColor(ItemRarity rarity);  // can be read on a page
Color ToBackgroundColor(ItemRarity rarity);
Color ToProgressBarColor(ItemRarity rarity);
Localization::LocalizedString ToLocalizedString(ItemRarity rarity);

}  // namespace Vaziza
