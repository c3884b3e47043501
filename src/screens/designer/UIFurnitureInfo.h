#pragma once
#include "ui/UIView.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza {

namespace VirtualWorld {
class FurnitureAsset;
}

namespace UI {

class UIImage;
class UILabel;

// A piece of the user's, to be turned round and looked at.
class UIFurnitureInfo : public UIView {
  VIEW(UIFurnitureInfo)

 public:
  static void Open(Ref<FurnitureItem> item);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void SetUp();
  void Show(Ref<const VirtualWorld::FurnitureState> state);

  BIND(UIImage, _furnitureImage);
  BIND(UILabel, _name);
  BIND(UILabel, _rarityTag);
  BIND(VisualElement, _accountBoundTag);
  BIND(UILabel, _ownedAmount);
  BIND(VisualElement, _rotateButton);
  BIND(VisualElement, _changeButton);
  BIND(VisualElement, _favoriteButton);
  BIND(VisualElement, _closeButton);
  Ref<FurnitureItem> _item;
  Ref<VirtualWorld::FurnitureAsset> _asset;  // none: not here yet
  Ref<const VirtualWorld::FurnitureState> _state;
};

}  // namespace UI

}  // namespace Vaziza
