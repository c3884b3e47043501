/*
 * Lets the user pick a picture for a room, has it processed and reads the resulting thumbnail and
 * image files into memory.
 */
#include "screens/places/room/RoomPicture.h"

#include <fstream>

#include "screens/feed/create/UIMediaPicker.h"
#include "social/feed/FeedManager.h"

namespace Vaziza::UI {

// A file that can't be opened gives empty bytes, not an error.
static std::vector<uint8_t> ReadFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

Task<std::optional<RoomPicture>> PickRoomPictureAsync(MediaAssets assets) {
  const auto picked = co_await PickMediaAsync(UIMediaPickerConfiguration::RoomThumbnail(), std::move(assets));
  if (picked.size() != 1) co_return std::nullopt;
  co_await picked.front()->ProcessAsync();
  // The paths are asked for only once processing is done.
  const auto content = picked.front()->Content();
  co_return RoomPicture{ReadFile(content.ThumbnailPath), ReadFile(content.MediaPath)};
}

}  // namespace Vaziza::UI
