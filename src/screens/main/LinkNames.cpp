/*
 * Finds the names behind links to items, worlds and rooms. ShowLinkNames gives each of the lookups
 * to the decorator for its kind of link, and the connection it returns takes the decorators out
 * again.
 */
#include "screens/main/LinkNames.h"

#include "items/IDescriptors.h"
#include "items/ItemDescriptor.h"
#include "items/RarityColors.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomProfile.h"
#include "rooms/RoomProfileManager.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldInfo.h"
#include "rooms/directory/WorldProfile.h"
#include "ui/texts/UrlDecorator.h"

namespace Vaziza::UI {

namespace {

using Key = EntityUrlDecorator::Key;
using Found = Task<std::optional<LinkedEntity>>;

// The key comes by value because the coroutine still needs it after the caller has gone on.
Found FindItem(Key key) {
  const auto item = co_await LoadDescriptor<ItemDescriptor>(key.Id);
  co_return LinkedEntity{item->Name, ToTextColor(item->Rarity)};
}

Found FindWorld(Key key) {
  const auto world = co_await WorldDirectoryManager::GetWorldProfileAsync(
      key.Id, key.Other.empty() ? std::nullopt : std::optional(key.Other));
  co_return LinkedEntity{world->Info->WorldName};
}

// Other counts as the code only if there is no ID: with the ID "7" the code is nullopt, whatever
// Other holds.
Found FindRoom(Key key) {
  const auto code = key.Id.empty() ? std::optional(key.Other) : std::nullopt;
  const auto room = co_await RoomProfileManager::GetRoomProfileAsync(key.Id, code);
  co_return LinkedEntity{room->RoomInfo->Name};
}

}  // namespace

Connection ShowLinkNames() {
  std::vector<std::unique_ptr<UrlUnitDecorator>> kinds;
  kinds.push_back(EntityUrlDecorator::Items(FindItem));
  kinds.push_back(EntityUrlDecorator::Worlds(FindWorld));
  kinds.push_back(EntityUrlDecorator::Rooms(FindRoom));
  kinds.push_back(std::make_unique<BlockUserUrlDecorator>());
  kinds.push_back(std::make_unique<GenericUrlDecorator>());
  UrlDecorator::AddDecorators(std::move(kinds));
  // The function is handed over here, not called: it runs when the connection ends.
  return Connection(UrlDecorator::RemoveDecorators);
}

}  // namespace Vaziza::UI
