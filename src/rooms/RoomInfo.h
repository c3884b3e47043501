#pragma once
#include "rooms/ILocationInfo.h"

namespace Vaziza {

class WireBuilder;
class WorldInfo;
struct Crew;

// What is known of a room.
class RoomInfo final : public ILocationInfo {
 public:
  RoomInfo() = default;  // of a room that is being made
  explicit RoomInfo(const fbs::room::RoomInfo& info);
  explicit RoomInfo(const WorldInfo& world);  // somebody's room in a world
  RoomInfo(std::string name, RoomAddress address, std::string thumbnailUrl);

  std::string LocationThumbnailUrl() const override { return ThumbnailUrl.empty() ? ImageUrl : ThumbnailUrl; }

  std::string ThumbnailUrl, ImageUrl;
  Ref<User> Owner;
  Ref<const Crew> OwnerCrew;
  int32_t MaxCount = 10, SpectatorCount = 0;
  std::string Language, SubcategoryKey;
  fbs::room::AccessPolicy AccessPolicy = fbs::room::AccessPolicy::Everyone;
  std::string MusicUrl, MusicDisplayName;
  bool IsHome = false, AllowsSpectating = false;

  std::string OwnerName() const;
  bool IsPublicRoom() const { return Address.IsCodeName(); }

  // As the room designer keeps it with its copy of the room.
  flatbuffers::Offset<fbs::room::RoomInfo> SerializeForEditor(WireBuilder& builder) const;
};

}  // namespace Vaziza
