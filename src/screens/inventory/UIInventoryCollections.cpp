/*
 * Lists the user's collections in a grid, with a cell for creating one at the front while nothing
 * is searched. Each display and each change signal starts Load, which keeps the full answer in
 * _loaded. RefreshItems derives _items from it through the filter, so a new search needs no new
 * request. The provider turns entries of _items into cells, where a null entry stands for the way
 * to a new collection.
 */
#include "screens/inventory/UIInventoryCollections.h"

#include "base/SearchText.h"
#include "items/InventoryCollectionsManager.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/inventory.h"
#include "net/InBackground.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIInventoryCollectionCell, UIView)
VIEW_CLASS(UIInventoryCollections, UIView)

bool InventoryCollectionFilter::Shows(const InventoryCollection& collection) const {
  // Special collections follow the flag alone; the search text has no influence on them.
  if (collection.IsSpecialCollection()) return ShowSpecialCollections;
  return ToSearchText(collection.Name).contains(ToSearchText(SearchQuery));
}

// --- One of them

void UIInventoryCollectionCell::Bind() {
  BindPress(*this, [this] {
    if (OnPress) OnPress();
  });
}

void UIInventoryCollectionCell::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnPress = nullptr;
}

void UIInventoryCollectionCell::BindCollection(const InventoryCollection* collection) {
  using Kind = InventoryCollection::Kind;
  // Each class is set or taken away on every binding, because a reused cell may have shown another
  // kind before.
  EnableInClassList("inventory-collection-cell--add", !collection);
  EnableInClassList("inventory-collection-cell--favourites", collection && collection->Type == Kind::Favourites);
  EnableInClassList("inventory-collection-cell--hidden", collection && collection->Type == Kind::Hidden);
  _countLabel->SetDisplay(collection != nullptr);
  if (!collection) return _nameLabel->SetText(Strings::create_collection);
  _nameLabel->SetEmojiPrelocalizedText(collection->Name);
  _countLabel->SetPrelocalizedText(Strings::num_items.FormatPlural(double(collection->NumOfItems)));
  if (!collection->IsSpecialCollection()) _icon->Load(collection->IconUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
}

// --- All

class UIInventoryCollections::Provider final : public UICollectionProvider {
 public:
  explicit Provider(UIInventoryCollections& list) : _list(list) {}
  Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UIInventoryCollectionCell>(); }
  void BindCell(UIView& view, int index) override {
    auto& cell = static_cast<UIInventoryCollectionCell&>(view);
    const auto collection = _list._items.at(size_t(index));
    cell.BindCollection(collection.get());
    // The collection is captured by value, so a press still means the one that was bound, even if
    // _items has been rebuilt since.
    cell.OnPress = [this, collection] {
      if (!collection && _list.OnAddCollection) _list.OnAddCollection();
      if (collection && _list.OnCollectionSelected) _list.OnCollectionSelected(collection);
    };
  }
  bool IsKnown() const override { return _list._loaded.has_value(); }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_items_found); }

 private:
  UIInventoryCollections& _list;
};

void UIInventoryCollections::Bind() {
  auto layout = std::make_shared<UICollectionGridLayout>();
  layout->CellSizeProvider = [](float width) {
    // At least two columns, and more as soon as each can be 118 wide: a width of 390 gives 3
    // columns of 129.99, a width of 200 gives 2 of 99.99. The 0.01 keeps the row slightly narrower
    // than the list, so rounding can't push the last cell out of it.
    const float columns = std::max(std::floor(width / 118), 2.0f);
    return Vector2{width / columns - 0.01f, 158};
  };
  _cells->SetCellLayout(std::move(layout));
  _cells->SetProvider(std::make_shared<Provider>(*this));
}

void UIInventoryCollections::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnCollectionSelected = nullptr;
  OnAddCollection = nullptr;
  OnCollectionsLoaded = nullptr;
}

void UIInventoryCollections::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  const auto load = [this](auto&) { Load(); };
  ListenWhileDisplayed<Signals::InventoryCollectionCreated>(load);
  ListenWhileDisplayed<Signals::InventoryCollectionUpdated>(load);
  ListenWhileDisplayed<Signals::InventoryCollectionDeleted>(load);
  ListenWhileDisplayed<Signals::HiddenCollectionUpdated>(load);
  ListenWhileDisplayed<Signals::FavoritesCollectionUpdated>(load);
  Load();  // somebody may have changed them meanwhile
}

void UIInventoryCollections::Load() {
  _loading.Run([this](Newest::Turn turn) {
    return KeepAsking("UIInventoryCollections.Load", [this, turn]() -> Task<> {
      auto collections = co_await Module::Get<InventoryCollectionsManager>().GetInventoryCollectionsAsync();
      // Several signals can start loads in quick succession; only the answer to the latest may be
      // kept.
      if (!turn.IsNewest()) co_return;
      _loaded = std::move(collections);
      RefreshItems();
    });
  });
}

void UIInventoryCollections::ApplyFilter(InventoryCollectionFilter filter) {
  _filter = std::move(filter);
  // Before the first answer the filter is only remembered, since RefreshItems dereferences
  // _loaded. Load applies it later.
  if (_loaded) RefreshItems();
  _collection->ScrollToBeginning(0);
}

void UIInventoryCollections::RefreshItems() {
  _collection->UpdateSoon([this] {
    _cells->RemoveAllCells();
    _items.clear();
    // The null entry has to come first, and it is what keeps the list from being empty when there
    // are no collections but nothing is searched.
    if (_filter.HasAddCell()) _items.push_back(nullptr);
    std::ranges::copy_if(*_loaded, std::back_inserter(_items), [this](auto& each) { return _filter.Shows(*each); });
    _cells->AddCells(int(_items.size()));
  });
  // Counted from _loaded, as the update above may not have run yet, and without the cell for a new
  // one: with 3 collections shown and no search there are 4 cells, but 3 is reported.
  if (OnCollectionsLoaded) OnCollectionsLoaded(int(std::ranges::count_if(*_loaded, [this](auto& each) { return _filter.Shows(*each); })));
}

}  // namespace Vaziza::UI
