/*
 * Turns the raw facts about a media file into a size, a rotation and a type, and maps that type to
 * the format used for sending. The MakeMetadata overload with optional values fills the gaps and
 * calls the other, which picks the type. Temporary files share one folder in the cache, made on
 * demand and deleted as a whole.
 */
#include "content/MediaMetadata.h"

#include "base/Guid.h"
#include "engine/device/Folders.h"

namespace Vaziza {

MediaRotation MediaMetadata::MakeRotation(std::optional<int> degrees) {
  if (!degrees) return MediaRotation::Unknown;
  // The second remainder brings negative angles into range: -90 stays -90, plus 360 is 270, thus
  // Clockwise270; 450 becomes 90.
  int turned = (*degrees % 360 + 360) % 360;
  return turned % 90 == 0 ? static_cast<MediaRotation>(turned) : MediaRotation::None;
}

MediaMetadata MediaMetadata::MakeMetadata(std::string_view id, Vector2Int size, MediaRotation rotation,
                                          float duration) {
  // The ending decides first, so a .gif is never a Video, however long it lasts.
  auto type = id.ends_with(".gif") ? MediaType::Gif : duration > MinVideoDuration ? MediaType::Video : MediaType::Image;
  return {size, rotation, duration, type};
}

MediaMetadata MediaMetadata::MakeMetadata(std::string_view id, int width, int height, std::optional<int> rotation,
                                          std::optional<float> duration) {
  return MakeMetadata(id, {width, height}, MakeRotation(rotation), duration.value_or(0));
}

FFmpegUtils::FileType FFmpegUtils::ToFileType(MediaMetadata::MediaType type) {
  using enum MediaMetadata::MediaType;
  switch (type) {
    case Image: return ImageType;
    case Video: return VideoType;
    case Gif: return ImageAnimationType;
  }
  throw Error(fmt::format("There is no file type for media of type {}", static_cast<int>(type)));
}

static std::filesystem::path TemporaryFolder() { return Engine::Folders::Current().cache / "ffmpeg"; }

void FFmpegUtils::DeleteTemporaryFiles() {
  std::error_code ignored;
  remove_all(TemporaryFolder(), ignored);
}

std::string FFmpegUtils::GetTemporaryFilePath(std::string_view extension) {
  create_directories(TemporaryFolder());
  return TemporaryFolder() / fmt::format("{}.{}", Guid::New().ToString(), extension);
}

}  // namespace Vaziza
