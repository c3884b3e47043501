/*
 * Turns a server record, a world's owned room or a bare layout name into a RoomProfile, and a
 * RoomProfile into the RoomSettings that can be sent back. The basic facts stay in a shared
 * RoomInfo, so holders of that object see the same name and limits. Role changes go through
 * AddPrivilege and RemovePrivilege, which tell users apart by id, not by object.
 */
#include "rooms/RoomProfile.h"

#include "base/Guid.h"
#include "core/Dates.h"
#include "l10n/strings/rooms.h"
#include "net/WireRead.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

RoomPrivilege RoomPrivilege::Read(const fbs::room::RoomPrivilege& privilege) {
  return {User::Get(Needed(privilege.user())), privilege.is_designer(), privilege.is_moderator(),
          privilege.is_owner()};
}

RoomProfile::RoomProfile(const fbs::room::RoomProfile& profile)
    : RoomInfo(std::make_shared<Vaziza::RoomInfo>(Needed(profile.info()))),
      CreatedAt(FromUnixSeconds(profile.created_at())),
      LayoutName(GetString(profile.layout_name())),
      RoomDescription(GetString(profile.room_description())),
      DescriptionLanguage(GetString(profile.description_language())),
      AllowsSpectating(profile.allows_spectating()),
      CanEdit(profile.can_edit()),
      CanDelete(profile.can_delete()),
      BannedUserCount(profile.banned_users_count()),
      Privileges(ReadAll(profile.privileges(), RoomPrivilege::Read)),
      Category(profile.directory_category()) {}

// world.OwnedRoom must be set. Members not named here keep the header's defaults, so CanEdit and
// CanDelete are false and Privileges is empty.
RoomProfile::RoomProfile(const WorldInfo& world)
    : RoomInfo(std::make_shared<Vaziza::RoomInfo>(world)),
      RoomDescription(world.OwnedRoom->Description),
      OwnedRoomAccess(world.OwnedRoom->Access) {}

Ref<RoomProfile> RoomProfile::New(std::string layoutName) {
  const auto owner = User::Local();
  auto info = std::make_shared<Vaziza::RoomInfo>(Strings::name_of_new_room.Format(owner->Name), RoomAddress(), "");
  info->Id = Guid::New().ToString();
  info->SubcategoryKey = "hangout";
  info->Owner = owner;
  auto profile = std::make_shared<RoomProfile>(std::move(info));
  profile->CreatedAt = Clock::Current().UtcNow();
  profile->LayoutName = std::move(layoutName);
  profile->AllowsSpectating = profile->CanEdit = profile->CanDelete = true;
  // The flags stand for designer, moderator and owner, in the order of the struct. With all three
  // set, SortOrder() is 0, since ownership is tested first.
  profile->Privileges = {{owner, true, true, true}};
  profile->OwnedRoomAccess = {.All = true};
  return profile;
}

void RoomProfile::AddPrivilege(RoomPrivilege privilege) {
  // The old entry goes first, so a moderator who becomes a designer has one entry, not two. The
  // new one lands at the end, whatever its SortOrder().
  RemovePrivilege(*privilege.User);
  Privileges.push_back(std::move(privilege));
}

void RoomProfile::RemovePrivilege(const User& user) {
  std::erase_if(Privileges, [&](const RoomPrivilege& each) { return each.User->Id == user.Id; });
}

// Copies everything, so later edits of the profile do not reach settings that are waiting to be
// sent.
RoomSettings::RoomSettings(const RoomProfile& profile, std::string thumbnailFileKey, std::string imageFileKey)
    : RoomId(profile.RoomInfo->Id),
      Name(profile.RoomInfo->Name),
      RoomDescription(profile.RoomDescription),
      MaxUsersCount(profile.RoomInfo->MaxCount),
      AccessPolicy(profile.RoomInfo->AccessPolicy),
      MusicDisplayName(profile.RoomInfo->MusicDisplayName),
      MusicUrl(profile.RoomInfo->MusicUrl),
      Language(profile.RoomInfo->Language),
      SubcategoryKey(profile.RoomInfo->SubcategoryKey),
      IsHome(profile.RoomInfo->IsHome),
      ThumbnailFileKey(std::move(thumbnailFileKey)),
      ImageFileKey(std::move(imageFileKey)),
      AllowsSpectating(profile.AllowsSpectating),
      Requires18Plus(profile.RoomInfo->Requires18Plus) {}

}  // namespace Vaziza
