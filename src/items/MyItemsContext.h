#pragma once
#include <unordered_map>

#include "items/GameItem.h"

namespace Vaziza {

class IInventoryManager;
class Item;

enum class MyItemsSelectionMode {
  None,        // a press does something else
  WholeStack,  // chooses all of it, or none
  SingleItem,  // chooses one copy; the card has a picker for more
};

// What the user chooses among their things, and how. All pages of an inventory share one.
class MyItemsContext {
 public:
  using Items = std::vector<Ref<const GameItem>>;  // each as many as are chosen

  std::string Token{};  // of whoever asked for it
  MyItemsSelectionMode SelectionMode{};
  std::function<bool(const Item&)> IsItemSelectable{};  // none: what is available
  bool ShowAddItemsButton = false;
  Event<> OnItemSelectionChanged;

  void ClearSelection() { UpdateSelectedItems({}); }
  void UpdateSelectedItems(const Items& items);  // in place of all others
  void ChangeItemSelection(const Ref<const GameItem>& item, int32_t diff);
  void KeepAvailable(const IInventoryManager& inventory);  // what was sold or traded meanwhile can't be chosen

  int32_t SelectedAmount(const ItemKey& key) const;
  Items SelectedItems() const;  // the rarest first
  size_t StackCount() const { return _selected.size(); }
  int64_t ItemCount() const;

 private:
  std::unordered_map<ItemKey, Ref<const GameItem>> _selected;
};

}  // namespace Vaziza
