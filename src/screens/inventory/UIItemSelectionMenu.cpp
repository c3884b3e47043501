/*
 * Offers the actions for a selection that belongs to the page around it, in a drawer that Show
 * opens and closes. SetUp must come first, since Refresh reads the selection and decides by tool
 * and collection which buttons appear. Most actions go through Run, which asks if needed, waits
 * for the action and then reports to OnActionSucceeded. Adding to a collection and recycling are
 * handed to commands that report the same way.
 */
#include "screens/inventory/UIItemSelectionMenu.h"

#include "commands/AskWhether.h"
#include "items/InventoryCollectionsManager.h"
#include "items/InventoryManager.h"
#include "items/InventoryView.h"
#include "l10n/strings/screens/inventory.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemSelectionMenu, UIView)

void UIItemSelectionMenu::Bind() {
  const auto finish = [this] {
    if (OnActionSucceeded) OnActionSucceeded();
  };
  // Dragging the drawer down reports like a finished action, so the owner leaves its selecting
  // mode in both cases.
  _listening.push_back(_drawer->OnCollapse.Add(finish));
  BindPress(*_addToCollection, [this, finish] { ScheduleCommand(ChooseInventoryCollection{_selection->SelectedItems(), WhileThere(*this, finish)}); });
  BindPress(*_recycle, [this, finish] { ScheduleCommand(ConfirmRecycling{_selection->SelectedItems(), WhileThere(*this, finish)}); });
  BindPress(*_moreButton, [this] { OnMorePress(*_moreButton); });
  BindPress(*_removeFromCollection, [this] {
    Run([collection = _collection](Items items) {
      return Module::Get<InventoryCollectionsManager>().RemoveItems(std::move(items), collection);
    }, &InventoryCollectionsManager::AboutRemoving);
  });
  BindPress(*_hide, [this] {
    Run([](Items items) { return Module::Get<InventoryCollectionsManager>().SetItemsHidden(std::move(items), true); },
        &InventoryCollectionsManager::AboutHiding);
  });
  BindPress(*_favorite, [this] {
    Run([](Items items) { return Module::Get<InventoryManager>().SetItemsFavoritedAsync(std::move(items), true); });
  });
}

void UIItemSelectionMenu::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnActionSucceeded = nullptr;
  OnMorePress = nullptr;
}

void UIItemSelectionMenu::SetUp(Ref<MyItemsContext> selection, Ref<const InventoryCollection> collection) {
  _collection = std::move(collection);
  // A repeated call with the same selection may change the collection but must not listen a second
  // time.
  if (_selection != selection) {
    _selection = std::move(selection);
    _listening.push_back(_selection->OnItemSelectionChanged.Add([this] { Refresh(); }));
  }
  Refresh();
}

void UIItemSelectionMenu::Show(InventoryTool tool) {
  if (std::exchange(_tool, tool) == tool) return;
  if (tool == InventoryTool::None) return _drawer->Collapse(true);
  Refresh();
  _drawer->Expand(true);
}

void UIItemSelectionMenu::Refresh() {
  const bool isRecycling = _tool == InventoryTool::Recycle;
  // Without a collection the items come from the inventory, which counts as ordinary; a special
  // collection offers only the removal.
  const bool isOrdinary = !isRecycling && (!_collection || !_collection->IsSpecialCollection());
  _addToCollection->SetDisplay(!isRecycling && !_collection);
  _removeFromCollection->SetDisplay(!isRecycling && _collection);
  _favorite->SetDisplay(isOrdinary);
  _hide->SetDisplay(isOrdinary);
  _recycle->SetDisplay(isRecycling);
  _moreButton->SetDisplay(isRecycling);
  // Recycling counts single items, the other tools count stacks: 5 of one stack and 1 of another
  // make 6 for recycling and 2 otherwise.
  const int64_t count = isRecycling ? _selection->ItemCount() : int64_t(_selection->StackCount());
  _buttons->SetEnabled(count > 0 && !_running.IsRunning());
  _titleLabel->SetPrelocalizedText(
      count > 0 ? Strings::num_of_items_selected.Format(Strings::num_items.FormatPlural(double(count)))
                : std::string(Strings::select_items_to_continue));
}

void UIItemSelectionMenu::Run(std::function<Task<>(Items)> action, std::function<AskWhether(size_t count)> question) {
  _buttons->SetEnabled(false);
  _running.Run([this, action = std::move(action), question = std::move(question)](Newest::Turn turn) -> Task<> {
    // This also happens when the user declines or the action fails. Refresh leaves the buttons
    // disabled while IsRunning holds, so it has to be scheduled for after the end.
    const auto end = turn.AtEnd([this] { Schedule([this] { Refresh(); }).Keep(); });  // once it doesn't run any more
    // Taken before the question, so the number asked about and the items acted on agree even if
    // the selection changes during the wait.
    auto items = _selection->SelectedItems();
    if (question && !co_await AskUser(question(items.size()))) co_return;
    const auto waiting = turn.IsNewest() ? ShowLoadingSoon(*_buttons) : Connection();  // the menu may have gone
    co_await action(std::move(items));
    if (turn.IsNewest() && OnActionSucceeded) OnActionSucceeded();
  });
}

}  // namespace Vaziza::UI
