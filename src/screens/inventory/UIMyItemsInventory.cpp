/*
 * Holds one page of items for each tab, and serves both as the browser of the inventory and as a
 * picker, depending on the mode. The tab bar and the page view drive each other: a tab sets the
 * page, and the page's change event sets the tab and clears the search. Pages are made on demand
 * by ViewForPage and share one context, whose selection decides whether the add button shows.
 * Search and filters are passed on to the current page, which keeps their settings itself.
 */
#include "screens/inventory/UIMyItemsInventory.h"

#include "device/Screen.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "l10n/strings/screens/inventory.h"
#include "screens/inventory/UIMyItemsPage.h"
#include "screens/items/UIItemsTabBar.h"
#include "screens/items/UIMyItemsSearchBar.h"
#include "social/StringExtensions.h"
#include "social/inbox/InboxSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItemsInventory, UINavigationView)

namespace {

struct Tab {
  MyItemsType Type;
  LocalizedString Label;
};
// The position here is both the tab's index and the page's, so the order must not be changed in
// one place alone: ViewForPage and Bind read the same array.
const std::array<Tab, 7>& Tabs() {
  using enum MyItemsType;
  static const std::array<Tab, 7> tabs{{{Clothing, Strings::closet},
                                        {Misc, Strings::consumable},
                                        {Sets, Strings::sets},
                                        {Emotes, Strings::emotes},
                                        {Pets, Strings::pets},
                                        {Backgrounds, Strings::backgrounds},
                                        {Furniture, Strings::furniture}}};
  return tabs;
}

std::string TitleOf(MyItemsMode mode) {
  if (mode == MyItemsMode::InventoryCollectionsPicker) return ToTitleCase(std::string(Strings::select));
  return mode == MyItemsMode::MarketplacePicker ? Strings::list_an_item : Strings::inventory;
}

}  // namespace

Ref<UIMyItemsInventory> UIMyItemsInventory::Instantiate(MyItemsMode mode, Ref<MyItemsContext> context) {
  auto view = UIView::Instantiate<UIMyItemsInventory>();
  // Mode and context come before SetProvider and AddPages, because ViewForPage hands both on to
  // each page it makes.
  view->_mode = mode;
  view->_context = std::move(context);
  view->NavigationItem().SetTitle(TitleOf(mode));
  view->_toolbarContainer->SetDisplay(mode == MyItemsMode::Browser);
  // A plain pointer, since the view owns the context and a Ref kept in its event would hold the
  // view alive in a circle.
  view->_listening.push_back(view->_context->OnItemSelectionChanged.Add([view = view.get()] { view->UpdateAddButton(); }));
  // The context may already hold a selection when it is handed over, and no event would tell of
  // that.
  view->UpdateAddButton();
  view->_pageView->SetProvider(view.get());
  view->_pageView->PerformUpdates([&] { view->_pageView->AddPages(int(Tabs().size())); });
  return view;
}

void UIMyItemsInventory::Bind() {
  SetReportToAnalytics(true);
  std::vector<LocalizedString> labels;
  for (auto& tab : Tabs()) labels.push_back(tab.Label);
  _tabBar->SetTabs(labels);
  if (const auto* inventory = InventoryManager::Instance()) {
    for (auto& item : *inventory->Items()) {
      if (!item->IsNew) continue;
      // A new item marks the tab of its kind: one of Sets marks index 2. A kind without a tab
      // marks none.
      const auto page = PageOf(*item);
      const auto tab = std::ranges::find_if(Tabs(), [&](auto& each) { return each.Type == page; });
      if (tab != Tabs().end()) _tabBar->SetTabHasNewItems(int(tab - Tabs().begin()), true);
    }
  }
  _tabBar->OnTabSelected = [this](int index) { _pageView->SetPage(index, false); };
  _tabBar->OnFilterPressed = [this] { Page()->OpenFilters(); };
  _tabBar->OnSearchPressed = [this] {
    _tabBar->SetSearchButtonVisible(false);
    _searchBar->SetDisplay(true);
    _searchBar->FocusOnSearchField();
  };
  _searchBar->SetDisplay(false);
  _searchBar->OnQueryChange = [this](auto& query) { Page()->UpdateSearchQuery(query); };
  _searchBar->OnCancelPress = [this] {
    HideSearch();
    Page()->UpdateSearchQuery("");
  };
  _pageView->RegisterCallback<PageChanged>([this](auto& change) {
    // A change that was raised by another target is not about these tabs.
    if (change.Target() == _pageView.Get()) OnPageChanged(change.NewPage);
  }).Keep();
  BindPress(*_organiseButton, [this] { OnToolChanged(InventoryTool::Organise); });
  BindPress(*_recycleButton, [this] { OnToolChanged(InventoryTool::Recycle); });
  BindPress(*_addButton, [this] { Add(); });
}

void UIMyItemsInventory::ForgetCallbacks() {
  UINavigationView::ForgetCallbacks();
  OnCloseWithSelectedItems = nullptr;
  OnToolChanged = nullptr;
}

void UIMyItemsInventory::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  _pageView->SetInteractable(!Screen::IsLandscape());
  // Heard only while displayed, as is the trade signal below.
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { _context->KeepAvailable(*InventoryManager::Instance()); });
  if (_mode == MyItemsMode::TradePicker) {
    // Any item added to a trade closes the picker, not only one that was added from here.
    ListenWhileDisplayed<Signals::ItemAddedToTrade>([this](auto&) { ClosePopupOrNavigateBack(*this); });
  }
}

void UIMyItemsInventory::OnWillDispose() {
  UINavigationView::OnWillDispose();
  // The provider is this view itself, so the page view must let go of it before it is gone.
  _pageView->SetProvider(nullptr);
}

// The cast holds because ViewForPage makes nothing but UIMyItemsPage. The result can be null, as
// OnPageChanged expects.
Ref<UIMyItemsPage> UIMyItemsInventory::Page() const { return std::static_pointer_cast<UIMyItemsPage>(_pageView->Page()); }

Ref<UIView> UIMyItemsInventory::ViewForPage(int pageIndex) {
  auto page = UIMyItemsPage::Instantiate(Tabs().at(size_t(pageIndex)).Type, _mode, _context);
  page->OnActiveFilterCountChange = [this] { UpdateFilterCount(); };
  return page;
}

// By a tab or by a finger: what is searched and filtered is said of the page that is there.
void UIMyItemsInventory::OnPageChanged(int index) {
  _tabBar->SetSelectedTab(index);
  HideSearch();
  const auto page = Page();
  // Tab and search bar are put right even if there is no page yet; only what needs one is left
  // out.
  if (!page) return;
  page->UpdateSearchQuery("");
  UpdateFilterCount();
}

void UIMyItemsInventory::HideSearch() {
  _searchBar->ResetQuery();
  _searchBar->SetDisplay(false);
  _tabBar->SetSearchButtonVisible(true);
}

void UIMyItemsInventory::UpdateFilterCount() { _tabBar->SetFilterCount(Page()->ActiveFilterCount()); }

// Asking for the toolbar is not enough: a picker never shows it.
void UIMyItemsInventory::ShowToolbar(bool show) { _toolbarContainer->SetDisplay(show && _mode == MyItemsMode::Browser); }

// A collection is counted by StackCount, the other modes by ItemCount. At 0 the button stays
// hidden, whatever ShowAddItemsButton says.
void UIMyItemsInventory::UpdateAddButton() {
  const bool isForCollection = _mode == MyItemsMode::InventoryCollectionsPicker;
  const int64_t count = isForCollection ? int64_t(_context->StackCount()) : _context->ItemCount();
  const auto& text = isForCollection ? Strings::add_items_amount : Strings::add_amount_of_items_to_grab;
  _addButton->SetDisplay(count > 0 && _context->ShowAddItemsButton);
  _addLabel->SetPrelocalizedText(text.Format(count));
}

// The selection is copied before anything is told or closed. A picker for collections answers
// through its callback, the others by a signal that carries the context's token. The view closes
// either way, even if no callback was set.
void UIMyItemsInventory::Add() {
  const auto items = _context->SelectedItems();
  if (_mode != MyItemsMode::InventoryCollectionsPicker) Signal::Dispatch(Signals::AddToGrab{items, _context->Token});
  else if (OnCloseWithSelectedItems) OnCloseWithSelectedItems(items);
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
