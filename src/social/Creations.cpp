/*
 * Asks the server what a user has made and turns the answers into lists of shared objects. One
 * request brings the overview, with items, rooms and two optional sections of worlds; the other
 * brings a single page of designed items. Both build the request in a WireBuilder, hand that over
 * to AskServer and read the answer before it goes away.
 */
#include "social/Creations.h"

#include "items/AskServer.h"
#include "items/GameItem.h"
#include "l10n/strings/social.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

namespace {

// A template because the two contents it reads are different wire types that merely share worlds()
// and has_more(). Absent content gives no section at all, while content without worlds still gives
// an empty one.
template <class Worlds>
std::optional<WorldSection> ReadSection(const Worlds* worlds, std::string id, LocalizedString title) {
  if (!worlds) return std::nullopt;
  return WorldSection{.Id = std::move(id),
                      .Title = title,
                      .Worlds = ReadAll<WorldInfo>(worlds->worlds()),
                      .Type = fbs::world::WorldSectionType::HorizontalPages,
                      .HasMore = worlds->has_more()};
}

}  // namespace

Task<UserCreations> FetchUserCreationsAsync(std::string userId) {
  WireBuilder builder;
  auto request = user::CreateGetUserCreationsRequest(builder, builder.Text(userId));
  auto answer = co_await AskServer<user::GetUserCreationsResponse>(std::move(builder), request);
  // Items and rooms have to be in the answer, whereas the sections below may be missing. Both
  // references point into the answer, so it must outlive the reading.
  const auto& items = Needed(answer->designed_items_content());
  const auto& rooms = Needed(answer->rooms_content());
  co_return UserCreations{.DesignedItems = {GameItem::Read(items.items()), items.has_more()},
                          .CreatedRooms = {ReadAll<RoomInfo>(rooms.rooms()), rooms.has_more()},
                          .CreatedWorlds = ReadSection(answer->worlds_content(), "creations", Strings::worlds),
                          .ManagedRooms = ReadSection(answer->owned_rooms_content(), "managed_rooms", Strings::rooms)};
}

Task<UserDesignedItems> FetchAllUserDesignedItemsAsync(int page, std::string userId) {
  WireBuilder builder;
  auto request = user::CreateGetCreatedItemsRequest(builder, builder.Text(userId), uint32_t(page));
  auto answer = co_await AskServer<user::GetCreatedItemsResponse>(std::move(builder), request);
  co_return UserDesignedItems{GameItem::Read(answer->items()), answer->has_more()};
}

}  // namespace Vaziza
