#pragma once
#include "rooms/OwnedRoomAccess.h"
#include "rooms/RoomInfo.h"

namespace Vaziza {

struct RoomPrivilege {
  Ref<Vaziza::User> User;
  bool IsDesigner = false, IsModerator = false, IsOwner = false;

  static RoomPrivilege Read(const fbs::room::RoomPrivilege& privilege);
  int SortOrder() const { return IsOwner ? 0 : IsModerator ? 1 : IsDesigner ? 2 : 3; }
};

// A room as its owner sees it.
class RoomProfile {
 public:
  explicit RoomProfile(Ref<Vaziza::RoomInfo> info) : RoomInfo(std::move(info)) {}
  explicit RoomProfile(const fbs::room::RoomProfile& profile);
  explicit RoomProfile(const WorldInfo& world);  // of somebody's room in a world
  static Ref<RoomProfile> New(std::string layoutName);  // that the local user is creating

  Ref<Vaziza::RoomInfo> RoomInfo;
  Clock::Utc CreatedAt{};
  std::string LayoutName, RoomDescription, DescriptionLanguage;
  bool AllowsSpectating = false, CanEdit = false, CanDelete = false;
  uint32_t BannedUserCount = 0;
  std::vector<RoomPrivilege> Privileges;
  fbs::room::directory::DirectoryRoomCategory Category{};
  std::optional<Vaziza::OwnedRoomAccess> OwnedRoomAccess;

  fbs::room::RoomType RoomType() const { return RoomInfo->Address.RoomType; }
  void AddPrivilege(RoomPrivilege privilege);  // in place of what that user had
  void RemovePrivilege(const User& user);
};

// What its owner has set.
struct RoomSettings {
  RoomSettings(const RoomProfile& profile, std::string thumbnailFileKey, std::string imageFileKey);

  std::string RoomId, Name, RoomDescription;
  int32_t MaxUsersCount;
  fbs::room::AccessPolicy AccessPolicy;
  std::string MusicDisplayName, MusicUrl, Language, SubcategoryKey;
  bool IsHome;
  std::string ThumbnailFileKey, ImageFileKey;  // of pictures that were uploaded; empty: they stay
  bool AllowsSpectating, Requires18Plus;
};

}  // namespace Vaziza
