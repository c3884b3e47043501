#pragma once
#include "device/IMediaManager.h"
#include "device/SettingsStore.h"

namespace Vaziza {

// What the system asks the user before the client reads or writes the gallery. As it stands here, as on desktops, it
// asks nothing.
class StoragePermissionHandler {
 public:
  virtual ~StoragePermissionHandler() = default;
  virtual bool IsReadPermissionGranted() { return true; }
  virtual bool IsWritePermissionGranted() { return true; }
  virtual Task<bool> RequestReadPermission() { co_return true; }
  virtual Task<bool> RequestWritePermission() { co_return true; }
  virtual void OpenPermissionSettings() {}
};

// Works on one file after the other, beside everything else. Failures are Engine::MediaError, those of the gallery
// Engine::PluginError or GalleryMediaSaverException.
class MediaProcessorManager final
    : public ModuleOf<MediaProcessorManager, IMediaManager, IStoragePermissionHandler> {
 public:
  static inline auto PermissionHandler = std::make_unique<StoragePermissionHandler>();

  Task<> LoadAsync(Ref<AsyncContext> context) override;

  Task<MediaMetadata> GetMetadata(std::string filepath) override;
  Task<> GenerateThumbnail(std::string inputPath, std::string outputPath, MediaMetadata metadata,
                           std::optional<RectInt> cropRect) override;
  Task<> ProcessMedia(std::string inputPath, std::string outputPath, MediaMetadata metadata, RectInt cropRect) override;
  Task<> TrimAudio(std::string inputPath, std::string outputPath, int maxDurationInSeconds);
  Task<> SaveMediaFileToGallery(std::string path, fbs::inbox::MessageMediaType type) override;

  bool IsReadPermissionGranted() const { return PermissionHandler->IsReadPermissionGranted(); }
  bool IsWritePermissionGranted() const { return PermissionHandler->IsWritePermissionGranted(); }
  Task<bool> RequestReadPermission() { return PermissionHandler->RequestReadPermission(); }
  Task<bool> RequestWritePermission() override { return PermissionHandler->RequestWritePermission(); }
  void OpenPermissionSettings() override { PermissionHandler->OpenPermissionSettings(); }

 private:
  WorkerPool _worker{1};
};

namespace Settings {

SETTING(bool, UsePassthroughVideoPreset, "Vaziza.UsePassthroughVideoPreset");

}  // namespace Settings

}  // namespace Vaziza
