#pragma once
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {

class DragGesture;
class GameItem;
class Item;
class ItemSearch;
namespace Localization {
struct LocalizedString;
}

namespace UI {

class UICollectionCells;
class UILabel;
class UIMultiColorPicker;
class UIPopupPicker;
class UIScrollView;
class UITextField;

// What the user owns and could put into a room, in tabs and behind filters. Pieces are dragged out of it, in worlds pets
// too.
class UIFurniturePicker : public UIView {
  VIEW(UIFurniturePicker)

 public:
  using GameItems = std::vector<Ref<const GameItem>>;

  static bool IsLow();  // so little would be left of the place above it that it makes do with less

  // Positions are on the panel. A drag that may not begin is over.
  std::function<bool(const Item& item)> MayBeTaken;
  std::function<void(const Ref<Item>& item)> OnTapped;
  std::function<void(const Ref<Item>& item, Vector2 position)> OnTaken;
  std::function<void(Vector2 position)> OnDragged;
  std::function<void(Vector2 position, bool isCancelled)> OnDropped;
  std::function<void(const Ref<GameItem>& backdrop)> OnBackdrop;  // none: the room shall have no backdrop

  void SetUp(bool canModifyBackdrops, std::string backdropId);
  void Refresh();  // the inventory has changed
  void SelectBackdrop(std::string id);
  // What stands in a world or has come back from there, but is not saved, and so the inventory does not know of it.
  void SetPending(GameItems placed, GameItems returned);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  enum class Tab { Backdrop, Pets, All, Furniture, Wall, Floor, Interactive };
  struct Entry {
    Ref<Item> item;
    int count;
  };
  struct Backdrop {
    Ref<GameItem> item;
    bool isLocked = false, isForSubscribers = false, isOwned = false;
  };

  void AddTab(Tab tab, std::string_view icon, Localization::LocalizedString name);
  void Select(Tab tab);
  void SetUpTypePicker();
  void FollowOrientation();
  void BindItems();
  void BindBackdrops();
  std::vector<Entry> FindFurniture(const ItemSearch& search) const;
  std::vector<Entry> FindPets(const ItemSearch& search) const;
  bool IsFiltered() const;
  void ShowChoice();  // another one, from its beginning
  void ClearFilters();
  void LoadBackdrops();
  void ShowBackdrops(const ItemSearch& search);

  BIND(UIScrollView, _tabs);
  BIND(UITextField, _search);
  BIND(VisualElement, _filters);
  BIND(UIPopupPicker, _typePicker);
  BIND(VisualElement, _favoriteButton);
  BIND(VisualElement, _accountBoundButton);
  BIND(UIMultiColorPicker, _colorPicker);
  BIND(VisualElement, _found);
  BIND(UILabel, _foundLabel);
  BIND(VisualElement, _clearAllButton);
  BIND(VisualElement, _nothingFound);
  BIND(UILabel, _nothingFoundLabel);
  BIND(UICollectionCells, _items);
  BIND(UICollectionCells, _backdrops);

  std::map<Tab, Ref<VisualElement>> _buttons;
  Tab _tab = Tab::All;
  std::vector<fbs::furniture::FurnitureType> _types;  // that the tab's picker offers, after "all"
  bool _isFavorite = false, _isAccountBound = false;
  std::vector<Entry> _shown;
  GameItems _placed, _returned;
  std::set<std::string> _seen;  // they are not new any more once the user leaves
  Newest _loadingBackdrops;
  std::vector<Backdrop> _available, _shownBackdrops;
  std::string _backdropId;
  Weak<DragGesture> _pull;  // the last one that took something out
};

}  // namespace UI

}  // namespace Vaziza
