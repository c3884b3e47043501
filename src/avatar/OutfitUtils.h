#pragma once
#include "avatar/Outfit.h"

namespace Vaziza {

// How people dress: what goes when something is put on, and what may be taken off. Pieces of which nothing is known are
// not worn. Each function gives a new outfit; none if it can't be done.

// In which somebody can be seen: who wears nothing, as far as the servers say, has a body all the same.
Outfit OutfitWithBody(const Ref<const Outfit>& outfit);
// Without `allowNaked` a top instead of a dress brings the first trousers that the user has, and the other way round.
std::optional<Outfit> TryEquipItem(const Outfit& outfit, const ClothingEntity& piece, bool allowNaked = false);
// What is tried on or was just bought: as on its picture, but hair and the like in the colour that one has.
std::optional<Outfit> TryEquipItem(const Outfit& outfit, const GameItem& item, uint32_t style = 0);
// Most kinds can only be replaced, unless it is forced.
std::optional<Outfit> TryUnequipItem(const Outfit& outfit, const ClothingEntity& piece, bool force = false);
// In front of the other piece; none: in front of everything.
std::optional<Outfit> TryPlaceItemInFrontOfItem(const Outfit& outfit, const ClothingEntity& piece,
                                                const ClothingEntity* other);
std::optional<Outfit> TryPlaceItemBehindAll(const Outfit& outfit, const ClothingEntity& piece);  // but on the body
// Somebody else's outfit, as far as the user has it; in place of the rest they keep what they wear.
Outfit EquipOutfit(const Outfit& chosen);
// One piece after the other, over what is worn. The pet stays, unless there is another.
Outfit EquipOutfitOneByOne(const Outfit& pieces, const Outfit& outfit);

}  // namespace Vaziza
