/*
 * Puts a message's picture, video or GIF into the device's gallery. Media uploaded from this
 * device is taken from its local file; anything else is first downloaded to a temporary file,
 * which is needed only until the gallery has taken it.
 */
#include "social/inbox/GalleryMediaSaver.h"

#include <filesystem>
#include <fstream>

#include "device/IMediaManager.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "social/inbox/MediaUpload.h"

namespace Vaziza::Inbox {

namespace {

FFmpegUtils::FileType TypeOf(MessageMediaType type) {
  switch (type) {
    case MessageMediaType::Image: return FFmpegUtils::ImageType;
    case MessageMediaType::Video: return FFmpegUtils::VideoType;
    case MessageMediaType::Gif: return FFmpegUtils::ImageAnimationType;
  }
  throw GalleryMediaSaverException(fmt::format("Unsupported media type: {}", int(type)), false);
}

}  // namespace

Task<> SaveToGalleryAsync(MessageMedia media) {
  auto& gallery = Module::Get<IMediaManager>();
  if (media.UploadTask && !media.UploadTask->Request.MediaPath.empty()) {  // it came from here
    co_return co_await gallery.SaveMediaFileToGallery(media.UploadTask->Request.MediaPath, media.Type);
  }
  const auto path = FFmpegUtils::GetTemporaryFilePath(TypeOf(media.Type));
  // Set up before the download, so that a half-written file is removed too. The error code keeps
  // remove from throwing during cleanup.
  Connection file([path] {
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
  });
  try {
    const auto answer = co_await HttpManager::SendWebRequestAsync(Engine::HttpRequest(media.MediaUrl));
    std::ofstream file(path, std::ios::binary);
    file << answer.Payload;
    // Flushing brings out write errors, such as a full disk, while they can still be reported as a
    // failed download. The stream closes with this block, before the gallery reads the file.
    if (!file.flush()) throw Error(fmt::format("{} cannot be written", path));
  } catch (const Error&) {
    throw GalleryMediaSaverException("Failed to download media", false);
  }
  // Outside the try, so that a failure of the gallery is not reported as a failed download.
  co_await gallery.SaveMediaFileToGallery(path, media.Type);
}

}  // namespace Vaziza::Inbox
