#pragma once

namespace Vaziza::Inbox {

// A moving picture of the GIF service.
struct Gif {
  std::string Id, Url, PreviewUrl;
  Vector2Int Size;
  int32_t SizeInBytes = 0;
};

}  // namespace Vaziza::Inbox
