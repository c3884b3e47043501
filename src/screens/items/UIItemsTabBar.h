#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;
class UIScrollView;

// Words above a list of items, and what narrows it down. It only says what was pressed.
class UIItemsTabBar : public UIView {
  VIEW(UIItemsTabBar)

 public:
  std::function<void(int index)> OnTabSelected;  // by the user
  std::function<void()> OnFilterPressed, OnSearchPressed;
  void ForgetCallbacks() override;

  void SetTabs(const std::vector<LocalizedString>& labels);
  void SetSelectedTab(int index);
  void ClearSelection() { SetSelectedTab(-1); }
  void SetFilterCount(int count);
  void SetTabHasNewItems(int index, bool hasNew);
  void SetFilterButtonVisible(bool visible);
  void SetSearchButtonVisible(bool visible);

 protected:
  void Bind() override;

 private:
  void ShowSelectedTab(float seconds);

  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _tabs);
  BIND(VisualElement, _filterButton);
  BIND(UILabel, _filterCountBadge);
  BIND(VisualElement, _searchButton);
  int _selectedTabIndex = -1;
};

}  // namespace Vaziza::UI
