/*
 * Declares a view that joins a list of listings with a search field and pickers, all of them
 * narrowing the list through one filter value. The view holds that filter and the provider itself,
 * beside the query text and a debouncer for calls. OnDispose closes its one signal connection.
 */
#pragma once
#include "core/Timers.h"
#include "shop/market/MarketplaceFilter.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class MarketplaceItemsProvider;
class UICollectionCells;
class UIMultiColorPicker;
class UIPopupPicker;
class UIPriceFilterPicker;
class UIPullToRefresh;
class UISearchControl;

// All that users sell, and what narrows it down.
class UIMarketplaceAllListings : public UIView {
  VIEW(UIMarketplaceAllListings)

 public:
  static Ref<UIMarketplaceAllListings> Instantiate(Shop::MarketplaceCategoryType category);
  void Reset() override;

 protected:
  void Bind() override;
  // Ends the listening together with the view, so a later signal can't call into a disposed one.
  void OnDispose() override { _listening.Close(); }

 private:
  using Filter = Shop::MarketplaceFilter;
  void BindPicker(UIPopupPicker& picker, std::string title, std::vector<std::string> choices,
                  std::function<void(const std::vector<int>& places)> choose);
  void ShowFilter();  // the pickers say what is chosen; those that make no sense with it go
  // The change comes as a function on the filter, so a caller edits just its own part and leaves
  // the rest as it was.
  void Apply(const std::function<void(Filter&)>& change);
  void ClearAllFilters();

  BIND(UISearchControl, _searchControl);
  BIND(UIPopupPicker, _categoryPicker);
  BIND(UIPopupPicker, _sortPicker);
  BIND(UIPopupPicker, _rarityPicker);
  BIND(UIPopupPicker, _clothingTypePicker);
  BIND(UIPopupPicker, _subtypePicker);
  BIND(UIPopupPicker, _furnitureTypePicker);
  BIND(UIMultiColorPicker, _colorPicker);
  BIND(UIPriceFilterPicker, _priceFilter);
  BIND(VisualElement, _clearAllButton);
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollectionCells, _cells);
  Filter _filter;
  Ref<MarketplaceItemsProvider> _provider;
  CallsDebouncer _debouncer;
  std::string _query;  // as it is typed
  Connection _listening;
};

}  // namespace Vaziza::UI
