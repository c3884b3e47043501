#pragma once
#include "core/Newest.h"
#include "items/MyItemsContext.h"
#include "screens/inventory/UIMyItemsInventory.h"
#include "ui/UIView.h"

namespace Vaziza {
struct AskWhether;
struct InventoryCollection;
}

namespace Vaziza::UI {

class UIBottomDrawer;

// What can be done with the items that are selected. It lies below the list; dragged down, it is put away.
class UIItemSelectionMenu : public UIView {
  VIEW(UIItemSelectionMenu)

 public:
  std::function<void()> OnActionSucceeded;  // or it was put away
  std::function<void(VisualElement& origin)> OnMorePress;
  void ForgetCallbacks() override;

  void SetUp(Ref<MyItemsContext> selection, Ref<const InventoryCollection> collection = nullptr);
  void Show(InventoryTool tool);  // None: it goes

 protected:
  void Bind() override;

 private:
  using Items = MyItemsContext::Items;
  void Refresh();
  void Run(std::function<Task<>(Items)> action, std::function<AskWhether(size_t count)> question = nullptr);

  BIND(UIBottomDrawer, _drawer);
  BIND(UILabel, _titleLabel);
  BIND(VisualElement, _buttons);
  BIND(VisualElement, _addToCollection);
  BIND(VisualElement, _removeFromCollection);
  BIND(VisualElement, _favorite);
  BIND(VisualElement, _hide);
  BIND(VisualElement, _recycle);
  BIND(VisualElement, _moreButton);
  Ref<MyItemsContext> _selection;
  Ref<const InventoryCollection> _collection;  // that they are in; none: the inventory
  InventoryTool _tool = InventoryTool::None;
  Newest _running;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
