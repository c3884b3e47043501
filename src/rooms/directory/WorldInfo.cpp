/*
 * Fills a WorldInfo from the servers' record and answers which name, picture, address and id stand
 * for the place. Whether OwnedRoom is set decides most of this: with it the object is somebody's
 * room in a world, without it the world itself.
 */
#include "rooms/directory/WorldInfo.h"

#include "core/Dates.h"
#include "l10n/LocalizedString.h"
#include "net/WireRead.h"
#include "rooms/directory/OwnedRoom.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

// The address passes through Needed in the first initializer, and the body relies on that when it
// dereferences it again. Members of the base class can't be initialized in this list, so they are
// assigned in the body.
WorldInfo::WorldInfo(const fbs::world::WorldInfo& info)
    : WorldName(GetString(Needed(info.room_address()).display_name())),
      ShortDescription(GetString(info.short_description())),
      IconUrl(GetString(info.icon_url())),
      ThumbnailIconUrl(GetString(info.thumbnail_icon_url())),
      LikesCount(int32_t(info.like_count())),
      DislikesCount(int32_t(info.dislike_count())),
      CreationDate(FromUnixSeconds(info.created_at())),
      IsVersionSupported(info.is_version_supported()),
      HasNewVersion(info.has_new_version()),
      RequiresPassword(info.requires_password()) {
  if (info.alternative_address()) AlternateAddress = RoomAddress::Read(*info.alternative_address());
  if (info.owned_room()) OwnedRoom = OwnedRoom::Read(*info.owned_room());
  Id = GetString(info.room_address()->id());
  // OwnedRoom has to be read before this. A room "Den" in the world "Castle" gets the Name "Den",
  // while WorldName stays "Castle".
  Name = OwnedRoom ? OwnedRoom->Title : WorldName;
  Address = RoomAddress::Read(*info.room_address());
  ActiveUsersCount = int32_t(info.active_users());
  ActiveFriendsCount = int32_t(info.active_friends());
  BoostCount = int32_t(info.num_boosts());
  TopActiveFriends = User::GetAll(info.top_friends());
  ReadBadges(info.badges());
  IsFavorited = info.is_favorited();
  IsPinned = info.is_pinned();
  Requires18Plus = info.requires_18_plus();
}

// The room's own picture comes first, then the world's thumbnail, then its icon. The result is
// empty if all are.
std::string WorldInfo::LocationThumbnailUrl() const {
  if (OwnedRoom && !OwnedRoom->LocationThumbnailUrl().empty()) return OwnedRoom->LocationThumbnailUrl();
  return ThumbnailIconUrl.empty() ? IconUrl : ThumbnailIconUrl;
}

bool WorldInfo::IsManagedRoom() const { return OwnedRoom && OwnedRoom->ManagedRoom; }

std::string WorldInfo::DisplayLikesCount() const { return LocalizedValue::Numeric(LikesCount, 0, true); }

void WorldInfo::InjectInstanceId(std::string instanceId) {
  // Replaces the whole address: apart from RoomType, nothing of the old one is kept.
  Address = {.Value = Id, .RoomType = Address.RoomType, .Name = Name, .InstanceId = std::move(instanceId)};
}

// The reference points into the place or its OwnedRoom, so it mustn't outlive them.
const std::string& IdOfPlace(const ILocationInfo& place) {
  const auto* world = dynamic_cast<const WorldInfo*>(&place);
  return world && world->OwnedRoom ? world->OwnedRoom->Id : place.Id;
}

}  // namespace Vaziza
