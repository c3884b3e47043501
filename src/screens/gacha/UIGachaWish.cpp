/*
 * Lets the user choose which featured reward of a gacha to wish for. The button shows the current
 * wish and opens the sheet, where a tap only changes _wishedRewardId and Confirm sends it. Both
 * views listen for updates of their gacha and set themselves up again from the new data.
 */
#include "screens/gacha/UIGachaWish.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/gacha.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaWishButton, UIView)
VIEW_CLASS(UIGachaSelectWishCell, UIRecyclableCell)
VIEW_CLASS(UIGachaSelectWish, UIView)

// --- The button

void UIGachaWishButton::Bind() {
  // Stays hidden until SetUp knows that this gacha takes wishes.
  SetDisplay(false);
  BindPress(*this, [this] {
    ScheduleCommand(OpenPopup{.View = UIGachaSelectWish::Instantiate(_gacha), .Config = PopupConfig::ExpandedBottomSheet()});
  });
  _listening = Signal::AddListener<Shop::GachaUpdated>([this](auto& update) {
    if (_gacha && update.Gacha->Id == _gacha->Id) SetUp(update.Gacha);
  });
}

void UIGachaWishButton::SetUp(Ref<const Shop::Gacha> gacha) {
  _gacha = std::move(gacha);
  SetDisplay(_gacha->CanSelectWishReward());
  const auto* wished = _gacha->WishedReward();
  // Made transparent instead of being removed, so it keeps its place in the layout.
  _notSelectedContainer->Style().SetOpacity(wished ? 0 : 1);
  _selectedContainer->SetDisplay(wished != nullptr);
  if (wished) LoadItemImage(*_wishRewardImage, *wished->Item);
}

// --- One to wish for

void UIGachaSelectWishCell::Bind() {
  using enum UIItemCardOptions;
  _itemCard->SetOptions(Name | Rarity | HighImageQuality);
}

void UIGachaSelectWishCell::Show(const Shop::GachaReward& reward, std::function<void()> onSelected) {
  _item = reward.Item;
  _itemCard->BindItem(_item);
  // The press holds the item itself, because _item changes when the cell is reused.
  BindPress(*this, std::move(onSelected), {.onLongPress = [item = _item] {
    ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = item, .Details = ItemInfoConfiguration::GachaItemInfo()});
  }});
}

void UIGachaSelectWishCell::UpdateSelectionState(const std::string& selectedItemId) {
  const bool isSelected = _item && _item->Id == selectedItemId;
  _itemCard->UpdateIsWished(isSelected);
  _itemCard->SetCheckedPseudoState(isSelected);
}

void UIGachaSelectWishCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _item = nullptr;
  _itemCard->PrepareForReuse();
}

// --- All of them

Ref<UIGachaSelectWish> UIGachaSelectWish::Instantiate(Ref<const Shop::Gacha> gacha) {
  auto view = UIView::Instantiate<UIGachaSelectWish>();
  view->SetUp(std::move(gacha));
  return view;
}

void UIGachaSelectWish::Bind() {
  _cells->SetCellLayout(UIItemGrid::MakeLayout());
  BindPress(*_confirmButton, [this] { Confirm(); });
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  _listening = Signal::AddListener<Shop::GachaUpdated>([this](auto& update) {
    // An update that arrives while the wish is being sent is ignored, as SetUp would replace the
    // chosen id and the cells in the middle of it.
    if (_gacha && update.Gacha->Id == _gacha->Id && !IsRunningAsync()) SetUp(update.Gacha);
  });
}

void UIGachaSelectWish::SetUp(Ref<const Shop::Gacha> gacha) {
  _gacha = std::move(gacha);
  const auto* wished = _gacha->WishedReward();
  // A choice that wasn't confirmed is lost here, and the wish the gacha knows takes its place.
  _wishedRewardId = wished ? wished->Item->Id : "";
  // Shared with the provider, which fills cells long after this method has returned.
  const auto rewards = std::make_shared<const std::vector<Shop::GachaReward>>(_gacha->FeaturedRewards());
  _cells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIGachaSelectWishCell>(); },
      [this, rewards](UIView& view, int index) {
        auto& cell = static_cast<UIGachaSelectWishCell&>(view);
        const auto& reward = (*rewards)[size_t(index)];
        cell.Show(reward, [this, id = reward.Item->Id] { Select(id); });
        cell.UpdateSelectionState(_wishedRewardId);
      }));
  if (!rewards->empty()) _cells->Provider()->PerformUpdates([&] { _cells->Provider()->AddCells(int(rewards->size())); });
  _confirmButton->SetEnabled(!_wishedRewardId.empty());
}

void UIGachaSelectWish::Select(const std::string& itemId) {
  _wishedRewardId = itemId;
  _confirmButton->SetEnabled(true);
  // Only visible cells are touched. The others take the choice from _wishedRewardId when they are
  // bound.
  for (auto& cell : _cells->VisibleCells()) static_cast<UIGachaSelectWishCell&>(*cell.Cell).UpdateSelectionState(itemId);
}

void UIGachaSelectWish::Confirm() {
  // A second press while the first is still running sends nothing.
  if (_wishedRewardId.empty() || IsRunningAsync()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<IGachaManager>().WishGachaRewardAsync(_gacha->Id, _wishedRewardId);
    ScheduleCommand(ShowConfirmationToast{Strings::wish_updated});
    // The sheet may have been closed during the wait, and the toast appears all the same. If the
    // request throws, neither the toast nor the closing is reached.
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
