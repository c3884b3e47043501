#pragma once
#include "base/Geometry.h"

namespace Vaziza::Inbox {

using fbs::inbox::MessageMediaType;
class PendingMediaUploadTask;

// A photo, film or GIF of a message.
struct MessageMedia {
  explicit MessageMedia(const fbs::inbox::MessageMedia& record);
  explicit MessageMedia(Ref<PendingMediaUploadTask> task);  // that is still being sent
  MessageMedia(MessageMediaType type, std::string url);

  std::string Id;
  MessageMediaType Type;
  std::string MediaUrl, ThumbnailUrl;  // the latter of films
  std::optional<Vector2Int> Size;      // none: nobody knows it yet
  int32_t BinarySizeInBytes = 0, DurationInSeconds = 0;
  Ref<PendingMediaUploadTask> UploadTask;  // while its files are only here
};

}  // namespace Vaziza::Inbox
