#pragma once
#include "content/MediaMetadata.h"
#include "screens/feed/create/MediaFraming.h"

namespace Vaziza {

namespace Engine {
struct Picture;
}
struct MediaContent;

namespace UI {

// What may be picked.
struct UIMediaPickerConfiguration {
  int MaxSelectionCount = 1;
  int MaxVideoSelectionCount = 1;  // a film comes only while there are fewer than these
  bool AllowMixingMediaTypes = false;
  bool ForceSquare = false;  // the frame is always full
  int MaxVideoDuration = 0;  // seconds
  int MaxFileSizeInMb = 0;
  bool AllowVideo = false;
  bool StartEmpty = false;  // the user is not asked for files at once
  bool IsLastStep = false;  // what is picked is sent

  static UIMediaPickerConfiguration Feed() { return {9, 9, false, false, 60, 100, true, true}; }
  static UIMediaPickerConfiguration Inbox() { return {9, 9, true, false, 60, 100, true, false, true}; }
  static UIMediaPickerConfiguration RoomThumbnail() { return {1, 0, false, true, 0, 10}; }
  static UIMediaPickerConfiguration RoomScreenshot() { return {1, 1, false, false, 0, 100}; }
  int64_t MaxFileSizeInBytes() const { return int64_t(MaxFileSizeInMb) << 20; }
};

// A photo, film or animation that the user picked, and what was made of it. The files that were made go with it; the
// user's own never do.
class UIMediaPickerAsset {
 public:
  UIMediaPickerAsset(std::string path, MediaMetadata metadata)
      : MediaPath(std::move(path)), Metadata(std::move(metadata)) {}
  UIMediaPickerAsset(const UIMediaPickerAsset&) = delete;
  ~UIMediaPickerAsset();
  static Task<Ref<UIMediaPickerAsset>> LoadAsync(std::string path);  // none: it is nothing that can be shown
  static Task<Ref<UIMediaPickerAsset>> FromPictureAsync(Ref<const Engine::Picture> picture);

  const std::string MediaPath;
  const MediaMetadata Metadata;
  std::optional<MediaFraming> Framing{};  // none: nobody has moved it
  std::optional<RectInt> Crop{};          // as it was framed
  std::string PreviewPath{};              // of a film; photos are their own

  bool IsVideo() const { return Metadata.IsVideo(); }
  bool SupportsCropping() const { return Metadata.Type == MediaMetadata::MediaType::Image; }
  const std::string& PicturePath() const { return IsVideo() ? PreviewPath : MediaPath; }

  Task<> ProcessAsync();  // makes it fit to be sent, again after another framing
  const std::string& ProcessedPath() const { return _processedPath; }  // empty before that
  MediaContent Content() const;

 private:
  void Forget(std::string& path) const;  // deletes what was made

  bool _isMediaMade = false;
  std::string _processedPath, _thumbnailPath;
  std::optional<RectInt> _processedCrop;
};
using MediaAssets = std::vector<Ref<UIMediaPickerAsset>>;

// As many as fit, of the kind of the first one unless they may be mixed.
MediaAssets TrimAssets(const MediaAssets& assets, const UIMediaPickerConfiguration& configuration);

}  // namespace UI

}  // namespace Vaziza
