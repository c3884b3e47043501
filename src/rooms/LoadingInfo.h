#pragma once
#include "rooms/RoomAddress.h"

namespace Vaziza {

namespace Engine {
class Texture;
}

class RoomInfo;
struct WorldProfile;

// What the user sees of a room while it loads.
struct LoadingInfo {
  std::string Id{}, ImageUrl{};
  Ref<Engine::Texture> ImageTexture{};  // in place of the address, where there is a picture already
  std::string IconUrl{}, Name{}, OwnerName{};
  bool ShowBetaWarning = false, IsCancellable = false;

  static LoadingInfo Of(const RoomInfo& room);
  static LoadingInfo Of(const WorldProfile& world);
};

// The room in which the user was last, to go back to.
struct ReconnectInfo {
  std::string ThumbnailUrl{};
  std::optional<RoomAddress> Address{};
  std::string RoomName{}, ImageUrl{};

  static ReconnectInfo Of(const LoadingInfo& room, RoomAddress address) {
    return {room.IconUrl, std::move(address), room.Name, room.ImageUrl};
  }
  void UpdateWith(const RoomInfo& room);                    // what the room does not know stays
  std::optional<Vaziza::LoadingInfo> LoadingInfo() const;  // none: too little is known to offer that room
};
std::string ToJsonText(const ReconnectInfo& info);
void ReadJsonText(std::string_view text, ReconnectInfo& info);

}  // namespace Vaziza
