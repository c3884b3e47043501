#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

namespace Shop {
class Gacha;
struct GachaReward;
}  // namespace Shop

namespace UI {

class UICollectionCells;
class UIImage;
class UIItemCard;

// Shows what the user hopes for, and lets them wish. Not there where nobody may wish.
class UIGachaWishButton : public UIView {
  VIEW(UIGachaWishButton)

 public:
  void SetUp(Ref<const Shop::Gacha> gacha);

 protected:
  void Bind() override;
  void OnDispose() override { _listening.Close(); }

 private:
  BIND(VisualElement, _notSelectedContainer);
  BIND(VisualElement, _selectedContainer);
  BIND(UIImage, _wishRewardImage);
  Ref<const Shop::Gacha> _gacha;
  Connection _listening;
};

class UIGachaSelectWishCell : public UIRecyclableCell {
  VIEW(UIGachaSelectWishCell)

 public:
  void Show(const Shop::GachaReward& reward, std::function<void()> onSelected);
  void UpdateSelectionState(const std::string& selectedItemId);
  void PrepareForReuse() override;

 protected:
  void Bind() override;

 private:
  BIND(UIItemCard, _itemCard);
  Ref<const GameItem> _item;
};

// One of the machine's featured rewards. Nothing is sent before the user confirms.
class UIGachaSelectWish : public UIView {
  VIEW(UIGachaSelectWish)

 public:
  static Ref<UIGachaSelectWish> Instantiate(Ref<const Shop::Gacha> gacha);

 protected:
  void Bind() override;
  void OnDispose() override { _listening.Close(); }

 private:
  void SetUp(Ref<const Shop::Gacha> gacha);
  void Select(const std::string& itemId);
  void Confirm();

  BIND(UICollectionCells, _cells);
  BIND(VisualElement, _confirmButton);
  BIND(VisualElement, _cancelButton);
  Ref<const Shop::Gacha> _gacha;
  std::string _wishedRewardId;
  Connection _listening;
};

}  // namespace UI

}  // namespace Vaziza
