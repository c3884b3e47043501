#pragma once
#include "base/Flags.h"
#include "ui/UIView.h"

namespace Vaziza {

class GameItem;

namespace UI {

class UIImage;
class UILabel;

enum class UITinyItemCardOptions : uint32_t {
  None = 0,
  UserGrabModifier = 1,  // in the colour of the one that it is
  Quantity = 2,
  OutlinedQuantityStyle = 4,
  HideHeadFlesh = 8,
  NoLightMode = 16,
  NoRarityStars = 32,
  Secret = 64,  // nobody can tell what it is
  InAppNotification = UserGrabModifier | Quantity,
  Missions = Quantity | OutlinedQuantityStyle,
};
FLAGS(UITinyItemCardOptions)

// The picture of an item where there is no room for its name.
class UITinyItemCard : public UIView {
  VIEW(UITinyItemCard)

 public:
  void BindItem(const GameItem& item, UITinyItemCardOptions options = {});
  void PrepareForReuse();

 private:
  BIND(UIImage, _itemImage);
  BIND(VisualElement, _rarityStars);
  BIND(VisualElement, _effectsIcon);
  BIND(UILabel, _quantity);
};

}  // namespace UI

}  // namespace Vaziza
