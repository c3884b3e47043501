/*
 * Lists the user's items of one kind in sections and decides what a press on one of them does.
 * Load fetches them into _items, ShowItems filters that list and deals it out to _parts, and a
 * Provider for each part binds its cells through ConfigureCell. Search and filters only change
 * _filterSettings and start the debouncer, which calls ShowItems without loading again. The chosen
 * amounts live in the shared context, whose change event refreshes the visible cards. Inventory
 * signals mark the page stale, and a hidden page then leaves the loading to OnDisplayBegin.
 */
#include "screens/inventory/UIMyItemsPage.h"

#include "commands/Shop.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/NotificationSignals.h"
#include "device/Screen.h"
#include "events/IEventManager.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/SetDescriptor.h"
#include "l10n/strings/screens/inventory.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/CashShopPage.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItemsPage, UIView)

class UIMyItemsPage::Provider final : public UICollectionProvider {
 public:
  // Keeps references to the page and to one Part, so _parts must neither grow nor be reordered
  // once Bind has made the providers.
  Provider(UIMyItemsPage& page, const Part& part) : _page(page), _part(part) {}
  Ref<UIView> CellForIndex(int) override {
    auto options = UIItemCardOptions::Default;
    if (Screen::IsLandscape()) options |= UIItemCardOptions::HighImageQuality;
    return UIItemCardRecyclable::Instantiate(options);
  }
  void BindCell(UIView& cell, int index) override {
    const auto item = _part.Items.at(size_t(index));
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    card.BindItem(Ref<const Item>(item));
    _page.ConfigureCell(card, item, _part);
    // An item counts as seen when a cell is bound to it, not when it is loaded; one whose cell was
    // never bound isn't added.
    _page._seen.Add(*item);
  }
  // Tells a list that hasn't been loaded from one that is empty: after the first successful Load
  // _items has a value, even if there is nothing in it.
  bool IsKnown() const override { return _page._items.has_value(); }
  // Once, on top, if there is nothing on the whole page.
  Ref<UIView> EmptyCell() override {
    // Each of the eight parts has a provider of its own, so only the first may answer, and only if
    // none of them has items. With filters set it says that nothing was found, without them that
    // nothing is here yet.
    const bool isFirst = &_part == &_page._parts.front();
    if (!isFirst || std::ranges::any_of(_page._parts, [](auto& part) { return !part.Items.empty(); })) return nullptr;
    if (!_page._filterSettings.AllFiltersClear()) return UIEmptyState::Instantiate(Strings::no_items_found);
    auto empty = UIEmptyState::Instantiate(Strings::nothing_here_yet);
    if (_page._mode == MyItemsMode::Browser) empty->AddButton(Strings::go_to_shop, [] { ScheduleCommand(RouteToShop()); });
    return empty;
  }

 private:
  UIMyItemsPage& _page;
  const Part& _part;
};

Ref<UIMyItemsPage> UIMyItemsPage::Instantiate(MyItemsType type, MyItemsMode mode, Ref<MyItemsContext> context) {
  auto page = UIView::Instantiate<UIMyItemsPage>();
  page->_type = type;
  page->_mode = mode;
  page->_context = std::move(context);
  page->_vaultButtonsContainer->SetDisplay(type == MyItemsType::Misc);
  return page;
}

void UIMyItemsPage::Bind() {
  using enum MyItemsSection;
  // Each pair of section and IsForPets that ShowItems looks up needs an entry here. InGrab and
  // InEvent have none for pets, because ShowItems never sets those flags for pet things. The first
  // entry also carries the empty state.
  _parts = {{Tradable, false, &*_tradableItems},
            {InGrab, false, &*_grabItems},
            {InEvent, false, &*_eventItems},
            {Locked, false, &*_lockedItems},
            {NonTradable, false, &*_nonTradableItems},
            {Tradable, true, &*_petInventoryItems},
            {Locked, true, &*_lockedPetInventoryItems},
            {NonTradable, true, &*_nonTradablePetInventoryItems}};
  for (auto& part : _parts) {
    part.Cells->SetCellLayout(UIItemGrid::MakeLayout());
    part.Cells->SetProvider(std::make_shared<Provider>(*this, part));
  }
  _pullToRefresh->OnRefresh = [this] { Load(); };
  // Scrolled to 800, then filtered: the list starts at 0. With the filters cleared again it goes
  // back to 800, or to 0 if nothing was remembered.
  _debouncer.OnReady = [this] {
    ShowItems(_filterSettings.AllFiltersClear() ? _lastNoFiltersScrollOffset.value_or(0) : 0);
  };
  _listening.push_back(_myItemsCollection->ScrollView()->RegisterValueChangedCallback([this](auto& change) {
    // Not recorded under a filter, or the jump to the top of the filtered list would overwrite the
    // place to return to.
    if (_filterSettings.AllFiltersClear()) _lastNoFiltersScrollOffset = change.newValue;
  }));
  BindPress(*_goToVaultButton, [] { ScheduleCommand(RouteToCashShop{.Page = CashShopPage::Vault}); });
  // Signals can come while another tab is in view. A hidden page just notes it and spares itself
  // the loading.
  const auto reload = [this](auto&) {
    _isStale = true;
    if (IsDisplayed()) Load();
  };
  _listening.push_back(Signal::AddListener<Signals::InventoryUpdated>(reload));
  _listening.push_back(Signal::AddListener<Signals::HiddenCollectionUpdated>(reload));
}

void UIMyItemsPage::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnActiveFilterCountChange = nullptr;
}

void UIMyItemsPage::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // ConfigureCell reads the context unchecked, so nothing is loaded or refreshed here before there
  // is one.
  if (!_context) return;
  WhileDisplayed(_context->OnItemSelectionChanged.Add([this] { RefreshVisibleCells(); }));
  // Selection changes aren't heard while the page is hidden, hence the refresh even if the items
  // are still right.
  if (_isStale) Load();
  else RefreshVisibleCells();
}

void UIMyItemsPage::Reset() {
  _myItemsCollection->ScrollToBeginning(0);
  Load(true);
}

// --- What is listed

// What others may win in a machine of the user's can't be sold or put into another one.
static bool KeepsGrabsApart(MyItemsMode mode) {
  return mode == MyItemsMode::UserGrabMultipleSelectPicker || mode == MyItemsMode::MarketplacePicker;
}

// Each run takes a turn, and after each wait a run that is no longer the newest stops, so that a
// slow older answer can't replace a later one. _isStale is cleared only when the items have come:
// a stale page whose loading fails stays stale and tries again at its next display.
void UIMyItemsPage::Load(bool showRefreshing) {
  if (showRefreshing) _pullToRefresh->SetRefreshing(true);
  // The loading sign is for a page that has never had items. A refresh shows its own.
  const bool isBlank = !_items && !showRefreshing;
  _loading.Run([this, isBlank](Newest::Turn turn) -> Task<> {
    const Connection waiting = isBlank ? ShowLoadingSoon(*this) : Connection();
    const auto end = turn.AtEnd([this] { _pullToRefresh->SetRefreshing(false); });
    // Must come before the items are shown, since ShowItems asks the inventory which of them are
    // in a grab. If it fails, the items are still listed, sorted by what the inventory knows by
    // then.
    if (KeepsGrabsApart(_mode) && _type != MyItemsType::Misc) {
      try {
        co_await Module::Get<InventoryManager>().FetchGrabItems();
      } catch (const Error& error) {
        Log::Warning("it is not known what others may win: {}", error.what());
      }
      if (!turn.IsNewest()) co_return;
    }
    auto items = co_await GetItemsForType(_type, _mode);
    if (!turn.IsNewest()) co_return;
    _items = std::move(items);
    _isStale = false;
    ShowItems();
  });
}

// Fills the parts anew from the _items at hand, and does nothing before the first Load has brought
// them. Without an offset, as after a Load, it doesn't scroll.
void UIMyItemsPage::ShowItems(std::optional<float> scrollOffset) {
  if (!_items) return;
  const auto filter = [this](const std::vector<Ref<Item>>& items) {
    auto found = FilterItems(_filterSettings, items, [](auto& item) { return item; });
    // New items come first, and both halves keep the order that FilterItems gave them: A, B (new),
    // C, D (new) becomes B, D, A, C.
    std::ranges::stable_partition(found, &Item::IsNew, [](auto& item) -> const Item& { return *item; });
    return found;
  };
  const bool showsMoney = _filterSettings.ConsumableType == MyItemsConsumableType::Currency || _filterSettings.AllFiltersClear();
  _vaultButtonsContainer->SetDisplay(_type == MyItemsType::Misc && showsMoney);
  // Runs later, and the filter reads _filterSettings only then, so it goes by the settings of that
  // moment.
  _myItemsCollection->UpdateSoon([this, filter, scrollOffset] {
    const auto* inventory = InventoryManager::Instance();
    const auto* events = Module::TryGet<Events::IEventManager>();
    const bool hasGrabs = _type != MyItemsType::Misc && KeepsGrabsApart(_mode);
    // A trade sets event items apart but not those in a grab; the two modes of KeepsGrabsApart do
    // both. Misc does neither.
    const bool givesAway = hasGrabs || (_type != MyItemsType::Misc && _mode == MyItemsMode::TradePicker);
    for (auto& part : _parts) {
      // Cells go before the items they show, and further down they are added only after the items
      // are in place, because BindCell looks up its item by index.
      part.Cells->RemoveAllCells();
      part.Items.clear();
    }
    const auto add = [&](const std::vector<Ref<Item>>& items, bool isForPets) {
      for (auto& item : items) {
        const bool isInGrab = hasGrabs && !isForPets && inventory && inventory->IsGrabItem(item->DescriptorId());
        const bool isInEvent = givesAway && !isForPets && events && events->IsBoostItem(item->DescriptorId());
        const auto section = SectionOf(*item, isInGrab, isInEvent);
        std::ranges::find_if(_parts, [&](auto& part) {
          return part.Section == section && part.IsForPets == isForPets;
        })->Items.push_back(item);
      }
    };
    add(filter(*_items), false);
    // What pets wear isn't part of _items. It is asked for at each showing and goes through the
    // same filters into parts of its own.
    if (_type == MyItemsType::Pets) add(filter(GetPetInventoryItems()), true);
    for (auto& part : _parts) part.Cells->AddCells(int(part.Items.size()));
    if (scrollOffset) _myItemsCollection->ScrollView()->ScrollToOffset(*scrollOffset, 0);
  });
}

// Enough after a change of selection: the items stay bound, and only marks, quantities and press
// handlers are set again.
void UIMyItemsPage::RefreshVisibleCells() {
  for (auto& part : _parts) {
    for (auto& [cell, index] : part.Cells->VisibleCells()) {
      if (size_t(index) >= part.Items.size()) continue;
      if (auto* card = dynamic_cast<UIItemCardRecyclable*>(cell.get())) ConfigureCell(*card, part.Items[size_t(index)], part);
    }
  }
}

// --- Filters

static MyItemsFilterConfiguration FiltersFor(MyItemsType type) {
  using enum MyItemsFilterType;
  switch (type) {
    case MyItemsType::Clothing:
      return {{Favorites, AccountBound, Sort, Rarity, Color, Gender, ClothingGroupType, RecyclingType}};
    case MyItemsType::Furniture: return {{Favorites, AccountBound, Sort, Rarity, FurnitureType, RecyclingType}};
    case MyItemsType::Emotes: return {{Favorites, AccountBound, RecyclingType, Rarity}};
    case MyItemsType::Pets: return {{Favorites, AccountBound, Sort, RecyclingType, Rarity}, true};
    case MyItemsType::Misc: return {{Favorites, AccountBound, Rarity, ConsumableType}};
    case MyItemsType::Sets: return {{Favorites, AccountBound, Rarity, RecyclingType}};
    case MyItemsType::Backgrounds: return {{AccountBound, Rarity}};
  }
  return {};
}

// Counts by the same list that OpenFilters offers, so the number on the button and the choices
// belong together.
int UIMyItemsPage::ActiveFilterCount() const { return _filterSettings.ActiveFilterCount(FiltersFor(_type).Filters); }

void UIMyItemsPage::OpenFilters() {
  UIMyItemsInlineFilters::Open(FiltersFor(_type), _filterSettings, WhileThere(*this, [this](auto& settings) {
                                 // Settings and count change at once, while the list waits for the
                                 // debouncer, so that several quick changes lead to one ShowItems.
                                 _filterSettings = settings;
                                 if (OnActiveFilterCountChange) OnActiveFilterCountChange();
                                 _debouncer.Start();
                               }));
}

void UIMyItemsPage::UpdateSearchQuery(const std::string& query) {
  // The new query is stored first and the old one compared with it. The same text again, such as
  // the empty one sent at each change of page, starts nothing.
  if (std::exchange(_filterSettings.SearchQuery, query) != query) _debouncer.Start();
}

// --- Cards

// What belongs to a set goes with it.
static bool IsAvailable(const Item& item) {
  // With a SetId only the set itself can be available, not its pieces.
  return item.IsAvailable() && (item.SetId().empty() || item.Type() == ItemType::Set);
}

// The order counts. A section that allows no selection blocks whatever the context says; then
// IsItemSelectable, if there is one, decides alone; only without it do the mode and the item's
// availability matter.
bool UIMyItemsPage::IsBlocked(const Item& item, const Part& part) const {
  if (!AllowsSelection(part.Section, _type, _mode)) return true;
  if (_context->IsItemSelectable) return !_context->IsItemSelectable(item);
  return _mode != MyItemsMode::Browser && _mode != MyItemsMode::ShowcasesPicker && !IsAvailable(item);
}

void UIMyItemsPage::ConfigureCell(UIItemCardRecyclable& card, const Ref<Item>& item, const Part& part) {
  const bool isBlocked = IsBlocked(*item, part);
  // The handler keeps isBlocked as it was when the card was set up, so a card must be configured
  // again when the answer may have changed.
  card.OnPress = [this, item, isBlocked] { isBlocked ? OnUnavailableItemPress(*item) : OnItemPress(item); };
  card.EnableInClassList("my-items-page__blocked", isBlocked);
  // A blocked card is never shown as chosen, even if the context holds an amount for it.
  const int32_t selected = isBlocked ? 0 : _context->SelectedAmount(item->Key());
  card.SetCheckedPseudoState(selected > 0);
  card.Card().OnQuantityPickerChange = [this, key = item->Key()](auto& changed, int32_t quantity) {
    // The picker tells a total but the context takes a difference: from 2 to 5 it gets +3. At 0
    // nothing is passed on, so the picker alone can't choose an item.
    const int32_t before = _context->SelectedAmount(key);
    if (before > 0) _context->ChangeItemSelection(changed, quantity - before);
  };
  const bool isSingle = _context->SelectionMode == MyItemsSelectionMode::SingleItem;
  card.Card().UpdateQuantityPicker(isSingle ? selected : 0);
  // Where a stack is taken as one thing its card gets the quantity 1, be there 7 in it or 70.
  const bool isWhole = _mode == MyItemsMode::InventoryCollectionsPicker || _context->SelectionMode == MyItemsSelectionMode::WholeStack;
  card.Card().UpdateQuantity(isWhole ? 1 : item->AvailableCount());
}

// With a selection mode a press changes the selection and goes no further. Without one the
// marketplace picker is told of a single piece, and the other modes open the item's details, set
// up for the mode.
void UIMyItemsPage::OnItemPress(const Ref<Item>& item) {
  const auto chosen = item->ToGameItem();
  if (chosen->IsExpired()) return;
  if (_context->SelectionMode != MyItemsSelectionMode::None) {
    // A whole stack of 7 is chosen with +7 and given back with -7; otherwise a press adds or takes
    // 1. The max keeps a stack with amount 0 from being a press without effect.
    const int32_t amount = _context->SelectionMode == MyItemsSelectionMode::WholeStack ? std::max(chosen->Amount, 1) : 1;
    const bool isSelected = _context->SelectedAmount(item->Key()) > 0;
    return _context->ChangeItemSelection(chosen, isSelected ? -amount : amount);
  }
  if (_mode == MyItemsMode::MarketplacePicker) {
    return Signal::Dispatch(Signals::MarketplaceItemPicked{chosen->WithAmount(1), _context->Token});
  }
  ItemInfoConfiguration about{.Item = chosen};
  if (_mode == MyItemsMode::Browser) about.Mode = ItemInfoMode::Browse;
  else if (_mode == MyItemsMode::TradePicker) {
    about.Mode = ItemInfoMode::TradePicker;
    about.Details = ItemInfoConfiguration::TradeInfo{_context->Token};
  } else if (_mode == MyItemsMode::ShowcasesPicker) {
    about.Mode = ItemInfoMode::Showcase;
    about.Details = ItemInfoConfiguration::ShowcaseInfo{User::Local()};
  }
  if (item->Type() == ItemType::Container) about.Container = chosen;
  ShowItemInfo(std::move(about));
}

// Only trades and the marketplace explain themselves, and only for a piece of a known set. An
// account-bound item gets no hint, since listing the set wouldn't help it.
void UIMyItemsPage::OnUnavailableItemPress(const Item& item) const {
  if (_mode != MyItemsMode::TradePicker && _mode != MyItemsMode::MarketplacePicker) return;
  const auto set = item.IsAccountBound() ? nullptr : FindDescriptor<SetDescriptor>(item.SetId());
  if (set) Notify(Toast::Error(Strings::list_together_with_set.Format(set->Name)));
}

// Goes through the parts, not _items, so what the filters hide isn't chosen. Blocked items are
// left out, and the context gets the whole list in one call.
void UIMyItemsPage::Select(const std::function<int32_t(const Item&)>& amountOf) {
  MyItemsContext::Items items;
  for (auto& part : _parts) {
    for (auto& item : part.Items) {
      const int32_t amount = IsBlocked(*item, part) ? 0 : amountOf(*item);
      if (amount > 0) items.push_back(item->ToGameItem(amount));
    }
  }
  _context->UpdateSelectedItems(items);
}
void UIMyItemsPage::SelectAllDuplicates() {
  Select([](auto& item) { return item.AvailableDuplicateCount(); });
}
void UIMyItemsPage::SelectAllUnfavorited() {
  Select([](auto& item) { return item.IsStarred ? 0 : item.AvailableCount(); });
}

}  // namespace Vaziza::UI
