/*
 * Wraps an item card in a list cell that can be pressed and reused. Binding goes through to the
 * card, while the cell remembers an item only if it is the user's. The gacha functions set the
 * look first, because the card reads its options while binding, and tell won or wished afterwards,
 * because binding resets them.
 */
#include "ui/items/UIItemCardRecyclable.h"

#include "shop/GachaReward.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemCardRecyclable, UIRecyclableCell)

Ref<UIItemCardRecyclable> UIItemCardRecyclable::Instantiate(UIItemCardOptions options) {
  auto cell = UIView::Instantiate<UIItemCardRecyclable>();
  cell->Card().SetOptions(options);
  return cell;
}

void UIItemCardRecyclable::Bind() {
  const auto call = [](const std::function<void()>& action) {
    if (action) action();
  };
  BindPress(*this, [=, this] { call(OnPress); }, {.onLongPress = [=, this] { call(OnLongPress); }});
}

void UIItemCardRecyclable::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _itemCard->PrepareForReuse();
  _item = nullptr;
}

void UIItemCardRecyclable::BindItem(const Ref<const Vaziza::Item>& item) {
  _item = item;
  _itemCard->BindItem(item);
}

void UIItemCardRecyclable::BindItem(const Ref<const GameItem>& item) {
  // A reused cell would otherwise still report the user's item it showed before.
  _item = nullptr;
  _itemCard->BindItem(item);
}

void UIItemCardRecyclable::BindMarketplaceItem(const Ref<const GameItem>& item, const std::optional<CurrencyCost>& cost,
                                               bool isNFITemplate) {
  BindItem(item);
  // Replaces the cost that BindItem took from the item itself.
  _itemCard->RefreshCost(cost);
  _itemCard->UpdateNFITemplateBadge(isNFITemplate);
}

void UIItemCardRecyclable::SetLook(bool isSecret, bool isFaded) {
  // Both flags are cleared first, since the cell may have them from an earlier reward; the other
  // options stay.
  auto options = _itemCard->Options() & ~(UIItemCardOptions::Secret | UIItemCardOptions::FadedStyle);
  if (isSecret) options |= UIItemCardOptions::Secret;
  if (isFaded) options |= UIItemCardOptions::FadedStyle;
  _itemCard->SetOptions(options);
}

void UIItemCardRecyclable::BindGachaItem(const Shop::GachaReward& reward, bool isUnseen, bool isSecret) {
  // Won and seen looks plain. Won but unseen is faded, yet not marked as not won. Not won and seen
  // is both, and secret if asked.
  SetLook(isSecret && !reward.IsWon, isUnseen || !reward.IsWon);
  BindItem(reward.Item);
  _itemCard->UpdateIsWished(reward.IsWished);
  _itemCard->UpdateItemWon(reward.IsWon || isUnseen);
}

void UIItemCardRecyclable::BindGachaPotentialReward(const Shop::GachaReward& reward) {
  SetLook(false, false);
  BindItem(reward.Item);
}

void UIItemCardRecyclable::BindLegacyGachaItem(const Shop::GachaReward& reward) {
  SetLook(false, false);
  BindItem(reward.Item);
  _itemCard->UpdateLegacyItemCardWon(reward.IsWon);
}

}  // namespace Vaziza::UI
