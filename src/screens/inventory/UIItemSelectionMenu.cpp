#include "screens/inventory/UIItemSelectionMenu.h"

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
  _listening.push_back(_drawer->OnCollapse.Add(finish));
  BindPress(*_addToCollection, [this, finish] { ScheduleCommand(ChooseInventoryCollection{_selection->SelectedItems(), WhileThere(*this, finish)}); });
  BindPress(*_recycle, [this, finish] { ScheduleCommand(ConfirmRecycling{_selection->SelectedItems(), WhileThere(*this, finish)}); });
  BindPress(*_moreButton, [this] { OnMorePress(*_moreButton); });
  BindPress(*_removeFromCollection, [this] {
    Run([collection = _collection](Items items, std::function<void()> onBegin) {
      return Module::Get<InventoryCollectionsManager>().TryRemoveItemsFromCollection(std::move(items), collection, std::move(onBegin));
    });
  });
  BindPress(*_hide, [this] {
    Run([](Items items, std::function<void()> onBegin) {
      return Module::Get<InventoryCollectionsManager>().TryHideItems(std::move(items), std::move(onBegin));
    });
  });
  BindPress(*_favorite, [this] {
    Run([](Items items, std::function<void()> onBegin) -> Task<bool> {
      onBegin();
      co_await Module::Get<InventoryManager>().SetItemsFavoritedAsync(std::move(items), true);
      co_return true;
    });
  });
}

void UIItemSelectionMenu::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnActionSucceeded = nullptr;
  OnMorePress = nullptr;
}

void UIItemSelectionMenu::SetUp(Ref<MyItemsContext> selection, Ref<const InventoryCollection> collection) {
  _collection = std::move(collection);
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
  const bool isOrdinary = !isRecycling && (!_collection || !_collection->IsSpecialCollection());
  _addToCollection->SetDisplay(!isRecycling && !_collection);
  _removeFromCollection->SetDisplay(!isRecycling && _collection);
  _favorite->SetDisplay(isOrdinary);
  _hide->SetDisplay(isOrdinary);
  _recycle->SetDisplay(isRecycling);
  _moreButton->SetDisplay(isRecycling);
  const int64_t count = isRecycling ? _selection->ItemCount() : int64_t(_selection->StackCount());
  _buttons->SetEnabled(count > 0 && !_running.IsRunning());
  _titleLabel->SetPrelocalizedText(
      count > 0 ? Strings::num_of_items_selected.Format(Strings::num_items.FormatPlural(double(count)))
                : std::string(Strings::select_items_to_continue));
}

void UIItemSelectionMenu::Run(std::function<Task<bool>(Items, std::function<void()> onBegin)> action) {
  _buttons->SetEnabled(false);
  _running.Run([this, action = std::move(action)](Newest::Turn turn) -> Task<> {
    const auto end = turn.AtEnd([this] { Refresh(); });
    Connection waiting;
    const bool isDone = co_await action(_selection->SelectedItems(), WhileThere(*this, [this, &waiting] {
      waiting = ShowLoadingSoon(*_buttons);
    }));
    if (turn.IsNewest() && isDone && OnActionSucceeded) OnActionSucceeded();
  });
}

}  // namespace Vaziza::UI
