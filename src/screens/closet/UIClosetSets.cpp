/*
 * Fills two grids from the inventory: the owned sets, and the pieces of one set. Both follow the
 * same path: being displayed or an inventory update leads to Refresh, which replaces the items and
 * then the cells that look them up by index. A tapped set goes out through a callback, whereas the
 * pieces work directly on the wardrobe's editor.
 */
#include "screens/closet/UIClosetSets.h"

#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/OwnedItems.h"
#include "items/SetDescriptor.h"
#include "screens/closet/UIItemCell.h"
#include "screens/closet/UIItemCellList.h"
#include "screens/closet/Wardrobe.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

VIEW_CLASS(UIClosetSetsList, UIView)
VIEW_CLASS(UIClosetSetItemSelector, UIView)

std::vector<Ref<SetItem>> FindOwnedSets() {
  auto sets = OwnedItems<SetItem>();
  std::erase_if(sets, [](auto& set) { return set->IsHidden; });
  return sets;
}

// --- All sets

void UIClosetSetsList::Bind() {
  _setsGrid->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) -> Ref<UIView> {
        return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Name | UIItemCardOptions::New);
      },
      [this](UIView& view, int index) {
        // The handlers below take a copy of this Ref, so a press still means the set that the card
        // shows, even after Refresh has replaced the list.
        const auto set = _items.at(size_t(index));
        auto& card = static_cast<UIItemCardRecyclable&>(view);
        card.BindItem(Ref<const Item>(set));
        card.Card().UpdateQuantity(1);
        card.OnPress = [this, set] {
          if (OnSetSelected) OnSetSelected(set);
        };
        card.OnLongPress = [set] { ShowItemInfo({.Mode = ItemInfoMode::Closet, .Item = set->ToGameItem()}); };
      }));
}

void UIClosetSetsList::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { Refresh(); });
  Refresh();
}

void UIClosetSetsList::Refresh() {
  _collection->UpdateSoon([this] {
    // The old cells go before the list changes, since filling a cell looks its index up with a
    // checked access. If five sets became three, a leftover cell 4 would throw.
    _setsGrid->RemoveAllCells();
    _items = FindOwnedSets();
    _setsGrid->AddCells(int(_items.size()));
  });
}

void UIClosetSetsList::Reset() { _collection->ScrollToBeginning(0); }

void UIClosetSetsList::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // The press handler tests for this, so a tap that comes later does nothing.
  OnSetSelected = nullptr;
}

// --- One of them

Ref<UIClosetSetItemSelector> UIClosetSetItemSelector::Instantiate(Ref<Wardrobe> wardrobe, Ref<SetItem> set) {
  auto selector = UIView::Instantiate<UIClosetSetItemSelector>();
  // A plain pointer, because the selector's own grid and button keep these callbacks. A Ref in
  // them would have the selector own itself.
  auto* self = selector.get();
  self->_wardrobe = std::move(wardrobe);
  self->_set = std::move(set);
  self->_itemGrid->SetCellLayout(MakeClosetLayout());
  self->_itemGrid->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) -> Ref<UIView> { return UIView::Instantiate<UIItemCell>(); },
      [self](UIView& cell, int index) {
        const auto& item = self->_items.at(size_t(index));
        BindToWardrobe(static_cast<UIItemCell&>(cell), item, self->_wardrobe);
        // A piece counts as seen once its cell is filled, whether or not it is tapped.
        self->_seen.Add(*item);
      }));
  // Hands over the whole set and not the filtered list in the grid.
  BindPress(*self->_equipAllButton, [self] { self->_wardrobe->Editor.WearSet(*self->_set); });
  return selector;
}

void UIClosetSetItemSelector::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_wardrobe) return;
  WhileDisplayed(_wardrobe->Editor.Changed.Add([this] { UpdateWorn(); }));
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { Refresh(); });
  Refresh();
}

void UIClosetSetItemSelector::Refresh() {
  _collection->UpdateSoon([this] {
    _itemGrid->RemoveAllCells();
    _items.clear();
    for (auto& item : Module::Get<IInventoryManager>().GetOwnedSetContents(_set->Key())) {
      auto piece = std::dynamic_pointer_cast<ClothingItem>(item);
      // The cast gives null for contents that are not clothing, and those are left out. So are
      // pieces that need not be owned, and linked ones.
      if (piece && piece->Descriptor()->RequiresOwnership && !piece->IsLinked()) _items.push_back(std::move(piece));
    }
    _itemGrid->AddCells(int(_items.size()));
    _equipAllButton->SetDisplay(!_items.empty());
  });
}

// Changes the marks on the cells in view without building the grid again. A cell that holds no
// item is skipped.
void UIClosetSetItemSelector::UpdateWorn() {
  for (auto& [view, index] : _itemGrid->VisibleCells()) {
    auto& cell = static_cast<UIItemCell&>(*view);
    if (cell.Item()) cell.SetWorn(_wardrobe->Editor.IsWorn(*cell.Item()));
  }
}

}  // namespace Vaziza::UI
