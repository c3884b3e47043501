/*
 * Shows the user's wishlist as a paged grid of item cards that can be searched, filtered and
 * sorted. The controls write into one query that the view holds, and LoadData hands a copy of it
 * to the provider, which refreshes with it. The provider fetches page after page and binds the
 * wishes to recycled cards. Signals about wishes gained or lost change the loaded list in place,
 * without another fetch.
 */
#include "screens/shop/UIWishlist.h"

#include "commands/Items.h"
#include "commands/Shop.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/shop.h"
#include "screens/main/CommandTable.h"
#include "screens/market/UIPriceFilterPicker.h"
#include "screens/profile/UIItemGrid.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/fields/UISearchControl.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWishlist, UIView)

using SortOption = Shop::WishlistQuery::SortOption;
using Wish = Ref<const Shop::WishlistItem>;

class WishlistProvider final : public UICollectionAsyncProvider<Wish> {
 public:
  WishlistProvider(Shop::WishlistQuery query, bool showGoToShopButton)
      : _query(std::move(query)), _showGoToShopButton(showGoToShopButton) {}

  void Search(Shop::WishlistQuery query) {
    _query = std::move(query);
    RefreshNow();
  }
  // An update that carries a wish puts it at the top. Otherwise the wish is gone, and it is looked
  // up by the key of its item, as no wish id comes with the update. If its page has not been
  // loaded, nothing happens.
  void Update(const Shop::WishlistUpdate& update) {
    if (update.WishlistItem) return InsertItem(0, update.WishlistItem);
    const auto found = std::ranges::find(Items(), update.Item->Key(), [](auto& wish) { return wish->Item->Key(); });
    if (found != Items().end()) RemoveItem(int(found - Items().begin()));
  }

 private:
  // The id of the last wish loaded goes into a copy of the query, so _query keeps nothing but what
  // the controls chose.
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto query = _query;
    query.LastKnownItemId = page.Last ? page.Last->Id : "";
    auto wishes = co_await Module::Get<IWishlist>().GetWishlist(std::move(query));
    co_return PrefetchResult(std::move(wishes.Items), wishes.HasMore);
  }
  std::string IdOf(const Wish& wish) const override { return wish->Id; }
  Ref<UIView> AsyncCellForIndex(int) override {
    return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Name | UIItemCardOptions::Cost |
                                             UIItemCardOptions::HighImageQuality);
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    // The cast holds because AsyncCellForIndex makes no other kind of cell.
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto wish = Items()[index];
    card.BindMarketplaceItem(wish->Item, wish->MinPrice, wish->IsNfi());
    // The wish is captured by value, not by index: insertions and removals shift the indices while
    // the card is on screen.
    card.OnPress = [wish] {
      const RouteToMarketplaceItem page{wish->Item->Id, wish->Item->Type, wish->IsNfi()};
      if (CanCarryOut(page)) ScheduleCommand(page);
      else ShowItemInfo({.Item = wish->Item});
    };
  }
  Ref<UIView> EmptyCell() override {
    auto empty = UIEmptyState::Instantiate(Strings::items_you_saved_will_show_up_here_and);
    if (_showGoToShopButton) empty->AddButton(Strings::go_to_store, [] { ScheduleCommand(RouteToShop()); });
    return empty;
  }

  Shop::WishlistQuery _query;
  const bool _showGoToShopButton;
};

Ref<UIWishlist> UIWishlist::Instantiate(bool showGoToShopButton) {
  auto view = UIView::Instantiate<UIWishlist>();
  view->_query.UserId = User::Local() ? User::Local()->Id : "";
  // The user's id has to be in the query by now, since the provider takes its own copy.
  view->_provider = std::make_shared<WishlistProvider>(view->_query, showGoToShopButton);
  view->_itemCells->SetProvider(view->_provider);
  // A Ref captured here would keep the view alive as long as the listener, whose connection is
  // itself a member of the view.
  view->_updates = Signal::AddListener<Shop::WishlistUpdate>([view = view.get()](auto& update) {
    view->_provider->Update(update);
  });
  return view;
}

void UIWishlist::Bind() {
  _itemCells->SetCellLayout(UIItemGrid::MakeLayout());
  _searchControl->OnQueryChange = [this](const std::string& text) {
    // Text that can't be searched for counts as none, so the first letters of a word may change
    // nothing and cause no load.
    auto query = IsSearchable(text) ? text : "";
    if (query == _query.Text) return;
    _query.Text = std::move(query);
    _typing.Start();
  };
  _typing.OnReady = [this] { LoadData(); };
  SetUpPicker(*_categoryPicker, Strings::category,
              {Strings::all, Strings::clothes, Strings::emotes, Strings::pets, Strings::furniture},
              [this](auto& chosen) {
                // Index 0 is "all" and sets no flag, which leaves the category open. Choosing {1,
                // 3} sets clothes and pets.
                const auto has = [&](int index) { return std::ranges::find(chosen, index) != chosen.end(); };
                _query.ShowClothes = has(1);
                _query.ShowEmotes = has(2);
                _query.ShowPets = has(3);
                _query.ShowFurniture = has(4);
              });
  // The index is cast to SortOption, so these strings must keep the order of that enum.
  SetUpPicker(*_sortPicker, Strings::sort_title,
              {Strings::newest_first, Strings::oldest_first, Strings::rarity_high_to_low, Strings::rarity_low_to_high},
              [this](auto& chosen) { _query.SortBy = SortOption(chosen.empty() ? 0 : chosen.front()); });
  SetUpPicker(*_rarityPicker, Strings::rarity,
              {Strings::all, Strings::rarity_common, Strings::rarity_uncommon, Strings::rarity_rare, Strings::rarity_epic,
               Strings::rarity_legendary, Strings::rarity_mythical},
              [this](auto& chosen) {
                // Indices are cast to ItemRarity, so the order of the strings matters here, too.
                // "All" adds nothing, and an empty list doesn't count as a filter.
                _query.Rarities.clear();
                for (int index : chosen) {
                  if (index > 0) _query.Rarities.push_back(ItemRarity(index));
                }
              });
  _priceFilter->OnPriceRangeSet = [this](auto& min, auto& max) {
    _query.MinPrice = min;
    _query.MaxPrice = max;
    LoadData();
  };
  BindPress(*_clearAllButton, [this] { ClearAllFilters(); });
  _clearAllButton->SetDisplay(false);
}

void UIWishlist::SetUpPicker(UIPopupPicker& picker, LocalizedString title, std::vector<std::string> choices,
                             std::function<void(const std::vector<int>&)> onChosen) {
  picker.SetTitle(title);
  // Everything but "all" may be chosen together: 4 of the 5 categories, 6 of the 7 rarities. The
  // sort picker keeps its own limit.
  if (&picker != &*_sortPicker) picker.MaxSelectionCount = int(choices.size()) - 1;
  picker.SetChoiceKeys(std::move(choices));
  // With a notification this would run onChosen and LoadData while the view is still being bound.
  picker.SetValueWithoutNotify({0});
  picker.RegisterCallback<Engine::IntListChangeEvent>([this, onChosen, picker = &picker](auto&) {
    onChosen(picker->Value());
    LoadData();
  }).Keep();
}

void UIWishlist::LoadData() {
  // The query already has the typed text, so a load that still waits for a pause in typing would
  // only repeat this one.
  _typing.Stop();
  const auto& query = _query;
  // Another sort order counts as well, so that the button can reset it.
  const bool isFiltered = !query.Text.empty() || query.SortBy != SortOption::NewestFirst || !query.Rarities.empty() ||
                          query.ShowClothes || query.ShowEmotes || query.ShowPets || query.ShowFurniture ||
                          query.MinPrice || query.MaxPrice;
  _clearAllButton->SetDisplay(isFiltered);
  // Before there is a provider the query is merely kept; Instantiate then builds the provider from
  // it.
  if (_provider) _provider->Search(_query);
}

void UIWishlist::ClearAllFilters() {
  // The user's id is read before the assignment takes place, so it is all that survives.
  _query = {.UserId = _query.UserId};
  // Comes after the query was emptied: if the control reports its empty text, OnQueryChange sees
  // no difference and starts no second load.
  _searchControl->ResetQuery();
  for (auto* picker : {&*_categoryPicker, &*_sortPicker, &*_rarityPicker}) picker->SetValueWithoutNotify({0});
  _priceFilter->ClearFilter();
  LoadData();
}

}  // namespace Vaziza::UI
