/*
 * Edits a copy of the filter settings on a sheet and hands it over when the user applies it.
 * SetupFilters keeps the given settings both as _initial and as _settings, and the difference
 * between them enables the apply button. A picker or color change writes to _settings and updates
 * only the buttons, while setup, reset and the switches redraw the controls through
 * UpdateSelectedFilters.
 */
#include "screens/items/UIMyItemsInlineFilters.h"

#include "commands/PopupCommands.h"
#include "device/Screen.h"
#include "screens/items/FilterChoices.h"
#include "screens/items/UIInlinePicker.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItemsInlineFilters, UIView)

void UIMyItemsInlineFilters::Open(const MyItemsFilterConfiguration& configuration, MyItemsFilterSettings settings,
                                  std::function<void(const MyItemsFilterSettings&)> onFiltersChange) {
  auto sheet = UIView::Instantiate<UIMyItemsInlineFilters>();
  sheet->SetupFilters(configuration, std::move(settings));
  sheet->OnFiltersChange = std::move(onFiltersChange);
  ScheduleCommand(OpenAlert{.View = sheet, .DimBackground = false, .Config = PopupConfig::ActionSheet()});
}

void UIMyItemsInlineFilters::Bind() {
  // Closes without calling OnFiltersChange, so the edits are lost with the sheet.
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_resetButton, [this] {
    // The search query is kept, as it isn't edited on this sheet. Resetting only changes the copy
    // and still has to be applied.
    _settings = {.SearchQuery = _initial.SearchQuery};
    UpdateSelectedFilters();
  });
  BindPress(*_applyButton, [this] {
    if (OnFiltersChange) OnFiltersChange(_settings);
    ClosePopupOrNavigateBack(*this);
  });
  const auto toggle = [this](VisualElement& button, bool MyItemsFilterSettings::* field) {
    BindPress(button, [this, field] {
      _settings.*field = !(_settings.*field);
      UpdateSelectedFilters();
    });
  };
  toggle(*_favoritesButton, &MyItemsFilterSettings::OnlyFavorites);
  toggle(*_accountBoundButton, &MyItemsFilterSettings::OnlyAccountBound);
  _colorPicker->OnSelectionChange = [this](auto& colors) {
    _settings.SelectedColors = colors;
    // The color picker already shows its new selection, so just the buttons need an update.
    UpdateButtons();
  };
}

void UIMyItemsInlineFilters::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _filtersScrollView.Get()}));
}

void UIMyItemsInlineFilters::SetupFilters(const MyItemsFilterConfiguration& configuration,
                                          MyItemsFilterSettings settings) {
  _initial = _settings = std::move(settings);
  const auto has = [&](MyItemsFilterType type) { return std::ranges::count(configuration.Filters, type) > 0; };
  _colorPicker->SetDisplay(has(MyItemsFilterType::Color));
  _favoritesButton->SetDisplay(has(MyItemsFilterType::Favorites));
  _accountBoundButton->SetDisplay(has(MyItemsFilterType::AccountBound));
  // Comes after both switches are shown or hidden, since it reads the result: with neither, the
  // row goes too.
  _toggles->SetDisplay(_favoritesButton->IsDisplayed() || _accountBoundButton->IsDisplayed());
  _pickers->Clear();
  // These hold plain pointers to the pickers removed above, so none may stay behind.
  _refreshers.clear();
  for (auto type : configuration.Filters) AddPicker(type, configuration);
  // Has to be last, because the refreshers that bring the settings to the pickers are made by
  // AddPicker.
  UpdateSelectedFilters();
}

void UIMyItemsInlineFilters::AddPicker(MyItemsFilterType type, const MyItemsFilterConfiguration& configuration) {
  auto choices = FilterChoices::Of(type, configuration.AllowSkeletonFilter);
  if (!choices) return;
  // Only the texts are replaced. The index is still read and written by the usual functions, so a
  // page's own texts must keep the usual order: the second text sets what the usual second choice
  // sets.
  if (type == MyItemsFilterType::Sort && !configuration.SortChoices.empty()) choices->Texts = configuration.SortChoices;
  auto picker = UIView::Instantiate<UIInlinePicker>();
  picker->SetTitle(choices->Title);
  picker->SetChoices(choices->Texts);
  picker->OnSelectionChange = [this, set = choices->Set](int index) {
    set(_settings, index);
    UpdateButtons();
  };
  // The getter turns the settings back into an index, the reverse of what the selection callback
  // does.
  _refreshers.push_back([this, picker = picker.get(), get = choices->Get] { picker->SetSelectedIndex(get(_settings)); });
  _pickers->Add(std::move(picker));
}

void UIMyItemsInlineFilters::UpdateSelectedFilters() {
  for (auto& refresh : _refreshers) refresh();
  _colorPicker->SetSelectedColors(_settings.SelectedColors);
  _favoritesButton->SetCheckedPseudoState(_settings.OnlyFavorites);
  _accountBoundButton->SetCheckedPseudoState(_settings.OnlyAccountBound);
  UpdateButtons();
}

void UIMyItemsInlineFilters::UpdateButtons() {
  // Compared with settings that have nothing but the same query, so a query alone doesn't enable
  // the reset.
  _resetButton->SetEnabled(_settings != MyItemsFilterSettings{.SearchQuery = _settings.SearchQuery});
  // Compares values and not whether something was pressed: switching favorites on and off again
  // disables the button once more.
  _applyButton->SetEnabled(_settings != _initial);
}

void UIMyItemsInlineFilters::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnFiltersChange = nullptr;
}

}  // namespace Vaziza::UI
