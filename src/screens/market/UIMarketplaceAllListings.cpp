/*
 * Lists what users sell and lets one narrow it down. The state is in _filter: pickers, colours,
 * prices and search change it through Apply, which writes it back to the controls with ShowFilter
 * and then refreshes the provider, whose fetcher reads the same _filter. Pickers are written back
 * without notifying, so that this doesn't count as another choice. Clearing the filters, also
 * after a new listing, puts everything back to the default.
 */
#include "screens/market/UIMarketplaceAllListings.h"

#include "core/Constants.h"
#include "items/MyItemsFilter.h"
#include "l10n/strings/screens/market.h"
#include "screens/market/MarketplaceItemsProvider.h"
#include "screens/market/UIPriceFilterPicker.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/CatalogueSignals.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/IGame.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UIMultiColorPicker.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/fields/UISearchControl.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UIPullToRefresh.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplaceAllListings, UIView)

using Shop::MarketplaceCategoryType;
using Shop::MarketplaceSortOption;

Ref<UIMarketplaceAllListings> UIMarketplaceAllListings::Instantiate(MarketplaceCategoryType category) {
  auto page = UIView::Instantiate<UIMarketplaceAllListings>();
  // The filter is left at its default for All, which saves a refresh.
  if (category != MarketplaceCategoryType::All) {
    page->Apply([category](auto& filter) { filter.SetCategories({category}); });
  }
  return page;
}

void UIMarketplaceAllListings::BindPicker(UIPopupPicker& picker, std::string title, std::vector<std::string> choices,
                                          std::function<void(const std::vector<int>& places)> choose) {
  picker.SetTitle(std::move(title));
  picker.SetChoiceKeys(std::move(choices));
  // The first place is chosen before the callback is registered.
  picker.SetValueWithoutNotify({0});
  if (IGame::Instance) picker.ParentView = IGame::Instance->PopupsContainer();
  // The picker is captured by reference and has to outlive its callback. The handler gets all
  // places chosen at that moment.
  picker.RegisterCallback<Engine::IntListChangeEvent>([&picker, choose = std::move(choose)](auto&) {
    choose(picker.Value());
  }).Keep();
}

// What the first place stands for is any.
template <class T>
static std::vector<T> Chosen(const std::vector<int>& places) {
  // Places double as enum values: 0, 2 and 3 give the values 2 and 3, and 0 alone gives an empty
  // list, which stands for no restriction.
  std::vector<T> chosen;
  for (int place : places) {
    if (place > 0) chosen.push_back(static_cast<T>(place));
  }
  return chosen;
}

void UIMarketplaceAllListings::Bind() {
  // Only the furniture names begin with an added "all", so their places are one ahead of the enum
  // values. The first category already stands for all.
  std::vector<std::string> categories, orders, groups, pieces{Strings::all};
  for (int i = 0; i < Shop::MarketplaceCategoryTypeCount; ++i) {
    categories.push_back(Shop::DisplayName(static_cast<MarketplaceCategoryType>(i)));
  }
  for (auto each : fbs::networking::socket::shop::marketplace::EnumValuesSortOption()) {
    orders.push_back(Shop::DisplayName(each));
  }
  for (auto group : Constants::FilterTypeGroups) groups.push_back(DisplayName(group));
  for (auto type : fbs::furniture::EnumValuesFurnitureType()) pieces.push_back(DisplayName(type));

  BindPicker(*_categoryPicker, Strings::category, categories, [this](auto& places) {
    Apply([&](auto& filter) { filter.SetCategories(Chosen<MarketplaceCategoryType>(places)); });
  });
  BindPicker(*_sortPicker, Strings::sort_title, orders, [this](auto& places) {
    // The place is cast straight to the option, so the names have to be in the order of values
    // counted from 0.
    Apply([&](auto& filter) { filter.SortBy = static_cast<MarketplaceSortOption>(places.empty() ? 0 : places[0]); });
  });
  // These names have to follow the order of ItemRarity, because Chosen casts the place: common is
  // 1, mythical is 6.
  BindPicker(*_rarityPicker, Strings::rarity,
             {Strings::all, Strings::rarity_common, Strings::rarity_uncommon, Strings::rarity_rare, Strings::rarity_epic,
              Strings::rarity_legendary, Strings::rarity_mythical},
             [this](auto& places) { Apply([&](auto& filter) { filter.Rarities = Chosen<ItemRarity>(places); }); });
  BindPicker(*_clothingTypePicker, Strings::type, groups, [this](auto& places) {
    const auto place = static_cast<size_t>(places.empty() ? 0 : places[0]);
    // The names were made from this same array, so the place is its index without any shift.
    Apply([&](auto& filter) { filter.SetClothingGroup(Constants::FilterTypeGroups[place]); });
  });
  BindPicker(*_subtypePicker, Strings::subtype, {Strings::all}, [this](auto& places) {
    // The subtypes depend on the group chosen at the moment, so they are looked up at each choice
    // and not captured.
    const auto types = SubTypesOf(_filter.ClothingGroup);
    const auto place = static_cast<size_t>(places.empty() ? 0 : places[0]);
    Apply([&](auto& filter) {
      // Place 1 is types[0], because "all" comes first. Place 0, or one beyond the list, means no
      // subtype.
      filter.ClothingSubtype = place == 0 || place > types.size() ? std::nullopt : std::optional(types[place - 1].Type);
    });
  });
  BindPicker(*_furnitureTypePicker, Strings::type, pieces, [this](auto& places) {
    const int place = places.empty() ? 0 : places[0];
    Apply([&](auto& filter) {
      // Place 1 is the enum value 0; ShowFilter adds the one again.
      filter.FurnitureType =
          place == 0 ? std::nullopt : std::optional(static_cast<fbs::furniture::FurnitureType>(place - 1));
    });
  });
  if (IGame::Instance) _colorPicker->PresentationParent = IGame::Instance->PopupsContainer();
  _colorPicker->OnColorSelection = [this](auto& colors) {
    Apply([&](auto& filter) {
      filter.Colors = colors;
      // "All" is no colour to filter by. Chosen alone, it leaves an empty list, which ShowFilter
      // takes for nothing chosen.
      std::erase(filter.Colors, FilterTypes::ColorType::All);
    });
  };
  _priceFilter->OnPriceRangeSet = [this](auto& min, auto& max) {
    Apply([&](auto& filter) {
      filter.MinPrice = min;
      filter.MaxPrice = max;
    });
  };
  _searchControl->OnQueryChange = [this](auto& query) {
    // A text below three UTF-16 units counts as empty, so going from "a" to "ab" changes nothing
    // and starts no search.
    const std::string counted = Utf16Length(query) < 3 ? "" : query;
    if (counted == _query) return;
    _query = counted;
    _debouncer.Start();
  };
  // The text enters the filter only here, when the debouncer is ready, and it is then the latest
  // one.
  _debouncer.OnReady = [this] { Apply([this](auto& filter) { filter.Query = _query; }); };
  BindPress(*_clearAllButton, [this] { ClearAllFilters(); });

  _cells->SetCellLayout(UIItemGrid::MakeLayout());
  _provider = std::make_shared<MarketplaceItemsProvider>([this](uint8_t page, std::string cursor) {
    return Module::Get<MarketplaceManager>().GetMarketplaceItemsAsync(_filter, page, std::move(cursor));
  });
  _provider->MakeEmptyCell = [this]() -> Ref<UIView> {
    // The whole filter is compared, so a different sort order alone also brings the other text and
    // the button.
    const bool isAll = _filter == Filter();
    auto empty = UIEmptyState::Instantiate(isAll ? Strings::nothing_here_yet : Strings::no_matching_results);
    if (!isAll) empty->AddButton(Strings::clear_all, [this] { ClearAllFilters(); });
    return empty;
  };
  _cells->SetProvider(_provider);
  _pullToRefresh->RefreshWith(_provider);
  // The cleared filter also loads the list anew, and no earlier choice can hide the new listing.
  _listening = Signal::AddListener<Shop::MarketplaceListingCreated>([this](auto&) { ClearAllFilters(); });
  // The pickers have their choices by now; this hides those that the default filter has no use
  // for.
  ShowFilter();
}

// Filters stay as they are; only the scroll position and the items are renewed.
void UIMarketplaceAllListings::Reset() {
  ScrollToBeginning(*this);
  _provider->Refresh(true);
}

void UIMarketplaceAllListings::Apply(const std::function<void(Filter&)>& change) {
  // The order matters: controls and fetcher both read _filter, so it has to be changed before
  // either is set going.
  change(_filter);
  ShowFilter();
  _provider->RefreshNow();
}

void UIMarketplaceAllListings::ClearAllFilters() {
  // Emptied before the control is reset: if that reports an empty query, the handler finds it
  // unchanged and starts no second search.
  _query.clear();
  // A search still waiting would refresh the list once more after the clearing.
  _debouncer.Stop();
  _searchControl->ResetQuery();
  _priceFilter->ClearFilter();
  Apply([](auto& filter) { filter = {}; });
}

void UIMarketplaceAllListings::ShowFilter() {
  const auto places = [](auto& chosen) {
    std::vector<int> result;
    for (auto each : chosen) result.push_back(static_cast<int>(each));
    // The counterpart of Chosen: an empty list is shown as the first place.
    if (result.empty()) result.push_back(0);
    return result;
  };
  const auto subtypes = SubTypesOf(_filter.ClothingGroup);
  const bool isAvatar = _filter.IsOnly(MarketplaceCategoryType::Avatar);
  const bool isFurniture = _filter.IsOnly(MarketplaceCategoryType::Furniture);
  _categoryPicker->SetValueWithoutNotify(places(_filter.Categories));
  _sortPicker->SetValueWithoutNotify({static_cast<int>(_filter.SortBy)});
  _rarityPicker->SetValueWithoutNotify(places(_filter.Rarities));
  _clothingTypePicker->SetDisplay(isAvatar);
  const auto group = std::ranges::find(Constants::FilterTypeGroups, _filter.ClothingGroup);
  _clothingTypePicker->SetValueWithoutNotify({static_cast<int>(group - Constants::FilterTypeGroups.begin())});
  _subtypePicker->SetDisplay(isAvatar && !subtypes.empty());
  std::vector<std::string> names{Strings::all};
  int subtype = 0;
  for (size_t i = 0; i < subtypes.size(); ++i) {
    names.push_back(subtypes[i].Name);
    // With "all" in front, a match at index 0 is place 1. A subtype that the group doesn't have
    // leaves the place at 0.
    if (subtypes[i].Type == _filter.ClothingSubtype) subtype = static_cast<int>(i) + 1;
  }
  // The names come before the value, because the place counts within the new list.
  _subtypePicker->SetChoiceKeys(std::move(names));
  _subtypePicker->SetValueWithoutNotify({subtype});
  _furnitureTypePicker->SetDisplay(isFurniture);
  _furnitureTypePicker->SetValueWithoutNotify({_filter.FurnitureType ? static_cast<int>(*_filter.FurnitureType) + 1 : 0});
  _colorPicker->SetDisplay(isAvatar || isFurniture);
  // Colours are only ever cleared from here; otherwise the picker keeps showing its own choice.
  if (_filter.Colors.empty()) _colorPicker->ClearFilter();
  _clearAllButton->SetDisplay(_filter != Filter());
}

}  // namespace Vaziza::UI
