/*
 * Declares the wishlist view, whose controls fill one query that a provider loads by, with a
 * debouncer between typing and loading.
 */
#pragma once
#include "core/Timers.h"
#include "shop/Wishlist.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;
class UIPopupPicker;
class UIPriceFilterPicker;
class UISearchControl;
class WishlistProvider;

// What the user would like to have, and what narrows it down.
class UIWishlist : public UIView {
  VIEW(UIWishlist)

 public:
  static Ref<UIWishlist> Instantiate(bool showGoToShopButton);

 protected:
  void Bind() override;

 private:
  // Index 0 is preselected, so the neutral choice has to come first. After onChosen has stored the
  // chosen indices, a load follows.
  void SetUpPicker(UIPopupPicker& picker, LocalizedString title, std::vector<std::string> choices,
                   std::function<void(const std::vector<int>&)> onChosen);
  void LoadData();
  void ClearAllFilters();

  BIND(UISearchControl, _searchControl);
  BIND(UIPopupPicker, _categoryPicker);
  BIND(UIPopupPicker, _sortPicker);
  BIND(UIPopupPicker, _rarityPicker);
  BIND(UIPriceFilterPicker, _priceFilter);
  BIND(UIButton, _clearAllButton);
  BIND(UICollectionCells, _itemCells);
  // What the controls have chosen; the provider works on copies.
  Shop::WishlistQuery _query;
  Ref<WishlistProvider> _provider;
  Connection _updates;
  CallsDebouncer _typing;  // until somebody pauses
};

}  // namespace Vaziza::UI
