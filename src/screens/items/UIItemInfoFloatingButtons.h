#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UIItemInfoPurchaseButton;
class UIItemInfoQuantity;
class UIItemInfoShowcase;
class UILabel;

// What one can do with an item at once, at the thumb: buy it, try it on, offer it, put it somewhere. Nothing is there
// that is not possible.
class UIItemInfoFloatingButtons : public UIView {
  VIEW(UIItemInfoFloatingButtons)

 public:
  struct Actions {
    std::function<void()> OnClose, OnPreview, OnAddToCollection;
  };
  void SetUp(const ItemInfoConfiguration& about, const Actions& actions);
  void SetEgg(Ref<const GameItem> egg, std::function<void()> onHatch);  // that can be hatched here, or none
  void OnCountdownTick();
  UIItemInfoShowcase& ShowcaseButton() const { return *_itemShowcaseButton; }

 private:
  void SetUpTryItOn(const ItemInfoConfiguration& about);
  void SetUpNametag(const ItemInfoConfiguration& about);

  BIND(UIItemInfoQuantity, _quantityPicker);
  BIND(UIItemInfoShowcase, _itemShowcaseButton);
  BIND(UIItemInfoPurchaseButton, _itemPurchaseButton);
  BIND(UIButton, _addToCollectionButton);
  BIND(UIButton, _hatchButton);
  BIND(UIButton, _nametagButton);
  BIND(UILabel, _nametagLabel);
  BIND(UIButton, _tryItOnBigButton);
  BIND(UIImage, _tryItOnBigIcon);
  BIND(VisualElement, _tryItOnSign);
  BIND(UILabel, _tryItOnBigLabel);
};

}  // namespace Vaziza::UI
