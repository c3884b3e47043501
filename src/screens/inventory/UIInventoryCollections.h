#pragma once
#include "core/Newest.h"
#include "items/InventoryView.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UIImage;

// Which collections a list shows.
struct InventoryCollectionFilter {
  bool ShowSpecialCollections = true;
  std::string SearchQuery{};

  bool HasAddCell() const { return SearchQuery.empty(); }
  bool Shows(const InventoryCollection& collection) const;  // its name has what is searched, however it is written
};

class UIInventoryCollectionCell : public UIView {
  VIEW(UIInventoryCollectionCell)

 public:
  void BindCollection(const InventoryCollection* collection);  // none: the way to a new one
  std::function<void()> OnPress;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _icon);
  BIND(UILabel, _nameLabel);
  BIND(UILabel, _countLabel);
};

// The user's collections, with the way to a new one before them.
class UIInventoryCollections : public UIView {
  VIEW(UIInventoryCollections)

 public:
  using Collection = Ref<const InventoryCollection>;
  std::function<void(const Collection&)> OnCollectionSelected;
  std::function<void()> OnAddCollection;
  std::function<void(int count)> OnCollectionsLoaded;  // that are listed
  void ForgetCallbacks() override;

  void ApplyFilter(InventoryCollectionFilter filter);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  class Provider;
  void Load();
  void RefreshItems();

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  InventoryCollectionFilter _filter;
  std::optional<std::vector<Collection>> _loaded;  // none: nobody has told yet
  std::vector<Collection> _items;                  // the first may be none: the way to a new one
  Newest _loading;
};

}  // namespace Vaziza::UI
