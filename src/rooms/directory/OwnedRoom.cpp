/*
 * Converts rented rooms and their ban lists from the server's tables, and managed-room settings
 * back into one. Read leaves ManagedRoom empty when the table has no such part, and OwnerName and
 * RoomPrivileges check for that before they look at the crew or the designers. Users are looked up
 * through User rather than built here.
 */
#include "rooms/directory/OwnedRoom.h"

#include "base/DistinctBy.h"
#include "core/Dates.h"
#include "net/WireRead.h"
#include "rooms/RoomProfile.h"
#include "social/Crew.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

Ref<OwnedRoom> OwnedRoom::Read(const fbs::world::OwnedRoom& room) {
  std::optional<Vaziza::ManagedRoom> managed;
  if (auto* wire = room.managed_room()) {
    managed = {User::GetAll(wire->designers()), wire->is_home(), Crew::Read(wire->owner_crew())};
  }
  return std::make_shared<OwnedRoom>(OwnedRoom{.Id = GetString(room.id()),
                                               .Title = GetString(room.title()),
                                               .Language = GetString(room.language()),
                                               .Description = GetString(room.description()),
                                               .SubcategoryKey = GetString(room.subcategory_key()),
                                               .IconUrl = GetString(room.icon_url()),
                                               .ThumbnailIconUrl = GetString(room.thumbnail_icon_url()),
                                               .MaxUsers = room.max_users(),
                                               .Access = OwnedRoomAccess::Read(Needed(room.access())),
                                               .Owner = User::Get(room.owner()),
                                               .Moderators = User::GetAll(room.moderators()),
                                               .CreatedAt = FromUnixSeconds(room.created_at()),
                                               .ExpiresAt = FromUnixSeconds(room.expires_at()),
                                               .Expired = room.is_expired(),
                                               .WillAutoRenew = room.will_auto_renew(),
                                               .IsFavorited = room.is_favorited(),
                                               .Requires18Plus = room.requires_18_plus(),
                                               .MonthlyHostPrice = room.monthly_host_price(),
                                               .ManagedRoom = std::move(managed)});
}

std::string OwnedRoom::OwnerName() const {
  // A crew with a name takes precedence over the owning user; a crew whose name is empty is passed
  // over, and the user is named instead.
  if (ManagedRoom && ManagedRoom->OwnerCrew && !ManagedRoom->OwnerCrew->Name.empty()) {
    return ManagedRoom->OwnerCrew->Name;
  }
  return Owner ? Owner->ShownName() : "";
}

std::vector<RoomPrivilege> OwnedRoom::RoomPrivileges() const {
  std::vector<RoomPrivilege> people;
  if (Owner) people.push_back({.User = Owner});
  for (auto& user : Moderators) people.push_back({.User = user});
  if (ManagedRoom) {
    for (auto& user : ManagedRoom->Designers) people.push_back({.User = user});
  }
  // Somebody with several roles was added several times. With owner A, moderators B and A, and
  // designer B, the list A, B, A, B shrinks to A, B. Every user must be non-null here, as its id
  // is read.
  people = DistinctBy(std::move(people), [](const RoomPrivilege& each) { return each.User->Id; });
  for (auto& each : people) {
    // Roles are set only now, from the full lists, so that merging loses none: above, A ends as
    // owner and moderator, B as moderator and designer. The references are compared, not the ids.
    each.IsOwner = each.User == Owner;
    each.IsModerator = std::ranges::count(Moderators, each.User) > 0;
    each.IsDesigner = ManagedRoom && std::ranges::count(ManagedRoom->Designers, each.User) > 0;
  }
  return people;
}

flatbuffers::Offset<fbs::networking::socket::world::ManagedRoomSettings> ManagedRoomSettings::Serialize(
    WireBuilder& builder) const {
  flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<flatbuffers::String>>> designers;
  // No ids leave a zero offset, which flatbuffers omits from the table; an empty list is written
  // as a list of none. The vector has to be finished before the table is begun, since flatbuffers
  // forbids nesting them.
  if (DesignerIds) designers = builder->CreateVectorOfStrings(*DesignerIds);
  return fbs::networking::socket::world::CreateManagedRoomSettings(builder, designers);
}

BannedUsersResult BannedUsersResult::Read(const fbs::networking::socket::world::GetBannedUsersResponse& answer) {
  return {ReadAll(answer.users(), [](auto& banned) { return User::Get(Needed(banned.user())); }),
          OptionalText(answer.next_page_id())};
}

}  // namespace Vaziza
