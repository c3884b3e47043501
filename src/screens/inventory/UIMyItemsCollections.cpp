/*
 * Searches the user's collections and leads into the one that is pressed. Each change of the field
 * goes through Search, which hands the list its text and visibility as one filter. The list calls
 * back when a collection is chosen or a new one is wanted, and both ways end in OpenCollection.
 */
#include "screens/inventory/UIMyItemsCollections.h"

#include "commands/Main.h"
#include "screens/inventory/UICreateInventoryCollection.h"
#include "screens/inventory/UIInventoryCollectionDetails.h"
#include "screens/inventory/UIInventoryCollections.h"
#include "ui/fields/UITextField.h"
#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMyItemsCollections, UINavigationView)

Ref<UIMyItemsCollections> UIMyItemsCollections::Instantiate(Ref<const CollectionContext> context) {
  auto page = UIView::Instantiate<UIMyItemsCollections>();
  page->_context = std::move(context);
  // Only after _context is set, since Search reads it to decide whether the special collections
  // show.
  page->Search();
  return page;
}

void UIMyItemsCollections::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _searchField->RegisterCallback<Engine::StringChangeEvent>([this] { Search(); }).Keep();
  _inventoryCollections->OnCollectionSelected = [this](auto& collection) { OpenCollection(collection, false); };
  _inventoryCollections->OnAddCollection = [this] {
    // A collection made without items opens with the item selection at once; one with 3 opens as
    // any other.
    UICreateInventoryCollection::Create(
        {}, WhileThere(*this, [this](auto& created) { OpenCollection(created, created->NumOfItems == 0); }));
  };
}

std::string UIMyItemsCollections::SearchQuery() const { return _searchField->Value(); }
void UIMyItemsCollections::SetSearchQuery(const std::string& query) { _searchField->SetValue(query); }

// What belongs to everybody has no name that one would search. The closet has none of it.
void UIMyItemsCollections::Search() {
  const auto query = _searchField->Value();
  _inventoryCollections->ApplyFilter({.ShowSpecialCollections = query.empty() && !_context, .SearchQuery = query});
}

void UIMyItemsCollections::OpenCollection(const Ref<const InventoryCollection>& collection, bool showItemSelection) {
  auto page = UIInventoryCollectionDetails::Instantiate(collection, showItemSelection, _context);
  // Without a navigation controller above this view, the page goes onto whichever stack is
  // current.
  if (auto* controller = GetFirstAncestor<UINavigationController>()) controller->Push(page);
  else ScheduleCommand(PushToCurrentNavigationStack{page});
}

}  // namespace Vaziza::UI
