#pragma once
#include "screens/feed/create/MediaAsset.h"

namespace Vaziza::UI {

// What a room looks like in lists, as files.
struct RoomPicture {
  std::vector<uint8_t> Thumbnail, Image;
};
// The user picks one, or gives these their frame. None: they changed their mind.
Task<std::optional<RoomPicture>> PickRoomPictureAsync(MediaAssets assets = {});

}  // namespace Vaziza::UI
