/*
 * Lists the clothes of one group in a grid and keeps them in step with the wardrobe. UpdateContent
 * takes the wardrobe's clothes and keeps those of the page in _items, UpdateItems filters these
 * into _shown, and the provider binds cells from _shown by index. A change of what is worn takes a
 * shorter way and only touches the marks of visible cells. Everything is fetched again when the
 * list is displayed, because it listens only while it is.
 */
#include "screens/closet/UIItemCellList.h"

#include "core/Constants.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/closet.h"
#include "screens/closet/UIItemCell.h"
#include "screens/closet/Wardrobe.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemCellList, UIView)

Ref<UICollectionLayout> MakeClosetLayout() {
  auto layout = std::make_shared<UICollectionGridLayout>();
  layout->CellSizeProvider = [](float width) {
    constexpr float narrowest = 90;
    // A width of 390 gives 4 columns of 97.49. A width of 200 would give 2, so the minimum of 3
    // applies and the cells get narrower than 90.
    const float columns = std::max(std::floor(width / narrowest), 3.0f);
    const float cell = width / columns - 0.01f;  // rounding shall not cost a column
    return Vector2{cell, cell * 1.06f};
  };
  return layout;
}

void BindToWardrobe(UIItemCell& cell, const Ref<ClothingItem>& item, const Ref<Wardrobe>& wardrobe) {
  cell.BindClothing(item, wardrobe->Editor.Colors());
  cell.SetWorn(wardrobe->Editor.IsWorn(*item));
  // The press only changes the editor. The cell's mark follows from UpdateWorn or from the next
  // binding.
  cell.OnPress = [wardrobe](auto& piece) { wardrobe->Editor.Toggle(*piece); };
  cell.OnLongPress = [wardrobe](auto& piece) {
    if (!wardrobe->HasItemPages) return;
    ShowItemInfo({.Mode = ItemInfoMode::Closet, .Item = piece->ToGameItem(), .StyleIndex = int32_t(piece->StyleIndex)});
  };
  cell.OnStyle = [wardrobe](auto& piece, uint32_t style) {
    if (auto* inventory = InventoryManager::Instance()) inventory->UpdateItemStyle(*piece->ToGameItem(1), style);
    piece->StyleIndex = style;  // it may be offered, and not the inventory's
    wardrobe->Editor.SetStyle(piece->Key(), style);
  };
}

namespace {

// Back hair comes with the hair; bodies and their sizes are no clothes.
bool IsOnPage(const ClothingItem& item, ClothingGroupType page) {
  const auto type = item.Descriptor()->ClothingType;
  const auto group = Vaziza::ToClothingGroupType(type);
  // The page of all clothes lets every group through here. The next test then drops linked pieces
  // from it, so that they stay on the page of their own group.
  if (page != ClothingGroupType::All && group != page) return false;
  if (item.IsLinked() && group != page) return false;
  return type != ClothingType::Body &&
         !(type == ClothingType::Effect && item.DescriptorId().starts_with(Constants::LocalBodySizeIdPrefix));
}

class Provider final : public UICollectionProvider {
 public:
  // Items and seen items are references to members of the list, so the provider sees each new
  // content of _shown without being told. They must outlive it.
  Provider(const std::vector<Ref<ClothingItem>>& items, Ref<Wardrobe> wardrobe, SeenItems& seen)
      : _items(items), _wardrobe(std::move(wardrobe)), _seen(seen) {}
  Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UIItemCell>(); }
  void BindCell(UIView& cell, int index) override {
    const auto& item = _items.at(size_t(index));
    BindToWardrobe(static_cast<UIItemCell&>(cell), item, _wardrobe);
    // A piece counts as seen once a cell is bound to it.
    _seen.Add(*item);
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_items_found); }

 private:
  const std::vector<Ref<ClothingItem>>& _items;
  const Ref<Wardrobe> _wardrobe;
  SeenItems& _seen;
};

}  // namespace

Ref<UIItemCellList> UIItemCellList::Instantiate(Ref<Wardrobe> wardrobe, ClothingGroupType group) {
  auto list = UIView::Instantiate<UIItemCellList>();
  // The wardrobe has to be set before the provider is made, which takes its own reference to it.
  list->_wardrobe = std::move(wardrobe);
  list->_group = group;
  list->_collection->RecycleOnHide = true;  // there are as many lists as pages
  list->_itemGrid->SetCellLayout(MakeClosetLayout());
  list->_itemGrid->SetProvider(std::make_shared<Provider>(list->_shown, list->_wardrobe, list->_seen));
  return list;
}

void UIItemCellList::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_wardrobe) return;
  // The filter isn't applied again here, though it asks what is worn: pieces keep their places
  // until the next UpdateItems.
  WhileDisplayed(_wardrobe->Editor.Changed.Add([this] { UpdateWorn(); }));
  // The filter has no part in _items, so these needn't be fetched again.
  WhileDisplayed(_wardrobe->FilterChanged.Add([this] {
    UpdateItems();
    Reset();
  }));
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { UpdateContent(); });
  ListenWhileDisplayed<Signals::SelectedStyleChanged>([this](auto& signal) {
    const auto& changed = *signal.ClothingItem;
    for (auto& [view, index] : _itemGrid->VisibleCells()) {
      auto* cell = dynamic_cast<UIItemCell*>(view.get());
      // Pieces are compared by key, as the signal needn't carry the same object that the cell
      // holds.
      if (cell && cell->Item() && cell->Item()->Key() == changed.Key()) cell->SetStyle(changed.StyleIndex);
    }
  });
  UpdateContent();
}

void UIItemCellList::UpdateContent() {
  // A wardrobe without a source of clothes gives an empty list.
  _items = _wardrobe->Clothing ? _wardrobe->Clothing() : std::vector<Ref<ClothingItem>>();
  std::erase_if(_items, [this](auto& item) { return !IsOnPage(*item, _group); });
  UpdateItems();
}

void UIItemCellList::UpdateItems() {
  _collection->UpdateSoon([this] {
    // The old cells go before _shown is replaced and the new ones come after it, so an index never
    // points into the wrong list.
    _itemGrid->RemoveAllCells();
    _shown = _wardrobe->Filter.Apply(_group, _items, [this](auto& item) { return _wardrobe->Editor.IsWorn(item); });
    _itemGrid->AddCells(int(_shown.size()));
  });
}

// Only those that can be seen: a tap is answered at once, however many there are.
void UIItemCellList::UpdateWorn() {
  for (auto& [view, index] : _itemGrid->VisibleCells()) {
    auto* cell = dynamic_cast<UIItemCell*>(view.get());
    if (cell && cell->Item()) cell->SetWorn(_wardrobe->Editor.IsWorn(*cell->Item()));
  }
}

void UIItemCellList::Reset() { _collection->ScrollToBeginning(0); }

}  // namespace Vaziza::UI
