#pragma once
#include "rooms/RoomAddress.h"

namespace Vaziza {

class User;

// A place to go to, as directories list it: a room, a world, or somebody's room in a world. Everybody who holds one
// sees its changes.
class ILocationInfo {
 public:
  using DirectoryBadge = fbs::room::directory::DirectoryBadge;

  virtual ~ILocationInfo() = default;
  virtual std::string LocationThumbnailUrl() const = 0;  // empty: it has none

  std::string Id, Name;
  RoomAddress Address;
  int32_t ActiveUsersCount = 0, ActiveFriendsCount = 0, BoostCount = 0;
  std::vector<Ref<User>> TopActiveFriends;
  std::set<DirectoryBadge> Badges;
  bool IsFavorited = false, IsPinned = false, Requires18Plus = false;

  bool IsEventRoom() const { return Badges.contains(DirectoryBadge::Event); }
  bool IsLiveBroadcastRoom() const { return Badges.contains(DirectoryBadge::Live); }
  bool IsBoosted() const { return BoostCount > 0; }

 protected:
  void ReadBadges(const flatbuffers::Vector<DirectoryBadge>* badges) {
    if (badges) Badges = {badges->begin(), badges->end()};
  }
};

}  // namespace Vaziza
