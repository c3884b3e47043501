#pragma once
#include "screens/inventory/UIMyItemsInventory.h"

namespace Vaziza::UI {

class UIItemSelectionMenu;

// All that the user owns, and the collections that they have made of it. With a tool they put several things in order,
// or recycle them.
class UIMyItems : public UINavigationView, private UIPageViewProvider {
  VIEW(UIMyItems)

 public:
  void SelectTool(InventoryTool tool);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnWillDispose() override;

 private:
  Ref<UIView> ViewForPage(int pageIndex) override;
  void OpenRecyclingOptions(VisualElement& origin);
  bool IsSelectable(const Item& item) const;

  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _tabs);
  BIND(VisualElement, _inventoryButton);
  BIND(VisualElement, _collectionsButton);
  BIND(UILabel, _titleLabel);
  BIND(VisualElement, _doneButton);
  BIND(UIPageView, _pageView);
  BIND(UIItemSelectionMenu, _itemSelectionMenu);
  const Ref<MyItemsContext> _context = std::make_shared<MyItemsContext>();
  Ref<UIMyItemsInventory> _inventory;
  InventoryTool _tool = InventoryTool::None;
};

}  // namespace Vaziza::UI
