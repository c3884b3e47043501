/*
 * Declares the paged inventory view, which makes its own pages as their provider and tells its
 * owner through two callbacks when a tool is pressed or a choice is confirmed.
 */
#pragma once
#include "items/MyItems.h"
#include "items/MyItemsContext.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIItemsTabBar;
class UIMyItemsPage;
class UIMyItemsSearchBar;

enum class InventoryTool { None, Organise, Recycle };

// All that the user owns, one page for each kind. Also what lets them choose among it (commands/Items.h).
class UIMyItemsInventory : public UINavigationView, private UIPageViewProvider {
  VIEW(UIMyItemsInventory)

 public:
  static Ref<UIMyItemsInventory> Instantiate(MyItemsMode mode, Ref<MyItemsContext> context);
  std::function<void(const MyItemsContext::Items&)> OnCloseWithSelectedItems;  // of a picker for collections
  // Called with Organise or Recycle, never with None: leaving a tool is the owner's business.
  std::function<void(InventoryTool)> OnToolChanged;
  void ForgetCallbacks() override;

  // Has an effect in the browser only.
  void ShowToolbar(bool show);
  // The page in view, or null if there is none.
  Ref<UIMyItemsPage> Page() const;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;

 private:
  Ref<UIView> ViewForPage(int pageIndex) override;
  void OnPageChanged(int index);
  void HideSearch();
  void UpdateFilterCount();
  void UpdateAddButton();
  void Add();

  BIND(UIItemsTabBar, _tabBar);
  BIND(UIMyItemsSearchBar, _searchBar);
  BIND(UIPageView, _pageView);
  BIND(VisualElement, _toolbarContainer);
  BIND(VisualElement, _organiseButton);
  BIND(VisualElement, _recycleButton);
  BIND(VisualElement, _addButton);
  BIND(UILabel, _addLabel);
  MyItemsMode _mode{};
  // Shared with each page, so a selection goes on from one tab to the next.
  Ref<MyItemsContext> _context;
  // Kept here so that listening lasts as long as the view, not just while it is displayed.
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
