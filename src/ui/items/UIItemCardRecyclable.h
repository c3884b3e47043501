#pragma once
#include "ui/items/UIItemCard.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

namespace Shop {
struct GachaReward;
}

namespace UI {

// An item card that can be pressed, for lists. `Card()` has all that its card can do.
class UIItemCardRecyclable : public UIRecyclableCell {
  VIEW(UIItemCardRecyclable)

 public:
  static Ref<UIItemCardRecyclable> Instantiate(UIItemCardOptions options);

  std::function<void()> OnPress, OnLongPress;
  UIItemCard& Card() const { return *_itemCard; }
  const Ref<const Vaziza::Item>& Item() const { return _item; }  // of the user, if it shows one

  void BindItem(const Ref<const Vaziza::Item>& item);
  void BindItem(const Ref<const GameItem>& item);
  // Of the marketplace, where it costs something else.
  void BindMarketplaceItem(const Ref<const GameItem>& item, const std::optional<CurrencyCost>& cost,
                           bool isNFITemplate);
  // An unseen one looks as if it was not won, and what is secret is not told before.
  void BindGachaItem(const Shop::GachaReward& reward, bool isUnseen, bool isSecret);
  void BindGachaPotentialReward(const Shop::GachaReward& reward);
  void BindLegacyGachaItem(const Shop::GachaReward& reward);

  void PrepareForReuse() override;
  CellRecycleStrategy RecycleStrategy() const override { return CellRecycleStrategy::Hide; }

 protected:
  void Bind() override;

 private:
  void SetLook(bool isSecret, bool isFaded);

  BIND(UIItemCard, _itemCard);
  Ref<const Vaziza::Item> _item;
};

}  // namespace UI

}  // namespace Vaziza
