#pragma once
#include "items/MyItemsFilter.h"
#include "items/OutfitEditor.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

// What the pages of a closet share: what is worn, what there is to wear, and how that is narrowed down.
struct Wardrobe {
  OutfitEditor Editor{};
  OutfitDesignerFilter Filter{};
  Event<> FilterChanged{};
  std::function<std::vector<Ref<ClothingItem>>()> Clothing{};  // that is offered now
  bool MustOwnToKeep = false;  // a look can only be kept if all of it is the user's
  bool HasPremiumColors = true, HasItemPages = true;  // newcomers have neither
};

const Outfit& WornNow();                   // by the user
Ref<User> ModelOf(const Outfit& outfit);  // for a question about it: they look over its edge in what they have on

}  // namespace Vaziza::UI
