/*
 * Builds a pill for each filter and keeps at most one chosen. The pills stand in the container in
 * the order of _filters, so an index means the same in both. A press goes through Select, which
 * changes the choice, repaints the checked states and then tells the listener, whereas
 * SetUpFilters changes the choice and tells nobody.
 */
#include "screens/places/directory/UIDirectoryFilters.h"

#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDirectoryFilters, UIView)

void UIDirectoryFilters::SetUpFilters(const std::vector<DirectoryFilter>& filters, const std::string& selectedId) {
  // exchange stores the new list and hands back the old one, so an equal list keeps its pills.
  if (std::exchange(_filters, filters) != filters) ShowPills();
  const auto found = std::ranges::find(_filters, selectedId, &DirectoryFilter::Id);
  _selectedFilter = found == _filters.end() ? std::nullopt : std::optional(*found);
  UpdatePills();
  if (_selectedFilter) _scrollView->ScrollTo(*_filtersContainer->ElementAt(int(found - _filters.begin())));
}

void UIDirectoryFilters::ShowPills() {
  ClearAndDisposeChildren(*_filtersContainer);
  for (auto& filter : _filters) {
    auto pill = Engine::Make<Engine::VisualElement>();
    pill->AddToClassList("pill");
    pill->AddToClassList("row");
    if (!filter.Icon.empty()) {
      auto icon = Engine::Make<Engine::VisualElement>();
      icon->AddToClassList("icon");
      icon->AddToClassList(filter.Icon);
      pill->Add(icon);
    }
    pill->Add(UILabel::EmojiPrelocalized(filter.Name));
    BindPress(*pill, [this, filter] { Select(filter); });
    _filtersContainer->Add(pill);
  }
}

// A press on the chosen pill clears the choice, and the listener gets an empty optional.
void UIDirectoryFilters::Select(const DirectoryFilter& filter) {
  if (_selectedFilter && _selectedFilter->Id == filter.Id) _selectedFilter.reset();
  else _selectedFilter = filter;
  UpdatePills();
  if (OnFilterChanged) OnFilterChanged(_selectedFilter);
}

void UIDirectoryFilters::UpdatePills() {
  for (int i = 0; i < _filtersContainer->ChildCount(); ++i) {
    _filtersContainer->ElementAt(i)->SetCheckedPseudoState(_selectedFilter && _selectedFilter->Id == _filters[i].Id);
  }
}

void UIDirectoryFilters::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnFilterChanged = nullptr;
}

}  // namespace Vaziza::UI
