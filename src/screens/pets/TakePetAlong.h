#pragma once
#include "base/Ref.h"

namespace Vaziza {

class GameItem;

// Once a pet has hatched. Whoever has one with them already knows how.
void OfferToTakeAlong(Ref<const GameItem> pet);

}  // namespace Vaziza
