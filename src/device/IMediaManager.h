#pragma once
#include "base/RectInt.h"
#include "content/MediaMetadata.h"

namespace Vaziza {

// Photos, films and recordings of the user on their way to others, and back into the gallery. Rectangles are pixels
// from the top left of the picture as it is seen.
class IMediaManager {
 public:
  virtual ~IMediaManager() = default;
  virtual Task<MediaMetadata> GetMetadata(std::string filepath) = 0;
  virtual Task<> GenerateThumbnail(std::string inputPath, std::string outputPath, MediaMetadata metadata,
                                   std::optional<RectInt> cropRect = {}) = 0;
  virtual Task<> ProcessMedia(std::string inputPath, std::string outputPath, MediaMetadata metadata,
                              RectInt cropRect) = 0;  // what is sent: cropped, and made small
  virtual Task<> SaveMediaFileToGallery(std::string path, fbs::inbox::MessageMediaType type) = 0;
};

// The user decides whether the client may write into the gallery.
class IStoragePermissionHandler {
 public:
  virtual ~IStoragePermissionHandler() = default;
  virtual Task<bool> RequestWritePermission() = 0;
  virtual void OpenPermissionSettings() = 0;
};

}  // namespace Vaziza
