/*
 * Suggests items for the text that follows a chat command and hands the chosen one to OnPick as a
 * link. UpdateSearch leads to Search, at once for the first text and debounced for later ones, and
 * Search replaces _items and the cells. PickFirst may come before the current text has its answer;
 * the pick is then remembered and made when the results arrive.
 */
#include "screens/chat/UIItemCommandAutocomplete.h"

#include "commands/DeepLinkBuilder.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/ItemSearch.h"
#include "items/OwnedItems.h"
#include "shop/IShopCatalogue.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISearchControl.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UICollection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemCommandAutocomplete, ITextCommandView)
VIEW_CLASS(UIItemCommandCell, UIView)

void UIItemCommandAutocomplete::Bind() {
  _section->SetProvider(std::make_shared<UICollectionDelegateProvider>([this](int index) -> Ref<UIView> {
    const auto item = _items.at(size_t(index));
    auto cell = UIItemCommandCell::Instantiate(*item);
    BindPress(*cell, [this, item] { Pick(*item); });
    return cell;
  }));
  _soon.OnReady = [this] { Search(); };
  _noResults->SetDisplay(false);
}

void UIItemCommandAutocomplete::OnDispose() {
  _soon.Stop();
  _search.Cancel();
}

void UIItemCommandAutocomplete::UpdateSearch(const std::string& arguments) {
  const bool isFirst = !_query;
  _query = arguments;
  // A pick that still waits was meant for the earlier text.
  _picksFirst = false;
  if (isFirst) Search();
  else _soon.Start();
}

void UIItemCommandAutocomplete::Search() {
  // _query has a value here, since both ways to this method start in UpdateSearch.
  _search.Run([this, query = *_query](Newest::Turn turn) -> Task<> {
    auto items = co_await Find(query);
    if (!turn.IsNewest()) co_return;
    _items = std::move(items);
    _answered = query;
    _noResults->SetDisplay(_items.empty());
    _section->Collection()->PerformUpdates([this] {
      _section->RemoveAllCells();
      _section->AddCells(int(_items.size()));
    });
    if (std::exchange(_picksFirst, false)) PickFirst();
  });
}

Task<UIItemCommandAutocomplete::Items> UIItemCommandAutocomplete::Find(std::string query) {
  constexpr size_t most = 25;
  auto* shop = Module::TryGet<IShopCatalogue>();
  // Texts that the shop does not search for fall through to the clothing that the user owns, up to
  // 25 pieces.
  if (shop && IsSearchable(query)) co_return co_await shop->SearchItemsAsync(query, 0);
  const ItemSearch search(query);
  Items found;
  for (auto& item : OwnedItems<ClothingItem>()) {
    if (item->IsLinked() || item->Descriptor()->ClothingType == ClothingType::Body) continue;
    if (item->IsDefaultItem() || !search.Finds(*item)) continue;
    found.push_back(item->ToGameItem());
    if (found.size() == most) break;
  }
  co_return found;
}

bool UIItemCommandAutocomplete::PickFirst() {
  // True although nothing is picked yet, so that the caller treats the key as used. Before the
  // first UpdateSearch both are unset and thus equal, and the empty list gives false.
  if (_answered != _query) return _picksFirst = true;
  if (_items.empty()) return false;
  Pick(*_items.front());
  return true;
}

void UIItemCommandAutocomplete::Pick(const GameItem& item) {
  if (OnPick) OnPick(DeepLinkBuilder::BuildItemDetailsLink(item.Id, item.Type));
}

Ref<UIItemCommandCell> UIItemCommandCell::Instantiate(const GameItem& item) {
  auto cell = UIView::Instantiate<UIItemCommandCell>();
  cell->_itemCard->BindItem(item);
  cell->_itemName->SetPrelocalizedText(item.DisplayName());
  return cell;
}

}  // namespace Vaziza::UI
