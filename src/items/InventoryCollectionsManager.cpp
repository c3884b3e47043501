/*
 * Asks the servers for the user's groups of items and sends changes to them. No copy of a group
 * stays here: callers get what the answer holds, and signals tell the others. Changes pass through
 * _changes, each under a text as its key. Signals and toasts come after the awaited answer, so a
 * request that throws announces nothing. Hiding also marks the stacks of InventoryManager.
 */
#include "items/InventoryCollectionsManager.h"

#include "commands/AskWhether.h"
#include "commands/Toasts.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "l10n/strings/items.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(InventoryCollectionsManager)

namespace user = fbs::networking::socket::user;
namespace collections = user::inventoryCollections;
using Changed = InventoryCollectionsManager::Changed;

namespace {

// decltype doesn't run Serialize, it just lends its type. None thus becomes a null offset, which
// FlatBuffers leaves out of the table, so that "leave as it is" differs from a list.
auto Write(const std::optional<InventoryCollectionsManager::GameItems>& items, WireBuilder& builder) {
  return items ? GameItem::Serialize(*items, builder) : decltype(GameItem::Serialize(*items, builder))();
}

Changed ReadChanged(const auto& response) {
  return {InventoryCollection::Read(response.collection()), InventoryView::Read(response.collection_items())};
}

}  // namespace

Task<std::vector<Ref<const InventoryCollection>>> InventoryCollectionsManager::GetInventoryCollectionsAsync() {
  WireBuilder builder;
  auto request = user::CreateGetInventoryRequest(builder, user::InventoryRequestType::InventoryCollections);
  const auto response = co_await _session->Send<user::GetInventoryResponse>(std::move(builder), request);
  std::vector<Ref<const InventoryCollection>> all;
  for (auto* table : Entries(response->inventory_collections())) all.push_back(InventoryCollection::Read(table));
  co_return all;
}

Task<Ref<const InventoryView>> InventoryCollectionsManager::GetInventoryCollectionDetailsAsync(
    Ref<const InventoryCollection> collection) {
  WireBuilder builder;
  // The id is an argument and so stands in the buffer before the Create function opens its table;
  // FlatBuffers can't build a string while a table is open.
  auto request =
      collections::CreateGetInventoryCollectionRequest(builder, collection->Type, builder.Text(collection->Id));
  const auto response =
      co_await _session->Send<collections::GetInventoryCollectionResponse>(std::move(builder), request);
  co_return InventoryView::Read(&Needed(response->collection_items()));
}

Task<Changed> InventoryCollectionsManager::CreateInventoryCollectionAsync(std::string name,
                                                                          std::optional<std::string> iconUrl,
                                                                          std::optional<GameItems> items) {
  // This function is no coroutine: its parameters are gone once it has returned the task. The
  // lambda therefore holds copies, as do the other lambdas given to _changes.
  return _changes.Once("create " + name, [=, this]() -> Task<Changed> {
    WireBuilder builder;
    const auto nameText = builder.Text(name), iconText = builder.Text(iconUrl);
    auto request =
        collections::CreateCreateInventoryCollectionRequest(builder, nameText, iconText, Write(items, builder));
    const auto response =
        co_await _session->Send<collections::CreateInventoryCollectionResponse>(std::move(builder), request);
    auto changed = ReadChanged(*response);
    // Carries no data: the caller has the new group in the result, others get no group from the
    // signal.
    Signal::Dispatch(Signals::InventoryCollectionCreated{});
    co_return changed;
  });
}

Task<Changed> InventoryCollectionsManager::UpdateInventoryCollectionAsync(
    std::string id, std::optional<std::string> name, std::optional<std::string> iconUrl, std::optional<GameItems> added,
    std::optional<GameItems> removed) {
  // Updates of the same group share a key, those of different groups don't.
  return _changes.InTurn("collection " + id, [=, this]() -> Task<Changed> {
    WireBuilder builder;
    const auto idText = builder.Text(id), nameText = builder.Text(name), iconText = builder.Text(iconUrl);
    const auto addedItems = Write(added, builder), removedItems = Write(removed, builder);
    auto request = collections::CreateUpdateInventoryCollectionRequest(builder, idText, nameText, iconText, addedItems,
                                                                       removedItems);
    const auto response =
        co_await _session->Send<collections::UpdateInventoryCollectionResponse>(std::move(builder), request);
    auto changed = ReadChanged(*response);
    Signal::Dispatch(Signals::InventoryCollectionUpdated{changed.Collection, changed.Items});
    const auto addedCount = added ? added->size() : 0, removedCount = removed ? removed->size() : 0;
    // Speaks of a change in one direction only. 3 added and none removed: true != false, and 3 + 0
    // gives the text for 3 added. 2 added and 1 removed, or just a new name, show no toast.
    if ((addedCount > 0) != (removedCount > 0)) {
      const auto& text =
          addedCount > 0 ? Strings::added_x_items_to_collection : Strings::removed_x_items_from_collection;
      auto count = Strings::num_items.FormatPlural(double(addedCount + removedCount));
      ScheduleCommand(ShowConfirmationToast{.Message = text.Format(count)});
    }
    co_return changed;
  });
}

Task<> InventoryCollectionsManager::DeleteInventoryCollectionAsync(std::string id) {
  return _changes.Once("delete " + id, [=, this]() -> Task<> {
    WireBuilder builder;
    auto request = collections::CreateDeleteInventoryCollectionRequest(builder, builder.Text(id));
    co_await _session->Send<collections::DeleteInventoryCollectionResponse>(std::move(builder), request);
    Signal::Dispatch(Signals::InventoryCollectionDeleted{id});
    ScheduleCommand(ShowConfirmationToast{.Message = Strings::collection_deleted});
  });
}

Task<> InventoryCollectionsManager::SetItemsHidden(GameItems items, bool hidden) {
  // Hiding and unhiding have one key, whatever the items are, because both set the same flag.
  return _changes.InTurn("hidden", [=, this]() -> Task<> {
    WireBuilder builder;
    auto request = collections::CreateHideInventoryItemRequest(builder, GameItem::Serialize(items, builder), hidden);
    co_await _session->Send<collections::HideInventoryItemResponse>(std::move(builder), request);
    // UpdateHiddenState tells nobody, so the stacks are marked first: whoever hears the signal
    // below finds the new state in them.
    for (auto& item : items) Module::Get<InventoryManager>().UpdateHiddenState(item->Key(), hidden);
    Signal::Dispatch(Signals::HiddenCollectionUpdated{items, hidden});
    const auto& text = hidden ? Strings::num_items_hidden : Strings::num_items_unhidden;
    ScheduleCommand(ShowConfirmationToast{.Message = text.FormatPlural(double(items.size()))});
  });
}

Task<std::vector<std::string>> InventoryCollectionsManager::GetAvailableCollectionIconsAsync() {
  WireBuilder builder;
  auto request = collections::CreateGetInventoryCollectionIconsRequest(builder);
  const auto response =
      co_await _session->Send<collections::GetInventoryCollectionIconsResponse>(std::move(builder), request);
  co_return Texts(response->icon_urls());
}

// Picks the way by the kind of group. For the hidden and favourite groups, removal clears a flag
// on the items; from other groups they go by an update whose name, icon and added items are none
// and so stay as they are.
Task<> InventoryCollectionsManager::RemoveItems(GameItems items, Ref<const InventoryCollection> collection) {
  switch (collection->Type) {
    case InventoryCollection::Kind::Hidden: co_await SetItemsHidden(std::move(items), false); break;
    case InventoryCollection::Kind::Favourites:
      co_await Module::Get<InventoryManager>().SetItemsFavoritedAsync(std::move(items), false);
      break;
    default: co_await UpdateInventoryCollectionAsync(collection->Id, {}, {}, {}, std::move(items));
  }
}

// Below 2 the texts name no number, so 0 reads like 1; from 2 on the count is put into the first
// text.
AskWhether InventoryCollectionsManager::AboutHiding(size_t count) {
  const bool isOne = count < 2;
  return {isOne ? std::string(Strings::hide_item_from_inventory) : Strings::hide_items_from_inventory.Format(count),
          isOne ? Strings::item_will_be_removed_hiding : Strings::items_will_be_removed_hiding,
          isOne ? Strings::hide_item : Strings::hide_items};
}

// Here the count just chooses between singular and plural; no text shows it.
AskWhether InventoryCollectionsManager::AboutRemoving(size_t count) {
  const bool isOne = count < 2;
  return {isOne ? Strings::remove_item_from_collection : Strings::remove_items_from_collection,
          isOne ? Strings::this_item_will_be_removed_collection : Strings::these_items_will_be_removed_collection,
          Strings::remove_from_collection};
}

}  // namespace Vaziza
