#pragma once

namespace Vaziza {

class GameItem;

// Asks whether the user wants to wear what they have just bought; for the clothes of pets, whether to go to their
// closet. Nothing happens for what can't be worn, is worn, or nobody wants to be asked about today.
void OfferToWear(Ref<const GameItem> item);

}  // namespace Vaziza
