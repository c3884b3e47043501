#pragma once
#include "content/MediaMetadata.h"
#include "social/inbox/MessageMedia.h"

namespace Vaziza {

class WireBuilder;

namespace Inbox {

struct Gif;

// A file that the user picked, made ready to be sent.
struct SelectedMedia {
  MediaMetadata Metadata;
  std::string Path, ThumbnailPath;  // the latter of films
  int32_t ThumbnailSizeInBytes = 0;
  Ref<const void> Owner{};  // the files go with it
};

// What the media service has to know of a file. The paths never leave the device.
struct MessageMediaRequest {
  MessageMediaRequest(const SelectedMedia& media, int64_t fileSize);
  explicit MessageMediaRequest(const Gif& gif);
  flatbuffers::Offset<fbs::inbox::MessageMediaRequest> Serialize(WireBuilder& builder) const;

  MessageMediaType Type;
  Vector2Int Size;
  int32_t BinarySizeInBytes = 0, DurationInSeconds = 0, ThumbnailSizeInBytes = 0;
  std::string MediaUrl, MediaPath, ThumbnailPath;
  Ref<const void> Owner;
};

// One file on its way.
class PendingMediaUploadTask {
 public:
  explicit PendingMediaUploadTask(MessageMediaRequest request) : Request(std::move(request)) {}
  void SetPlace(const fbs::inbox::MessageMediaResponse& response);

  const MessageMediaRequest Request;
  std::string MediaId, UploadUrl, ThumbnailUploadUrl;  // the servers give them; empty: not yet
  float Progress = 0;  // from 0 to 100
  bool ThumbnailUploaded = false, MediaUploaded = false;  // and need not be again

  bool ShouldUploadThumbnail() const {
    return !ThumbnailUploadUrl.empty() && !Request.ThumbnailPath.empty() && !ThumbnailUploaded;
  }
};

// The files of one message, which follows when all of them have arrived.
class PendingMediaUpload {
 public:
  explicit PendingMediaUpload(std::string conversationId);

  const std::string Id, ConversationId;
  std::vector<Ref<PendingMediaUploadTask>> Tasks;  // as they were picked

  std::string LocalMessageId() const { return "pending_media:" + Id; }
};

}  // namespace Inbox

}  // namespace Vaziza
