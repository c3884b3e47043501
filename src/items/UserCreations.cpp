/*
 * Turns the server's answers about a user's creations into the program's own structures. Each Read
 * takes over the entries of a list along with its flag for more, and UserCreations::Read puts four
 * such lists together from a single answer. Items and rooms are asked for through Needed, while
 * either section of worlds may be absent.
 */
#include "items/UserCreations.h"

#include "items/GameItem.h"
#include "l10n/Strings.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

UserDesignedItems UserDesignedItems::Read(const user::UserDesignedItems& table) {
  return {GameItem::Read(table.items()), table.has_more()};
}
UserDesignedItems UserDesignedItems::Read(const user::GetCreatedItemsResponse& response) {
  return {GameItem::Read(response.items()), response.has_more()};
}

UserCreations UserCreations::Read(const user::GetUserCreationsResponse& response) {
  auto section = [](const auto* content, std::string id, std::string title) -> std::optional<WorldSection> {
    if (!content) return std::nullopt;
    return WorldSection{.Id = std::move(id),
                        .Title = std::move(title),
                        .Worlds = ReadAll<WorldInfo>(content->worlds()),
                        .Type = fbs::world::WorldSectionType::HorizontalPages,
                        .HasMore = content->has_more()};
  };
  const auto& rooms = Needed(response.rooms_content());
  // The values are matched by position, so their order must stay that of the fields in
  // UserCreations.
  return {UserDesignedItems::Read(Needed(response.designed_items_content())),
          {ReadAll<RoomInfo>(rooms.rooms()), rooms.has_more()},
          section(response.worlds_content(), "creations", Strings::worlds),
          section(response.owned_rooms_content(), "managed_rooms", Strings::rooms)};
}

}  // namespace Vaziza
