#pragma once
#include "rooms/directory/DirectoryRecords.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIScrollView;

// Pills that narrow a directory down, or one of its sections. One of them may be chosen.
class UIDirectoryFilters : public UIView {
  VIEW(UIDirectoryFilters)

 public:
  // Whoever chose one says so again: it stays in view.
  void SetUpFilters(const std::vector<DirectoryFilter>& filters, const std::string& selectedId = {});
  std::function<void(const std::optional<DirectoryFilter>& selected)> OnFilterChanged;

  void ForgetCallbacks() override;

 private:
  void Select(const DirectoryFilter& filter);
  void ShowPills();
  void UpdatePills();

  BIND(UIScrollView, _scrollView);
  BIND(Engine::VisualElement, _filtersContainer);
  std::vector<DirectoryFilter> _filters;
  std::optional<DirectoryFilter> _selectedFilter;
};

}  // namespace Vaziza::UI
