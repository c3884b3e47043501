/*
 * Declares the page for one collection, which is either browsed or selected from. It keeps two
 * selections apart: _context comes from the opener and may be null, while _selection is its own
 * and is shared with the menu below the list.
 */
#pragma once
#include "core/Newest.h"
#include "items/MyItemsContext.h"
#include "screens/inventory/UIMyItemsCollections.h"

namespace Vaziza::UI {

class UIButton;
class UICollection;
class UICollectionCells;
class UIImage;
class UIItemCardRecyclable;
class UIItemSelectionMenu;

// What is in a collection. Several things at once can be taken out, made favourites or hidden.
class UIInventoryCollectionDetails : public UINavigationView {
  VIEW(UIInventoryCollectionDetails)

 public:
  static Ref<UIInventoryCollectionDetails> Instantiate(Ref<const InventoryCollection> collection, bool showItemSelection,
                                                       Ref<const CollectionContext> context);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  class Provider;
  // Regular collections can be filled, edited and deleted from the menu; this dereferences
  // _collection, which therefore has to be set.
  bool IsRegular() const { return !_collection->IsSpecialCollection(); }
  void Load();
  void SetDetails(const InventoryView& view);
  void UpdateHeader();
  void RefreshVisibleCells();
  void BindCard(UIItemCardRecyclable& card, const Ref<Item>& item);
  bool SetSelecting(bool isSelecting);  // whether that is new
  void AllowSwipeToBack(bool isAllowed);
  void ShowInfo(const Ref<Item>& item) const;
  void OpenMenu();
  void ChooseItems();
  void Delete();

  BIND(VisualElement, _backButton);
  BIND(UIImage, _icon);
  BIND(UILabel, _collectionTitleLabel);
  BIND(UILabel, _subtitleLabel);
  BIND(UIButton, _buttonSelect);
  BIND(UILabel, _buttonSelectLabel);
  BIND(VisualElement, _buttonMore);
  BIND(UICollection, _list);
  BIND(UICollectionCells, _cells);
  BIND(UIItemSelectionMenu, _itemSelectionMenu);
  // Replaced as a whole when a signal brings a newer state, so it should be read afresh and not
  // kept across a wait.
  Ref<const InventoryCollection> _collection;
  Ref<const CollectionContext> _context;
  const Ref<MyItemsContext> _selection = std::make_shared<MyItemsContext>();
  std::optional<std::vector<Ref<Item>>> _items;  // none: nobody has told yet
  bool _isSelecting = false, _showItemSelection = false;
  Newest _loading;
  // The listeners from Bind capture the bare page, so their connections must not outlive it.
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
