#include "screens/items/UIItemsTabBar.h"

#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemsTabBar, UIView)

void UIItemsTabBar::Bind() {
  const auto call = [](const std::function<void()>& action) {
    if (action) action();
  };
  BindPress(*_filterButton, [=, this] { call(OnFilterPressed); });
  BindPress(*_searchButton, [=, this] { call(OnSearchPressed); });
  SetFilterCount(0);
}

void UIItemsTabBar::SetTabs(const std::vector<LocalizedString>& labels) {
  _tabs->Clear();
  for (int i = 0; i < std::ssize(labels); ++i) {
    auto tab = Engine::Make<VisualElement>();
    tab->AddToClassList("items-tab-bar__tab");
    tab->Add(Engine::Make<UILabel>(labels[size_t(i)]));
    BindPress(*tab, [this, i] {
      SetSelectedTab(i);
      if (OnTabSelected) OnTabSelected(i);
    });
    _tabs->Add(std::move(tab));
  }
  SetSelectedTab(labels.empty() ? -1 : 0);
}

void UIItemsTabBar::SetSelectedTab(int index) {
  _selectedTabIndex = index;
  int place = 0;
  for (auto& tab : _tabs->Children()) {
    const bool isSelected = place++ == index;
    tab->SetCheckedPseudoState(isSelected);
    if (!isSelected || std::isnan(tab->Layout().x)) continue;
    constexpr float before = 72, duration = 0.2f;
    _scrollView->ScrollToOffset(std::max(tab->Layout().x - before, 0.0f), duration);
  }
}

void UIItemsTabBar::SetFilterCount(int count) {
  _filterCountBadge->SetDisplay(count > 0);
  _filterCountBadge->SetPrelocalizedText(std::to_string(count));
}

void UIItemsTabBar::SetTabHasNewItems(int index, bool hasNew) {
  if (index >= 0 && index < _tabs->ChildCount()) _tabs->Children()[size_t(index)]->EnableInClassList("has-new-items", hasNew);
}

void UIItemsTabBar::SetFilterButtonVisible(bool visible) { _filterButton->SetDisplay(visible); }
void UIItemsTabBar::SetSearchButtonVisible(bool visible) { _searchButton->SetDisplay(visible); }

void UIItemsTabBar::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnTabSelected = nullptr;
  OnFilterPressed = OnSearchPressed = nullptr;
}

}  // namespace Vaziza::UI
