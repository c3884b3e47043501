/*
 * Holds one set of filter settings that the controls write to, and reports it after each change by
 * the user. A control changes _settings and calls UpdateSettings, which redraws the buttons and
 * pills and then calls OnFiltersChange. SetFilters chooses the visible controls and builds the
 * popup pickers anew, using the clothing types known at that time. Clearing goes the other way,
 * from the settings back to the controls, and the clear button adds the report itself.
 */
#include "screens/items/UIMyItemsFilters.h"

#include "items/RarityColors.h"
#include "l10n/strings/screens/items.h"
#include "screens/items/FilterChoices.h"
#include "ui/IGame.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UIMultiColorPicker.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/fields/UISearchControl.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItemsFilters, UIView)

void UIMyItemsFilters::Bind() {
  // Without a game instance there is no parent until SetPresentationParent gives one.
  if (IGame::Instance) _presentationParent = IGame::Instance->PopupsContainer();
  _multiColorPicker->PresentationParent = _presentationParent;
  _multiColorPicker->OnColorSelection = [this](auto& colors) {
    _settings.SelectedColors = colors;
    // All is no color to filter by, so it isn't stored: a selection of just All becomes an empty
    // list.
    std::erase(_settings.SelectedColors, FilterTypes::ColorType::All);
    UpdateSettings();
  };
  _searchControl->OnQueryChange = [this](auto& query) {
    _settings.SearchQuery = query;
    UpdateSettings();
  };
  // Worked out when asked, as the layout may change: a width of 360 with a padding of 16 on both
  // sides gives 328.
  _searchControl->GetWidthToExpandTo = [this] {
    const auto padding = _filtersContainer->ResolvedStyle().Padding();
    return Layout().width - padding.left - padding.right;
  };
  // A pointer to the member lets one function serve both switches.
  const auto toggle = [this](VisualElement& button, bool MyItemsFilterSettings::* field) {
    BindPress(button, [this, field] {
      _settings.*field = !(_settings.*field);
      UpdateSettings();
    });
  };
  toggle(*_favoritesButton, &MyItemsFilterSettings::OnlyFavorites);
  toggle(*_accountBoundButton, &MyItemsFilterSettings::OnlyAccountBound);
  BindPress(*_clearAllButton, [this] {
    ClearAllFilters();
    UpdateSettings();
  });
  // Hides the optional controls until the owner says which ones it wants.
  SetFilters({});
}

void UIMyItemsFilters::SetFilters(std::span<const MyItemsFilterType> filters) {
  const auto has = [&](MyItemsFilterType type) { return std::ranges::count(filters, type) > 0; };
  _searchControl->SetDisplay(has(MyItemsFilterType::Search));
  _multiColorPicker->SetDisplay(has(MyItemsFilterType::Color));
  _favoritesButton->SetDisplay(has(MyItemsFilterType::Favorites));
  _accountBoundButton->SetDisplay(has(MyItemsFilterType::AccountBound));
  ClearAndDisposeChildren(*_pickers);
  // The refreshers hold plain pointers to the pickers, so they have to go together with them.
  _refreshers.clear();
  for (auto type : filters) AddPicker(type);
  ShowSettings();
}

void UIMyItemsFilters::AddPicker(MyItemsFilterType type) {
  if (GroupOf(type) || type == MyItemsFilterType::RecyclingType) return;  // only sheets have room for those
  const auto choices = FilterChoices::Of(type, true, _clothingTypes);
  if (!choices) return;
  auto picker = UIView::Instantiate<UIPopupPicker>();
  picker->SetTitle(choices->Title);
  picker->SetChoiceKeys(choices->Texts);
  picker->SetValueWithoutNotify({0});
  picker->ParentView = _presentationParent;
  // The plain pointer keeps the picker from owning itself through its own callback. The setter
  // turns the chosen index into a setting.
  picker->RegisterCallback<Engine::IntListChangeEvent>([this, picker = picker.get(), set = choices->Set](auto&) {
    set(_settings, picker->Index());
    UpdateSettings();
  }).Keep();
  _refreshers.push_back(
      [this, picker = picker.get(), get = choices->Get] { picker->SetValueWithoutNotify({get(_settings)}); });
  _pickers->Add(std::move(picker));
}

void UIMyItemsFilters::SetUpClothingTypePicker(std::vector<ClothingType> types) { _clothingTypes = std::move(types); }

void UIMyItemsFilters::SetUpRarities(const std::vector<ItemRarity>& rarities) {
  ClearAndDisposeChildren(*_rarities);
  _rarityPills.clear();
  // A single rarity leaves nothing to choose. The old pills are gone by now, so the row stays
  // empty.
  if (rarities.size() < 2) return;
  const auto add = [this](std::string text, ItemRarity rarity) {
    auto pill = UILabel::PreLocalized(std::move(text));
    pill->AddToClassList("pill");
    BindPress(*pill, [this, rarity] {
      _settings.SelectedRarity = rarity;
      UpdateSettings();
    });
    _rarities->Add(pill);
    _rarityPills.emplace_back(rarity, std::move(pill));
  };
  // The first pill stands for all rarities by choosing None, which is also how it gets its mark in
  // ShowSettings.
  add(Strings::all, ItemRarity::None);
  for (auto rarity : rarities) add(ToLocalizedString(rarity), rarity);
  ShowSettings();
}

void UIMyItemsFilters::SetPresentationParent(const Ref<VisualElement>& parent) {
  _presentationParent = _multiColorPicker->PresentationParent = parent;
  // Pickers keep a parent of their own, so those already made must be told, while later ones get
  // it in AddPicker. The cast relies on _pickers holding nothing else.
  for (auto& picker : _pickers->Children()) static_cast<UIPopupPicker&>(*picker).ParentView = parent;
}

void UIMyItemsFilters::UpdateSettings() {
  ShowSettings();
  if (OnFiltersChange) OnFiltersChange(_settings);
}

void UIMyItemsFilters::ShowSettings() {
  _clearAllButton->SetDisplay(!_settings.AllFiltersClear());
  _favoritesButton->SetCheckedPseudoState(_settings.OnlyFavorites);
  _accountBoundButton->SetCheckedPseudoState(_settings.OnlyAccountBound);
  for (auto& [rarity, pill] : _rarityPills) pill->SetCheckedPseudoState(rarity == _settings.SelectedRarity);
}

void UIMyItemsFilters::ClearAllFilters() {
  // The settings are emptied first because the refreshers read their index from them.
  _settings = {};
  _searchControl->ResetQuery();
  _multiColorPicker->ClearFilter();
  for (auto& refresh : _refreshers) refresh();
  ShowSettings();
}

void UIMyItemsFilters::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // Lets go of whatever the function has captured.
  OnFiltersChange = nullptr;
}

}  // namespace Vaziza::UI
