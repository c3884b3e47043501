#pragma once
#include "rooms/OwnedRoomAccess.h"

namespace Vaziza {

class User;
class WireBuilder;
struct Crew;
struct RoomPrivilege;

// What a room in a world has beyond that if people look after it.
struct ManagedRoom {
  std::vector<Ref<User>> Designers{};
  bool IsHome = false;
  Ref<const Crew> OwnerCrew{};
};

// A room in a world that somebody rents by the month.
struct OwnedRoom {
  std::string Id{}, Title{}, Language{}, Description{}, SubcategoryKey{}, IconUrl{}, ThumbnailIconUrl{};
  int32_t MaxUsers = 0;
  OwnedRoomAccess Access{};
  Ref<User> Owner{};
  std::vector<Ref<User>> Moderators{};
  Clock::Utc CreatedAt{}, ExpiresAt{};
  bool Expired = false, WillAutoRenew = false, IsFavorited = false, Requires18Plus = false;
  int32_t MonthlyHostPrice = 0;  // in gold
  std::optional<Vaziza::ManagedRoom> ManagedRoom{};

  static Ref<OwnedRoom> Read(const fbs::world::OwnedRoom& room);
  std::string OwnerName() const;  // empty if nobody is known to own it
  const std::string& LocationThumbnailUrl() const { return ThumbnailIconUrl.empty() ? IconUrl : ThumbnailIconUrl; }
  std::vector<RoomPrivilege> RoomPrivileges() const;  // the owner, then moderators, then designers
};

// What is sent with changes to a managed room.
struct ManagedRoomSettings {
  std::optional<std::vector<std::string>> DesignerIds{};  // none: they stay
  flatbuffers::Offset<fbs::networking::socket::world::ManagedRoomSettings> Serialize(WireBuilder& builder) const;
};

struct BannedUsersResult {
  std::vector<Ref<User>> Users{};
  std::optional<std::string> NextPageId{};  // none: that was the last page
  static BannedUsersResult Read(const fbs::networking::socket::world::GetBannedUsersResponse& answer);
};

}  // namespace Vaziza
