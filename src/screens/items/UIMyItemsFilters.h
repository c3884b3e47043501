#pragma once
#include "items/MyItemsFilter.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIMultiColorPicker;
class UISearchControl;

// Filters side by side above a list. Each change counts at once.
//
//   _filters->OnFiltersChange = [this](auto& settings) { Show(FilterItems(settings, _offers, ToItem)); };
//   _filters->SetFilters({MyItemsFilterType::Search, MyItemsFilterType::Color});
class UIMyItemsFilters : public UIView {
  VIEW(UIMyItemsFilters)

 public:
  std::function<void(const MyItemsFilterSettings&)> OnFiltersChange;
  void ForgetCallbacks() override;

  void SetFilters(std::span<const MyItemsFilterType> filters);  // only these
  void SetFilters(std::initializer_list<MyItemsFilterType> filters) { SetFilters(std::span(filters)); }
  void SetUpClothingTypePicker(std::vector<ClothingType> types);  // before SetFilters
  void SetUpRarities(const std::vector<ItemRarity>& rarities);    // side by side, if there are several
  void SetPresentationParent(const Ref<VisualElement>& parent);   // the choices open there
  const MyItemsFilterSettings& Settings() const { return _settings; }
  void ClearAllFilters();  // tells nobody

 protected:
  void Bind() override;

 private:
  void AddPicker(MyItemsFilterType type);
  void UpdateSettings();
  void ShowSettings();

  BIND(VisualElement, _filtersContainer);
  BIND(VisualElement, _clearAllButton);
  BIND(UISearchControl, _searchControl);
  BIND(VisualElement, _rarities);
  BIND(VisualElement, _pickers);
  BIND(UIMultiColorPicker, _multiColorPicker);
  BIND(VisualElement, _favoritesButton);
  BIND(VisualElement, _accountBoundButton);
  std::vector<std::function<void()>> _refreshers;  // of the pickers
  std::vector<std::pair<ItemRarity, Ref<VisualElement>>> _rarityPills;
  std::vector<ClothingType> _clothingTypes;
  Weak<VisualElement> _presentationParent;
  MyItemsFilterSettings _settings;
};

}  // namespace Vaziza::UI
