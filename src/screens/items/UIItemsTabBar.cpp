/*
 * Makes a row of tabs out of labels, marks the chosen one and scrolls to it, and reports presses
 * through callbacks. Code and presses both select through SetSelectedTab, but only a press calls
 * OnTabSelected. A change of layout scrolls again without animation, since a tab has no place to
 * scroll to before it is laid out.
 */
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
  // The callback is read at the press, so it may be set or replaced after Bind.
  BindPress(*_filterButton, [=, this] { call(OnFilterPressed); });
  BindPress(*_searchButton, [=, this] { call(OnSearchPressed); });
  SetFilterCount(0);
  for (auto& part : {_tabs.Get(), _scrollView->ContentViewport()}) {
    part->RegisterCallback<Engine::GeometryChangedEvent>([this] { ShowSelectedTab(0); }).Keep();
  }
}

void UIItemsTabBar::SetTabs(const std::vector<LocalizedString>& labels) {
  _tabs->Clear();
  for (int i = 0; i < std::ssize(labels); ++i) {
    auto tab = Engine::Make<VisualElement>();
    tab->SetName(fmt::format("_tab{}", i));
    tab->AddToClassList("items-tab-bar__tab");
    tab->Add(Engine::Make<UILabel>(labels[size_t(i)]));
    BindPress(*tab, [this, i] {
      // The tab is marked before the callback runs, so a listener can still select another one.
      SetSelectedTab(i);
      if (OnTabSelected) OnTabSelected(i);
    });
    _tabs->Add(std::move(tab));
  }
  // The first tab is selected without telling the listener. No labels mean -1, which is no
  // selection.
  SetSelectedTab(labels.empty() ? -1 : 0);
}

void UIItemsTabBar::SetSelectedTab(int index) {
  _selectedTabIndex = index;
  for (int place = 0; auto& tab : _tabs->Children()) tab->SetCheckedPseudoState(place++ == index);
  ShowSelectedTab(0.2f);
}

void UIItemsTabBar::ShowSelectedTab(float seconds) {
  if (_selectedTabIndex < 0 || _selectedTabIndex >= _tabs->ChildCount()) return;
  const auto& tab = *_tabs->Children()[size_t(_selectedTabIndex)];
  constexpr float before = 72;
  // A tab without a width isn't laid out yet. The geometry callbacks from Bind come back here
  // later.
  if (tab.Layout().width <= 0) return;
  const float start = _scrollView->ContentContainer().WorldToLocal(tab.WorldBound()).x;  // from where one begins to read
  // Leaves 72 units in front of the tab, so that some of the previous one can show. A tab at 200
  // scrolls to 128, and one at 50 to 0.
  _scrollView->ScrollToOffset(std::max(start - before, 0.0f), seconds);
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
