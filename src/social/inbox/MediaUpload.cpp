/*
 * Converts media between the three forms it takes here: what the user picked, what the service is
 * asked for, and what a message shows. A request is built from a file or GIF and serialized for
 * registration, and the answer is written back into its task by SetPlace. A message shows the
 * task's data under an id made on the device until the servers' record brings its own.
 */
#include "social/inbox/MediaUpload.h"

#include "core/ObjectId.h"
#include "net/WireRead.h"
#include "social/inbox/Gif.h"

namespace Vaziza::Inbox {

using flatbuffers::GetString;

namespace {

// Sizes outside the range are pinned to its ends: -1 becomes 0, and 3000000000 becomes 2147483647
// instead of wrapping below zero.
int32_t ToCount(int64_t value) { return int32_t(std::clamp<int64_t>(value, 0, std::numeric_limits<int32_t>::max())); }

MessageMediaType TypeOf(MediaMetadata::MediaType type) {
  switch (type) {
    case MediaMetadata::MediaType::Gif: return MessageMediaType::Gif;
    case MediaMetadata::MediaType::Video: return MessageMediaType::Video;
    default: return MessageMediaType::Image;
  }
}

}  // namespace

MessageMedia::MessageMedia(const fbs::inbox::MessageMedia& record)
    : Id(GetString(record.id())),
      Type(record.type()),
      MediaUrl(GetString(record.media_url())),
      ThumbnailUrl(GetString(record.thumbnail_url())),
      BinarySizeInBytes(ToCount(record.media_size_in_bytes())),
      DurationInSeconds(ToCount(record.duration_in_seconds())) {
  // If either side is 0, Size stays empty, so that layouts can tell an unknown size from a real
  // one.
  if (record.width() && record.height()) Size = Vector2Int(ToCount(record.width()), ToCount(record.height()));
}

// The task is moved in the last initializer, and UploadTask is also the last field declared. Moved
// earlier, it would be null while the others still read its request.
MessageMedia::MessageMedia(Ref<PendingMediaUploadTask> task)
    : Id(ObjectId::GenerateNewId().ToString()),
      Type(task->Request.Type),
      Size(task->Request.Size),
      BinarySizeInBytes(task->Request.BinarySizeInBytes),
      DurationInSeconds(task->Request.DurationInSeconds),
      UploadTask(std::move(task)) {}

MessageMedia::MessageMedia(MessageMediaType type, std::string url)
    : Id(ObjectId::GenerateNewId().ToString()), Type(type), MediaUrl(std::move(url)) {}

MessageMediaRequest::MessageMediaRequest(const SelectedMedia& media, int64_t fileSize)
    : Type(TypeOf(media.Metadata.Type)),
      Size(media.Metadata.Size),
      BinarySizeInBytes(ToCount(fileSize)),
      DurationInSeconds(int32_t(std::nearbyint(media.Metadata.Duration))),
      ThumbnailSizeInBytes(media.ThumbnailSizeInBytes),
      MediaPath(media.Path),
      ThumbnailPath(media.ThumbnailPath),
      Owner(media.Owner) {}

MessageMediaRequest::MessageMediaRequest(const Gif& gif)
    : Type(MessageMediaType::Gif), Size(gif.Size), BinarySizeInBytes(gif.SizeInBytes), MediaUrl(gif.Url) {}

flatbuffers::Offset<fbs::inbox::MessageMediaRequest> MessageMediaRequest::Serialize(WireBuilder& builder) const {
  // The text has to be written before the table is begun, since FlatBuffers can't nest them. An
  // offset of 0 leaves the field out.
  const auto url = MediaUrl.empty() ? 0 : builder.Text(MediaUrl);
  return fbs::inbox::CreateMessageMediaRequest(builder, Type, uint32_t(Size.x), uint32_t(Size.y),
                                               uint32_t(BinarySizeInBytes), uint32_t(DurationInSeconds), url,
                                               uint32_t(ThumbnailSizeInBytes));
}

void PendingMediaUploadTask::SetPlace(const fbs::inbox::MessageMediaResponse& response) {
  MediaId = GetString(Needed(response.media()).id());
  UploadUrl = GetString(response.upload_url());
  ThumbnailUploadUrl = GetString(response.thumbnail_upload_url());
  // A new place holds no thumbnail, so one sent to the former place has to go again.
  ThumbnailUploaded = false;
}

PendingMediaUpload::PendingMediaUpload(std::string conversationId)
    : Id(ObjectId::GenerateNewId().ToString()), ConversationId(std::move(conversationId)) {}

}  // namespace Vaziza::Inbox
