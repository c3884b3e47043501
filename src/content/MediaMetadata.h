#pragma once

namespace Vaziza {

enum class MediaRotation : int32_t {  // in degrees, clockwise
  Unknown = -360,
  None = 0,
  Clockwise90 = 90,
  Clockwise180 = 180,
  Clockwise270 = 270,
};

constexpr bool SwapsWidthAndHeight(MediaRotation rotation) {
  return rotation == MediaRotation::Clockwise90 || rotation == MediaRotation::Clockwise270;
}
constexpr float ReverseAngle(MediaRotation rotation) { return 360.0f - static_cast<float>(rotation); }  // in degrees

// What is known of a picture or film that the user picked or recorded.
struct MediaMetadata {
  enum class MediaType : int32_t { Image, Video, Gif };
  static constexpr float MinVideoDuration = 0.05f;  // in seconds

  Vector2Int Size;  // as it is stored: before the rotation
  MediaRotation Rotation = MediaRotation::Unknown;
  float Duration = 0;  // in seconds
  MediaType Type = MediaType::Image;

  bool IsVideo() const { return Type == MediaType::Video; }
  bool IsImageOrGif() const { return !IsVideo(); }

  // `id` is the file's path or another name that ends like it.
  static MediaMetadata MakeMetadata(std::string_view id, Vector2Int size, MediaRotation rotation, float duration);
  static MediaMetadata MakeMetadata(std::string_view id, int width, int height, std::optional<int> rotation,
                                    std::optional<float> duration);
  static MediaRotation MakeRotation(std::optional<int> degrees);
};

// The files that pictures and films become on their way to the servers.
class FFmpegUtils {
 public:
  struct FileType {
    std::string_view Extension, MimeType;
  };
  static constexpr FileType ImageType{"webp", "image/webp"}, VideoType{"mp4", "video/mp4"},
      ImageAnimationType{"gif", "image/gif"};
  static FileType ToFileType(MediaMetadata::MediaType type);

  static std::string GetTemporaryFilePath(std::string_view extension);  // a new one each time, not yet made
  static void DeleteTemporaryFiles();  // that an earlier run of the client has left
  static std::string GetTemporaryFilePath(FileType type) { return GetTemporaryFilePath(type.Extension); }
};

}  // namespace Vaziza
