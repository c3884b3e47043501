#pragma once
#include "ui/UIView.h"

namespace Vaziza {

struct ItemDescriptor;

namespace UI {

class UIImage;

// As many stars as the rarity has, which an element around this one tells by its class; or the name of its creator, if
// the item is signed.
class UIItemRarityStars : public UIView {
  VIEW(UIItemRarityStars)

 public:
  void SetUp(const ItemDescriptor* descriptor, bool isSecret = false, bool useThumbnail = false);

 private:
  BIND(VisualElement, _rarityStars);
  BIND(UIImage, _signature);
};

}  // namespace UI

}  // namespace Vaziza
