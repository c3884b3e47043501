#pragma once
#include "items/InventoryView.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIInventoryCollections;
class UITextField;

// How collections behave in the closet: their pieces are put on. Elsewhere one is told more of them.
struct CollectionContext {
  std::function<void(const Ref<Item>&)> OnItemTapped;
  std::function<bool(const Item&)> IsItemSelectable, IsItemSelected;
  Event<>* SelectionChanged;
};

// The user's collections, and the way into them.
class UIMyItemsCollections : public UINavigationView {
  VIEW(UIMyItemsCollections)

 public:
  static Ref<UIMyItemsCollections> Instantiate(Ref<const CollectionContext> context = nullptr);
  std::string SearchQuery() const;
  void SetSearchQuery(const std::string& query);

 protected:
  void Bind() override;

 private:
  void Search();
  void OpenCollection(const Ref<const InventoryCollection>& collection, bool showItemSelection);

  BIND(UITextField, _searchField);
  BIND(UIInventoryCollections, _inventoryCollections);
  Ref<const CollectionContext> _context;
};

}  // namespace Vaziza::UI
