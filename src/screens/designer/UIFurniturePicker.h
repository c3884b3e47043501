#pragma once
#include "ui/UIView.h"

namespace Vaziza {

class FurnitureItem;

namespace UI {

class UICollectionCells;
class UIImage;
class UILabel;
class UIMultiColorPicker;
class UIPopupPicker;
class UITextField;

// What the user owns and could put into the room, in tabs and behind filters. Pieces are dragged out of it.
class UIFurniturePicker : public UIView {
  VIEW(UIFurniturePicker)

 public:
  // Positions are on the panel. A drag that may not begin is over.
  std::function<bool(const FurnitureItem& item)> MayBeTaken;
  std::function<void(const Ref<FurnitureItem>& item, Vector2 position)> OnTaken;
  std::function<void(Vector2 position)> OnDragged;
  std::function<void(Vector2 position, bool isCancelled)> OnDropped;
  std::function<void(const Ref<FurnitureItem>& item)> OnLongPress;
  std::function<void(const Ref<GameItem>& backdrop)> OnBackdrop;  // none: the room shall have no backdrop

  void SetUp(bool canModifyBackdrops, std::string backdropId);
  void Refresh();  // the inventory has changed
  void SelectBackdrop(std::string id);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  enum class Tab { Backdrop, All, Furniture, Wall, Floor, Interactive };
  struct Backdrop {
    Ref<GameItem> item;
    bool isLocked = false, isForSubscribers = false;
  };

  void AddTab(Tab tab, std::string_view icon);
  void Select(Tab tab);
  void SetUpTypePicker();
  std::vector<Ref<FurnitureItem>> FindItems() const;
  bool IsFiltered() const;
  void ClearFilters();
  void LoadBackdrops();

  BIND(VisualElement, _tabs);
  BIND(VisualElement, _toolbar);
  BIND(UITextField, _search);
  BIND(UIPopupPicker, _typePicker);
  BIND(VisualElement, _favoriteButton);
  BIND(VisualElement, _accountBoundButton);
  BIND(UIMultiColorPicker, _colorPicker);
  BIND(VisualElement, _clearAllButton);
  BIND(UICollectionCells, _items);
  BIND(UICollectionCells, _backdrops);

  std::map<Tab, Ref<VisualElement>> _buttons;
  Tab _tab = Tab::All;
  std::vector<fbs::furniture::FurnitureType> _types;  // that the tab's picker offers, after "all"
  bool _isFavorite = false, _isAccountBound = false;
  std::vector<Ref<FurnitureItem>> _shown;
  std::set<std::string> _seen;  // they are not new any more once the user leaves
  std::vector<Backdrop> _available;
  std::string _backdropId;
};

}  // namespace UI

}  // namespace Vaziza
