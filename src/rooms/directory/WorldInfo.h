#pragma once
#include "rooms/ILocationInfo.h"

namespace Vaziza {

struct OwnedRoom;

// A world that users have built, or somebody's room in it.
class WorldInfo final : public ILocationInfo {
 public:
  WorldInfo() = default;
  explicit WorldInfo(const fbs::world::WorldInfo& info);

  std::string LocationThumbnailUrl() const override;

  std::string WorldName, ShortDescription, IconUrl, ThumbnailIconUrl;
  int32_t LikesCount = 0, DislikesCount = 0;
  Clock::Utc CreationDate{};
  bool IsVersionSupported = false;  // by this client
  bool HasNewVersion = false, RequiresPassword = false;
  std::optional<RoomAddress> AlternateAddress;
  Ref<Vaziza::OwnedRoom> OwnedRoom;  // none: the world itself

  bool IsManagedRoom() const;
  fbs::room::AccessPolicy AccessPolicy() const {  // for whoever goes there
    return RequiresPassword ? fbs::room::AccessPolicy::PasswordRequired : fbs::room::AccessPolicy::Everyone;
  }
  int64_t TotalVotes() const { return int64_t(LikesCount) + DislikesCount; }
  std::string DisplayLikesCount() const;  // "2K"
  void InjectInstanceId(std::string instanceId);  // from now on the address leads to that instance
};

const std::string& IdOfPlace(const ILocationInfo& place);  // of the room, if it is one in a world

}  // namespace Vaziza
