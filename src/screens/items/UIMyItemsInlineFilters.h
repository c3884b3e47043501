#pragma once
#include "items/MyItemsFilter.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UIInlineColorPicker;
class UIScrollView;

// Which filters a page has, in the order in which they stand there.
struct MyItemsFilterConfiguration {
  std::vector<MyItemsFilterType> Filters{};
  bool AllowSkeletonFilter = false;
  std::vector<std::string> SortChoices{};  // none: the usual ones
};

// All filters of a page on one sheet. Nothing changes before they are applied.
class UIMyItemsInlineFilters : public UIView {
  VIEW(UIMyItemsInlineFilters)

 public:
  // Opens it. The function gets the settings once they are applied.
  static void Open(const MyItemsFilterConfiguration& configuration, MyItemsFilterSettings settings,
                   std::function<void(const MyItemsFilterSettings&)> onFiltersChange);

  std::function<void(const MyItemsFilterSettings&)> OnFiltersChange;
  void SetupFilters(const MyItemsFilterConfiguration& configuration, MyItemsFilterSettings settings);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void AddPicker(MyItemsFilterType type, const MyItemsFilterConfiguration& configuration);
  void UpdateSelectedFilters();
  void UpdateButtons();

  BIND(UIScrollView, _filtersScrollView);
  BIND(VisualElement, _pickers);
  BIND(UIInlineColorPicker, _colorPicker);
  BIND(VisualElement, _toggles);
  BIND(VisualElement, _favoritesButton);
  BIND(VisualElement, _accountBoundButton);
  BIND(VisualElement, _floatingButtons);
  BIND(UIButton, _cancelButton);
  BIND(UIButton, _resetButton);
  BIND(UIButton, _applyButton);
  std::vector<std::function<void()>> _refreshers;  // of the pickers
  MyItemsFilterSettings _initial, _settings;
};

}  // namespace Vaziza::UI
