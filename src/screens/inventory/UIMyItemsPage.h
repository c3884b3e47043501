/*
 * Declares the page for one kind of item. It keeps two lists: _items as loaded, and what the
 * filters leave of it, divided among _parts. Type, mode and context are set once by Instantiate;
 * later changes come through the filters, the context's selection and the inventory's signals.
 */
#pragma once
#include "core/Newest.h"
#include "core/Timers.h"
#include "items/MyItems.h"
#include "items/MyItemsContext.h"
#include "screens/closet/SeenItems.h"
#include "screens/items/UIMyItemsInlineFilters.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UIItemCardRecyclable;
class UIPullToRefresh;

// The user's things of one kind. What a press does, the context and the mode say.
class UIMyItemsPage : public UIView {
  VIEW(UIMyItemsPage)

 public:
  static Ref<UIMyItemsPage> Instantiate(MyItemsType type, MyItemsMode mode, Ref<MyItemsContext> context);
  std::function<void()> OnActiveFilterCountChange;
  void ForgetCallbacks() override;

  int ActiveFilterCount() const;
  void OpenFilters();
  void UpdateSearchQuery(const std::string& query);
  const std::string& SearchQuery() const { return _filterSettings.SearchQuery; }
  void SelectAllDuplicates();
  void SelectAllUnfavorited();
  void Reset() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  // The parts of the page, with those of what pets wear.
  struct Part {
    // Together with IsForPets this is the key by which ShowItems finds the part.
    MyItemsSection Section;
    bool IsForPets;
    // Points to one of the views bound below and doesn't own it.
    UICollectionCells* Cells;
    // What is left after filtering, in the order of the cells: an item's index is also its cell's.
    std::vector<Ref<Item>> Items{};
  };
  class Provider;

  void Load(bool showRefreshing = false);
  void ShowItems(std::optional<float> scrollOffset = {});
  void RefreshVisibleCells();
  void ConfigureCell(UIItemCardRecyclable& card, const Ref<Item>& item, const Part& part);
  bool IsBlocked(const Item& item, const Part& part) const;
  void OnItemPress(const Ref<Item>& item);
  void OnUnavailableItemPress(const Item& item) const;
  // An amount of 0 or less leaves the item out.
  void Select(const std::function<int32_t(const Item&)>& amountOf);

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _myItemsCollection);
  BIND(VisualElement, _vaultButtonsContainer);
  BIND(VisualElement, _goToVaultButton);
  BIND(UICollectionCells, _tradableItems);
  BIND(UICollectionCells, _grabItems);
  BIND(UICollectionCells, _eventItems);
  BIND(UICollectionCells, _lockedItems);
  BIND(UICollectionCells, _nonTradableItems);
  BIND(UICollectionCells, _petInventoryItems);
  BIND(UICollectionCells, _lockedPetInventoryItems);
  BIND(UICollectionCells, _nonTradablePetInventoryItems);

  MyItemsType _type{};
  MyItemsMode _mode{};
  Ref<MyItemsContext> _context;
  MyItemsFilterSettings _filterSettings;
  // Filled once, in Bind; the providers keep references to its elements.
  std::vector<Part> _parts;
  std::optional<std::vector<Ref<Item>>> _items;  // of this page, unfiltered; none: nobody has told yet
  // True from the start, so that the first display loads.
  bool _isStale = true;
  // None until the list has been scrolled without filters.
  std::optional<float> _lastNoFiltersScrollOffset;
  // Shared by search and filters, which both end in the same ShowItems.
  CallsDebouncer _debouncer{0.3f};
  SeenItems _seen;
  // Lets a Load find out, after waiting, that a later one has begun.
  Newest _loading;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
