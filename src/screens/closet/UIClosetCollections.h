#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

struct Wardrobe;

// The user's collections in the closet: what is tapped there is put on or taken off.
Ref<UIView> MakeClosetCollections(const Ref<Wardrobe>& wardrobe);

}  // namespace Vaziza::UI
