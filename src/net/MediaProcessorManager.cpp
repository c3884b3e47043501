/*
 * Reads, crops, shrinks and trims media files through the engine, and saves them to the gallery.
 * The methods that read or convert a file first switch to _worker, whose single thread takes them
 * one at a time and keeps the caller's thread free. What depends on the caller, such as its
 * cancellation or a setting, is read before that switch.
 */
#include "net/MediaProcessorManager.h"

#include "core/AsyncContext.h"
#include "engine/device/Plugins.h"
#include "engine/video/MediaProcessor.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

MODULE_CLASS(MediaProcessorManager)

namespace {

// Without a context this gives an empty token, which never reports a stop.
std::stop_token CurrentCancellation() {
  auto context = AsyncContext::CurrentOrNone();
  return context ? context->CancellationToken() : std::stop_token();
}

}  // namespace

Task<> MediaProcessorManager::LoadAsync(Ref<AsyncContext>) {
  FFmpegUtils::DeleteTemporaryFiles();
  co_return;
}

Task<MediaMetadata> MediaProcessorManager::GetMetadata(std::string filepath) {
  co_await SwitchTo(_worker);
  auto facts = Engine::ReadMediaFacts(filepath);
  // A missing duration stays missing instead of turning into 0.
  auto duration = facts.duration ? std::optional(static_cast<float>(*facts.duration)) : std::nullopt;
  // All that shows pictures here turns them upright by itself: nobody else has to.
  co_return MediaMetadata::MakeMetadata(filepath, facts.width, facts.height, 0, duration);
}

// The metadata isn't used: the engine works from the file and the optional rectangle alone.
Task<> MediaProcessorManager::GenerateThumbnail(std::string inputPath, std::string outputPath, MediaMetadata,
                                                std::optional<RectInt> cropRect) {
  co_await SwitchTo(_worker);
  Engine::WriteThumbnail(inputPath, outputPath, cropRect);
}

Task<> MediaProcessorManager::ProcessMedia(std::string inputPath, std::string outputPath, MediaMetadata metadata,
                                           RectInt cropRect) {
  auto cancellation = CurrentCancellation();
  // Phones film more finely than posts and messages show it, and each pixel takes its time.
  const bool isWhole = SettingsStore::IsOpen() && Settings::UsePassthroughVideoPreset.Get();
  // The limit is handed on for videos only; ProcessPhoto gets none. While the settings store is
  // closed, the setting counts as off and 1280 applies.
  const int largest = isWhole ? std::numeric_limits<int>::max() : 1280;
  co_await SwitchTo(_worker);
  // Other files may have kept the worker busy for long, so a cancellation in the meantime ends the
  // work before any output is written. For photos this is the only check, as ProcessPhoto takes no
  // token.
  if (cancellation.stop_requested()) throw AsyncCancelException();
  if (metadata.IsVideo()) {
    Engine::ProcessVideo(inputPath, outputPath, cropRect, cancellation, largest);
  } else {
    Engine::ProcessPhoto(inputPath, outputPath, cropRect);
  }
}

Task<> MediaProcessorManager::TrimAudio(std::string inputPath, std::string outputPath, int maxDurationInSeconds) {
  // Fetched before the switch and handed to the engine as a plain token, so the worker needs no
  // context of its own.
  auto cancellation = CurrentCancellation();
  co_await SwitchTo(_worker);
  Engine::TrimAudio(inputPath, outputPath, maxDurationInSeconds, cancellation);
}

Task<> MediaProcessorManager::SaveMediaFileToGallery(std::string path, fbs::inbox::MessageMediaType type) {
  // Asks before anything is written; a refusal ends in the exception and leaves the gallery
  // untouched.
  if (!co_await PermissionHandler->RequestWritePermission()) throw GalleryMediaSaverException("", true);
  // The message type alone decides what is a video, whatever the path says. Among the rest only
  // the ending ".gif" is told apart.
  auto mimeType = type == fbs::inbox::MessageMediaType::Video ? "video/mp4"
                  : path.ends_with(".gif")                    ? "image/gif"
                                                              : "image/png";
  co_await Engine::Plugins::Current().mediaStore->SaveMediaToGallery(path, mimeType);
}

}  // namespace Vaziza
