/*
 * Hosts the inventory and the collections as two pages under common tabs, and leads the inventory
 * through its tools. The toolbar, the done button, going back and the selection menu all meet in
 * SelectTool, which brings the shared _context, the header and the menu in line with _tool. The
 * inventory page and the menu work on the same _context, so what is ticked in one is what the
 * other acts on.
 */
#include "screens/inventory/UIMyItems.h"

#include "items/Item.h"
#include "l10n/strings/screens/inventory.h"
#include "screens/inventory/UIItemSelectionMenu.h"
#include "screens/inventory/UIMyItemsCollections.h"
#include "screens/inventory/UIMyItemsPage.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItems, UINavigationView)

void UIMyItems::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  // Asked anew for each item and reading _tool at that moment, so one function serves all the
  // tools.
  _context->IsItemSelectable = [this](auto& item) { return IsSelectable(item); };
  _itemSelectionMenu->SetUp(_context);
  _itemSelectionMenu->OnActionSucceeded = [this] { SelectTool(InventoryTool::None); };
  _itemSelectionMenu->OnMorePress = [this](auto& origin) { OpenRecyclingOptions(origin); };
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_doneButton, [this] { SelectTool(InventoryTool::None); });
  BindPress(*_inventoryButton, [this] { _pageView->SetPage(0); });
  BindPress(*_collectionsButton, [this] { _pageView->SetPage(1); });
  _doneButton->SetDisplay(false);
  _titleLabel->SetDisplay(false);
  _pageView->RegisterCallback<PageChanged>([this](auto& change) {
    // Page views inside the pages can send the same event up to this one; their page numbers must
    // not switch the tabs.
    if (change.Target() != _pageView.Get()) return;
    _inventoryButton->SetCheckedPseudoState(change.NewPage == 0);
    _collectionsButton->SetCheckedPseudoState(change.NewPage == 1);
  }).Keep();
  _pageView->SetInteractable(false);  // the pages of the inventory are swiped
  _pageView->SetProvider(this);
  _pageView->PerformUpdates([this] { _pageView->AddPages(2); });
}

Ref<UIView> UIMyItems::ViewForPage(int pageIndex) {
  if (pageIndex == 1) return UIMyItemsCollections::Instantiate();
  // SelectTool and the recycling options use _inventory without a check, so this page has to be
  // made before either is reached.
  _inventory = UIMyItemsInventory::Instantiate(MyItemsMode::Browser, _context);
  _inventory->OnToolChanged = [this](InventoryTool tool) { SelectTool(tool); };
  return _inventory;
}

void UIMyItems::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  RegisterBackCallback([this] {
    // With a tool active, going back ends the tool and goes no further; otherwise the press is
    // left to others.
    if (_tool == InventoryTool::None) return false;
    SelectTool(InventoryTool::None);
    return true;
  });
}

void UIMyItems::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  UnregisterBackCallback();
}

void UIMyItems::OnWillDispose() {
  UINavigationView::OnWillDispose();
  // The provider is this view itself, handed over as a bare pointer, so it has to be withdrawn
  // before the view goes.
  _pageView->SetProvider(nullptr);
}

void UIMyItems::SelectTool(InventoryTool tool) {
  // Show collapses the drawer below, and its collapsing comes back here through OnActionSucceeded;
  // the unchanged tool ends that circle.
  if (std::exchange(_tool, tool) == tool) return;
  const bool isActive = tool != InventoryTool::None, isRecycling = tool == InventoryTool::Recycle;
  _context->SelectionMode = !isActive     ? MyItemsSelectionMode::None
                            : isRecycling ? MyItemsSelectionMode::SingleItem
                                          : MyItemsSelectionMode::WholeStack;
  // Amounts chosen under one tool mean nothing to the next: organising takes whole stacks,
  // recycling single items. Clearing comes after _tool and the mode are set, so whoever reacts to
  // it sees the new rules.
  _context->ClearSelection();
  _closeButton->SetDisplay(!isActive);
  _tabs->SetDisplay(!isActive);
  _titleLabel->SetDisplay(isActive);
  _titleLabel->SetText(isRecycling ? Strings::recycle : Strings::organise);
  _doneButton->SetDisplay(isActive);
  _inventory->ShowToolbar(!isActive);
  _itemSelectionMenu->Show(tool);
}

bool UIMyItems::IsSelectable(const Item& item) const {
  switch (_tool) {
    case InventoryTool::None: return true;
    case InventoryTool::Organise: return !item.IsPartOfSet() && item.Type() != ItemType::Currency && !item.IsNFT();
    case InventoryTool::Recycle: return item.IsRecyclable() && item.IsAvailable();
  }
  return false;
}

void UIMyItems::OpenRecyclingOptions(VisualElement& origin) {
  const auto button = [this](LocalizedString title, auto select) {
    // The page is looked up when the entry is pressed and not when the sheet opens, so the choice
    // applies to the page shown then. The member pointer lets both entries share this code.
    return UIActionSheet::Button{.Title = title, .Action = WhileThere(*this, [this, select] { ((*_inventory->Page()).*select)(); })};
  };
  ScheduleCommand(OpenActionSheetPopup{
      .Configuration = {.Categories = {{{button(Strings::select_all_unfavorited, &UIMyItemsPage::SelectAllUnfavorited),
                                         button(Strings::select_all_duplicates, &UIMyItemsPage::SelectAllDuplicates)}}}},
      .Origin = origin.Share()});
}

}  // namespace Vaziza::UI
