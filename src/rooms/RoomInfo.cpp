/*
 * Fills in what is known of a room from a server message, from an owned room in a world, or from
 * just a name, an address and a picture. It also chooses the owner's name to show and writes the
 * few fields that the room designer keeps. Whatever a source does not provide stays at the default
 * of the field.
 */
#include "rooms/RoomInfo.h"

#include "net/WireRead.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "social/Crew.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

RoomInfo::RoomInfo(const fbs::room::RoomInfo& info)
    : ThumbnailUrl(GetString(info.media_url())),
      ImageUrl(GetString(info.image_url())),
      Owner(User::Get(info.owner())),
      OwnerCrew(Crew::Read(info.owner_crew())),
      MaxCount(info.max_count()),
      SpectatorCount(int32_t(info.spectator_count())),
      Language(GetString(info.content_language())),
      SubcategoryKey(GetString(info.subcategory_key())),
      AccessPolicy(info.access_policy()),
      MusicUrl(GetString(info.music_url())),
      MusicDisplayName(GetString(info.music_disp_name())),
      IsHome(info.is_home()),
      AllowsSpectating(info.allows_spectating()) {
  // This and the fields below are inherited, so they cannot stand in the initializer list.
  Id = GetString(Needed(info.address()).id());
  Name = GetString(info.name());
  Address = RoomAddress::Read(*info.address());
  ActiveUsersCount = info.current_count();
  ActiveFriendsCount = int32_t(info.active_friends());
  BoostCount = int32_t(info.num_room_boosts());
  TopActiveFriends = User::GetAll(info.top_friends());
  ReadBadges(info.badges());
  IsFavorited = info.is_favorited();
  IsPinned = info.is_pinned();
  Requires18Plus = info.requires_18_plus();
}

RoomInfo::RoomInfo(const WorldInfo& world) {
  // The world must have an owned room: it is dereferenced here without a check.
  const auto& room = *world.OwnedRoom;
  Id = room.Id;
  Name = room.Title;
  Address = world.Address;
  ActiveFriendsCount = world.ActiveFriendsCount;
  TopActiveFriends = world.TopActiveFriends;
  Requires18Plus = room.Requires18Plus;
  Owner = room.Owner;
  Language = room.Language;
  SubcategoryKey = room.SubcategoryKey;
  MaxCount = room.MaxUsers;
  // Without a managed room there is no owner crew and IsHome stays false.
  if (!room.ManagedRoom) return;
  OwnerCrew = room.ManagedRoom->OwnerCrew;
  IsHome = room.ManagedRoom->IsHome;
}

RoomInfo::RoomInfo(std::string name, RoomAddress address, std::string thumbnailUrl)
    : ThumbnailUrl(std::move(thumbnailUrl)), Language("en") {
  // Has to come before the address is moved away. For a code name, the Id is that name.
  Id = address.Value;
  Name = std::move(name);
  Address = std::move(address);
}

std::string RoomInfo::OwnerName() const {
  // A named crew goes before the person, and a fixed name stands in when neither has one. The test
  // looks at the owner's Name, though ShownName is what is returned.
  if (OwnerCrew && !OwnerCrew->Name.empty()) return OwnerCrew->Name;
  return Owner && !Owner->Name.empty() ? Owner->ShownName() : "Vaziza";
}

flatbuffers::Offset<fbs::room::RoomInfo> RoomInfo::SerializeForEditor(WireBuilder& builder) const {
  const auto name = builder.Text(Name);
  const auto address = Address.Serialize(builder);
  const auto language = builder.Text(Language);
  // Strings and the address have to be finished before this table is begun, as FlatBuffers does
  // not allow building one object inside another.
  fbs::room::RoomInfoBuilder info(builder);
  info.add_name(name);
  info.add_address(address);
  info.add_access_policy(AccessPolicy);
  info.add_content_language(language);
  return info.Finish();
}

}  // namespace Vaziza
