/*
 * Runs a sheet that puts a batch of items into a collection. Open fills in the items and the
 * callback before it schedules the popup. Picking a collection from the list updates it with those
 * items, while either way of asking for a new one hands the same items to the creation view. Both
 * paths end in Close, which reports back and takes the sheet down.
 */
#include "screens/inventory/UISelectInventoryCollection.h"

#include "commands/PopupCommands.h"
#include "items/InventoryCollectionsManager.h"
#include "screens/inventory/UICreateInventoryCollection.h"
#include "screens/inventory/UIInventoryCollections.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(UISelectInventoryCollection, UIView)

void UISelectInventoryCollection::Open(Items items, std::function<void()> onAdded) {
  auto sheet = UIView::Instantiate<UISelectInventoryCollection>();
  sheet->_items = std::move(items);
  sheet->_onAdded = std::move(onAdded);
  ScheduleCommand(OpenAlert{.View = sheet, .Config = PopupConfig::ExpandedBottomSheet()});
}

void UISelectInventoryCollection::Bind() {
  _emptyState->SetDisplay(false);
  _collections->ApplyFilter({.ShowSpecialCollections = false});
  // Each call passes a whole filter, so the search has to repeat that special collections stay
  // out.
  _searchField->RegisterCallback<Engine::StringChangeEvent>([this] {
    _collections->ApplyFilter({.ShowSpecialCollections = false, .SearchQuery = _searchField->Value()});
  }).Keep();
  _collections->OnAddCollection = [this] { Create(); };
  BindPress(*_createCollectionButton, [this] { Create(); });
  _collections->OnCollectionsLoaded = [this](int count) {
    // Zero collections mean the empty state only while the search is blank. A query without hits
    // leaves the header and the list on display.
    const bool hasNone = count == 0 && _searchField->Value().empty();
    _emptyState->SetDisplay(hasNone);
    _header->SetDisplay(!hasNone);
    _collections->SetDisplay(!hasNone);
  };
  _collections->OnCollectionSelected = [this](auto& collection) {
    RunAsync([this, collection](Ref<AsyncContext>) -> Task<> {
      co_await Module::Get<InventoryCollectionsManager>().UpdateInventoryCollectionAsync(collection->Id, {}, {}, _items, {});
      Close();
    });
  };
}

void UISelectInventoryCollection::Create() {
  UICreateInventoryCollection::Create(_items, WhileThere(*this, [this](auto&) { Close(); }));
}

void UISelectInventoryCollection::Close() {
  // The update may finish after the sheet is gone; then nothing is reported. The exchange empties
  // the callback before calling it, so that a second Close can't report twice.
  if (IsDisposed()) return;
  if (const auto onAdded = std::exchange(_onAdded, nullptr)) onAdded();
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
