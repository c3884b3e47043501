/*
 * Shows what one inventory collection holds as a grid of cards, on which things can be opened,
 * selected, added or taken out. Instantiate fills the fields first, then hands them to the
 * provider, the selection menu and the header, and starts Load last. Loaded contents and update
 * signals both end in SetDetails, which exchanges _items and the cells together. A tap goes
 * through BindCard, where _isSelecting decides first and _context, the selection of whoever opened
 * the page, second. SetSelecting switches between browsing and selecting, and the header, the menu
 * and the swipe back follow it.
 */
#include "screens/inventory/UIInventoryCollectionDetails.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "device/Screen.h"
#include "items/InventoryCollectionsManager.h"
#include "items/InventorySignals.h"
#include "items/Item.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/inventory.h"
#include "net/InBackground.h"
#include "screens/inventory/UICreateInventoryCollection.h"
#include "screens/inventory/UIItemSelectionMenu.h"
#include "screens/profile/UIItemGrid.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIInventoryCollectionDetails, UINavigationView)

class UIInventoryCollectionDetails::Provider final : public UICollectionProvider {
 public:
  explicit Provider(UIInventoryCollectionDetails& page) : _page(page) {}
  Ref<UIView> CellForIndex(int) override {
    auto options = UIItemCardOptions::Default;
    if (Screen::IsLandscape()) options |= UIItemCardOptions::HighImageQuality;
    return UIItemCardRecyclable::Instantiate(options);
  }
  void BindCell(UIView& cell, int index) override {
    // SetDetails adds cells only after filling _items, and as many as there are entries, so the
    // optional has a value here and the index is in range.
    const auto item = _page._items->at(size_t(index));
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    card.BindItem(Ref<const Item>(item));
    _page.BindCard(card, item);
  }
  // No value means that the contents have not come yet; an empty vector means that they have and
  // there is nothing. Only the second is a reason for the empty cell.
  bool IsKnown() const override { return _page._items.has_value(); }
  Ref<UIView> EmptyCell() override {
    using enum InventoryCollection::Kind;
    const auto kind = _page._collection->Type;
    auto empty = UIEmptyState::Instantiate(kind == Hidden       ? Strings::items_will_appear_hidden
                                           : kind == Favourites ? Strings::items_will_appear_favorites
                                                                : Strings::add_items_to_collection);
    if (_page.IsRegular()) empty->AddButton(Strings::add_items, [page = &_page] { page->ChooseItems(); });
    return empty;
  }

 private:
  UIInventoryCollectionDetails& _page;
};

Ref<UIInventoryCollectionDetails> UIInventoryCollectionDetails::Instantiate(Ref<const InventoryCollection> collection,
                                                                            bool showItemSelection,
                                                                            Ref<const CollectionContext> context) {
  auto page = UIView::Instantiate<UIInventoryCollectionDetails>();
  // IsRegular, UpdateHeader and Load all dereference the collection, so it has to be set before
  // them and must not be null.
  page->_collection = std::move(collection);
  page->_showItemSelection = showItemSelection;
  page->_context = std::move(context);
  // Without a context, the menu of a special collection would have no entry at all, so its button
  // goes. With a context there is at least the entry that opens the collection for managing,
  // whatever its kind. Selecting on the page itself is left out then, as taps belong to the
  // context.
  page->_buttonMore->SetDisplay(page->_context || page->IsRegular());
  page->_buttonSelect->SetDisplay(!page->_context);
  page->_cells->SetCellLayout(UIItemGrid::MakeLayout());
  page->_cells->SetProvider(std::make_shared<Provider>(*page));
  page->_itemSelectionMenu->SetUp(page->_selection, page->_collection);
  // Until the contents arrive, the header makes do with the name and the count that the collection
  // itself carries.
  page->UpdateHeader();
  page->Load();
  return page;
}

void UIInventoryCollectionDetails::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_backButton, [this] { ClosePopupOrNavigateBack(*this); });
  // SetSelecting returns false if nothing was being selected, so the callback reports true only
  // when going back has ended a selection.
  RegisterBackCallback([this] { return SetSelecting(false); });
  BindPress(*_buttonMore, [this] { OpenMenu(); });
  BindPress(*_buttonSelect, [this] { SetSelecting(!_isSelecting); });
  _itemSelectionMenu->OnActionSucceeded = [this] { SetSelecting(false); };
  _listening.push_back(_selection->OnItemSelectionChanged.Add([this] { RefreshVisibleCells(); }));
  _listening.push_back(Signal::AddListener<Signals::InventoryCollectionUpdated>([this](auto& signal) {
    // A signal without the new contents, or about another collection, changes nothing here. Both
    // parts are taken over together, so the header and the cards describe the same state.
    if (!signal.UpdateCollection || !signal.UpdatedView || !signal.UpdateCollection->MatchesCollection(*_collection)) return;
    _collection = signal.UpdateCollection;
    _loading.Cancel();  // that would be older
    SetDetails(*signal.UpdatedView);
  }));
  _listening.push_back(Signal::AddListener<Signals::InventoryCollectionDeleted>([this](auto& signal) {
    if (IsRegular() && signal.Id == _collection->Id) ClosePopupOrNavigateBack(*this);
  }));
  _listening.push_back(Signal::AddListener<Signals::FavoritesCollectionUpdated>([this](auto&) {
    if (_collection->Type == InventoryCollection::Kind::Favourites) Load();
  }));
  _listening.push_back(Signal::AddListener<Signals::HiddenCollectionUpdated>([this](auto&) { Load(); }));
}

void UIInventoryCollectionDetails::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // OnDisplayEnd has allowed the swipe again, so a page that comes back while still selecting must
  // forbid it anew.
  AllowSwipeToBack(!_isSelecting);
  if (!_context) return;
  // The context is shared with the opener, whose selection may have changed while this page was
  // not displayed. The refresh after subscribing catches up with that.
  WhileDisplayed(_context->SelectionChanged->Add([this] { RefreshVisibleCells(); }));
  RefreshVisibleCells();
}

void UIInventoryCollectionDetails::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  // The setting belongs to the controller and not to this page; left off, it would also hold for
  // the pages shown after it.
  AllowSwipeToBack(true);
}

void UIInventoryCollectionDetails::AllowSwipeToBack(bool isAllowed) {
  if (auto* controller = NavigationController()) controller->SetSwipeToBackEnabled(isAllowed);
}

void UIInventoryCollectionDetails::Load() {
  _loading.Run([this](Newest::Turn turn) {
    return KeepAsking("UIInventoryCollectionDetails.Load", [this, turn]() -> Task<> {
      const auto view = co_await Module::Get<InventoryCollectionsManager>().GetInventoryCollectionDetailsAsync(_collection);
      // The collection may have been loaded again or updated by a signal during the wait; a late
      // answer must not replace the newer contents.
      if (!turn.IsNewest()) co_return;
      // No view counts as an empty collection, so the page shows its empty state and does not go
      // on waiting.
      SetDetails(view ? *view : InventoryView());
      // The exchange clears the wish, so the picker opens by itself once and not again when a
      // signal causes another load.
      if (std::exchange(_showItemSelection, false)) ChooseItems();
    });
  });
}

void UIInventoryCollectionDetails::SetDetails(const InventoryView& view) {
  // The items are copied out now because the view is only borrowed and the update may run after
  // this call. _items changes between removing the old cells and adding the new ones, so no cell
  // is bound to an index of the other list.
  _list->UpdateSoon([this, items = view.AllItems(_context != nullptr)] {
    _cells->RemoveAllCells();
    _items = items;
    _cells->AddCells(int(items.size()));
    UpdateHeader();
  });
}

void UIInventoryCollectionDetails::UpdateHeader() {
  _icon->SetDisplay(IsRegular() && !_isSelecting);
  if (IsRegular()) _icon->Load(_collection->IconUrl);
  _collectionTitleLabel->SetEmojiPrelocalizedText(_isSelecting ? std::string(Strings::select) : _collection->Name);
  // If the collection says 5 and 3 have been loaded, the header says 5 before the loading and 3
  // after it.
  const auto count = _items ? _items->size() : _collection->NumOfItems;  // what is there counts
  _subtitleLabel->SetPrelocalizedText(Strings::num_items.FormatPlural(double(count)));
  _subtitleLabel->SetDisplay(count > 0 && !_isSelecting);
  _buttonSelectLabel->SetText(_isSelecting ? Strings::done : Strings::select);
  _buttonSelect->SetEnabled(_items && !_items->empty());
  _buttonMore->SetEnabled(!_isSelecting);
  _backButton->SetEnabled(!_isSelecting);
}

// --- Its things

void UIInventoryCollectionDetails::BindCard(UIItemCardRecyclable& card, const Ref<Item>& item) {
  card.Card().UpdateQuantity(1);
  // Cards are recycled, so each binding has to replace both callbacks. They hold the item and not
  // its index, which would point elsewhere after a reload.
  card.OnLongPress = [this, item] { ShowInfo(item); };
  card.OnPress = [this, item] {
    if (_isSelecting) {
      // A tap takes a whole stack or gives it back. With none of 3 selected the change is the
      // chosen Amount; with 3 selected it is -3, which leaves 0. A count of 0 is raised to 1, so
      // that such an item can be chosen too.
      const auto chosen = item->ToGameItem(std::max(item->Count(), 1));
      const int32_t selected = _selection->SelectedAmount(item->Key());
      _selection->ChangeItemSelection(chosen, selected > 0 ? -selected : chosen->Amount);
    } else if (_context) {
      _context->OnItemTapped(item);
    } else {
      ShowInfo(item);
    }
  };
  // Without a context every card can be pressed. The tick comes from the page's own selection
  // while selecting, otherwise from the context, and without either there is none.
  card.SetEnabled(!_context || _context->IsItemSelectable(*item));
  card.SetCheckedPseudoState(_isSelecting ? _selection->SelectedAmount(item->Key()) > 0
                                          : _context && _context->IsItemSelected(*item));
}

void UIInventoryCollectionDetails::RefreshVisibleCells() {
  for (auto& [cell, index] : _cells->VisibleCells()) {
    auto* card = dynamic_cast<UIItemCardRecyclable*>(cell.get());
    // Only the state and the callbacks are renewed, as the item in the cell is the same. Views
    // that are no cards, and indices beyond the current items, are skipped.
    if (card && _items && size_t(index) < _items->size()) BindCard(*card, (*_items)[size_t(index)]);
  }
}

void UIInventoryCollectionDetails::ShowInfo(const Ref<Item>& item) const {
  auto about = ItemInfoConfiguration::ForInventoryCollectionItem({_collection, item});
  if (item->Type() == ItemType::Container) about.Container = item->ToGameItem();
  ShowItemInfo(std::move(about));
}

bool UIInventoryCollectionDetails::SetSelecting(bool isSelecting) {
  // Ending a selection collapses the menu's drawer, whose collapsing calls back into this method
  // through OnActionSucceeded. The second call finds the state already set and stops here.
  if (std::exchange(_isSelecting, isSelecting) == isSelecting) return false;
  // The mode has changed before this, so cards that are refreshed by the selection's signal
  // already see the new one.
  _selection->ClearSelection();
  UpdateHeader();
  _itemSelectionMenu->Show(isSelecting ? InventoryTool::Organise : InventoryTool::None);
  AllowSwipeToBack(!isSelecting);
  return true;
}

// --- The collection

void UIInventoryCollectionDetails::OpenMenu() {
  std::vector<UIActionSheet::Button> buttons;
  const auto add = [&](bool condition, std::string icon, LocalizedString title, std::function<void()> action) {
    if (condition) buttons.push_back({.Icon = std::move(icon), .Title = title, .Action = WhileThere(*this, std::move(action))});
  };
  add(IsRegular() && !_context, "icon-add", Strings::add_to_collection, [this] { ChooseItems(); });
  add(IsRegular(), "icon-edit", Strings::edit_name_or_icon, [this] { UICreateInventoryCollection::Edit(_collection); });
  add(_context != nullptr, "icon-layers", Strings::manage_collection, [this] {
    // Opens the same collection once more without a context, which gives a page that has its own
    // selecting and the full menu.
    ScheduleCommand(OpenModal{.View = Instantiate(_collection, false, nullptr), .CreateNavController = true});
  });
  add(IsRegular(), "icon-remove", Strings::delete_collection, [this] { Delete(); });
  // This relies on the delete entry being added last, under the same condition. An entry added
  // after it would be marked as destructive in its place.
  if (IsRegular()) buttons.back().Type = UIActionSheet::ButtonType::Destructive;
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = {{std::move(buttons)}}}, .Origin = _buttonMore.Get()});
}

void UIInventoryCollectionDetails::ChooseItems() {
  auto context = std::make_shared<MyItemsContext>();
  context->SelectionMode = MyItemsSelectionMode::WholeStack;
  context->ShowAddItemsButton = true;
  // What is in the collection already can't be chosen again. The list is the one at the time of
  // opening; if nothing has been loaded by then, it is empty and excludes nothing.
  context->IsItemSelectable = [items = _items.value_or(std::vector<Ref<Item>>())](auto& item) {
    return !item.IsNFT() && !item.IsPartOfSet() &&
           std::ranges::none_of(items, [&](auto& each) { return each->Key() == item.Key(); });
  };
  auto picker = UIMyItemsInventory::Instantiate(MyItemsMode::InventoryCollectionsPicker, context);
  // Only the id is captured, so the update doesn't depend on this page still being there. The page
  // learns of the result through its listeners, not from here.
  picker->OnCloseWithSelectedItems = [id = _collection->Id](auto& items) {
    Async::Run([id, items]() -> Task<> {
      co_await Module::Get<InventoryCollectionsManager>().UpdateInventoryCollectionAsync(id, {}, {}, items, {});
    });
  };
  ScheduleCommand(OpenModal{.View = picker, .CreateNavController = true});
}

void UIInventoryCollectionDetails::Delete() {
  const auto remove = [id = _collection->Id] {  // its pages close when it has gone
    Async::Run([id] { return Module::Get<InventoryCollectionsManager>().DeleteInventoryCollectionAsync(id); });
  };
  UIGenericMenu::Open({.Title = Strings::delete_collection,
                       .Icon = UIGenericMenu::IconType::Destructive,
                       .Content = UILabel::EmojiPrelocalized(Strings::are_you_sure_delete_collection.Format(_collection->Name)),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::delete_collection, .Callback = remove},
                                   UIGenericMenu::Button::Cancel()}});
}

}  // namespace Vaziza::UI
