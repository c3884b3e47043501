/*
 * Turns a picked file, or a picture made in the app, into an asset that can be previewed and sent,
 * and deletes the files made on the way. LoadAsync gives null for a file that can't be used.
 * ProcessAsync writes the media and a thumbnail for the current crop, and Content hands out their
 * paths, so it has to be awaited first. TrimAssets cuts a selection down to what the configuration
 * allows.
 */
#include "screens/feed/create/MediaAsset.h"

#include "content/IFileManager.h"
#include "content/NativeImage.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/IMediaManager.h"
#include "engine/graphics/Picture.h"
#include "social/feed/FeedManager.h"
#include "ui/images/WebPProvider.h"

namespace Vaziza::UI {

UIMediaPickerAsset::~UIMediaPickerAsset() {
  for (auto* path : {&PreviewPath, &_processedPath, &_thumbnailPath}) Forget(*path);
  // MediaPath is deleted only if FromPictureAsync wrote it; otherwise it is the user's own file.
  if (auto* files = Module::TryGet<IFileManager>(); files && _isMediaMade) files->Delete(MediaPath);
}

void UIMediaPickerAsset::Forget(std::string& path) const {
  auto* files = Module::TryGet<IFileManager>();
  // For an animation the processed path is MediaPath itself, so without the comparison the user's
  // file would be deleted.
  if (files && !path.empty() && path != MediaPath) files->Delete(path);
  path.clear();
}

Task<Ref<UIMediaPickerAsset>> UIMediaPickerAsset::FromPictureAsync(Ref<const Engine::Picture> picture) {
  const auto path = FFmpegUtils::GetTemporaryFilePath("png");
  const Vector2Int size{picture->width, picture->height};
  auto asset =
      std::make_shared<UIMediaPickerAsset>(path, MediaMetadata::MakeMetadata(path, size, MediaRotation::None, 0));
  // Set before the file is written, so that the asset also cleans up after a write that fails
  // halfway.
  asset->_isMediaMade = true;
  const auto file = Module::Get<IFileManager>().GetFullPath(path);
  co_await Async::SwitchToWorkerThread();
  picture->WritePng(file);
  co_await Async::SwitchToMainThread();
  co_return asset;
}

// A photo that ends halfway, say, would be sent with a hole in it.
static Task<> CheckPictureAsync(std::string path) {
  co_await Async::SwitchToWorkerThread();
  constexpr int side = 64;
  // The decoded picture is dropped: what matters is that broken data throws here, which LoadAsync
  // turns into null. The small size keeps the result small.
  NativeImage::Load(Module::Get<IFileManager>().ReadAllBytes(path), Vector2Int{side, side}, ImageResizeMode::ScaleToFit);
}

Task<Ref<UIMediaPickerAsset>> UIMediaPickerAsset::LoadAsync(std::string path) {
  auto& media = Module::Get<IMediaManager>();
  try {
    auto metadata = co_await media.GetMetadata(path);
    const bool isEmpty = metadata.Size.x < 1 || metadata.Size.y < 1 || (metadata.IsVideo() && metadata.Duration <= 0);
    // One picture would be left of an animation like this.
    if (isEmpty || WebPProvider::IsAnimatedWebP(Module::Get<IFileManager>().ReadBytes(path, 0, 32))) co_return nullptr;
    if (!metadata.IsVideo()) co_await CheckPictureAsync(path);
    auto asset = std::make_shared<UIMediaPickerAsset>(path, metadata);
    if (metadata.IsVideo()) {
      // The asset knows the path before the file exists, so its destructor removes what a failed
      // thumbnail leaves behind.
      asset->PreviewPath = FFmpegUtils::GetTemporaryFilePath(FFmpegUtils::ImageType);
      co_await media.GenerateThumbnail(path, asset->PreviewPath, metadata);
    }
    co_return asset;
  } catch (const AsyncCancelException&) {
    // Caught ahead of Error, so that a cancelled load isn't taken for an unreadable file.
    throw;
  } catch (const Error& error) {
    Log::Warning("UIMediaPicker: a file cannot be read: {}", error.Message());
    co_return nullptr;
  }
}

Task<> UIMediaPickerAsset::ProcessAsync() {
  const RectInt all{0, 0, Metadata.Size.x, Metadata.Size.y};
  // No crop means the whole picture, so a crop of exactly that size counts as the same and isn't
  // processed twice.
  const auto crop = Crop.value_or(all);
  if (!_processedPath.empty() && _processedCrop == crop) co_return;
  Forget(_processedPath);
  Forget(_thumbnailPath);
  auto& media = Module::Get<IMediaManager>();
  const auto type = FFmpegUtils::ToFileType(Metadata.Type);
  const auto thumbnail = FFmpegUtils::GetTemporaryFilePath(FFmpegUtils::ImageType);
  std::string processed = MediaPath;  // animations stay as they are
  if (Metadata.Type != MediaMetadata::MediaType::Gif) {
    processed = FFmpegUtils::GetTemporaryFilePath(type);
    co_await media.ProcessMedia(MediaPath, processed, Metadata, crop);
  }
  _processedPath = processed;
  co_await media.GenerateThumbnail(MediaPath, thumbnail, Metadata, crop);
  _thumbnailPath = thumbnail;
  _processedCrop = crop;
}

MediaContent UIMediaPickerAsset::Content() const {
  return {_processedPath, std::string(FFmpegUtils::ToFileType(Metadata.Type).MimeType), _thumbnailPath};
}

MediaAssets TrimAssets(const MediaAssets& assets, const UIMediaPickerConfiguration& configuration) {
  MediaAssets kept;
  for (auto& asset : assets) {
    if (int(kept.size()) == configuration.MaxSelectionCount) break;
    // A film among photos is passed over, and a photo among films too; the first asset decides.
    if (!configuration.AllowMixingMediaTypes && asset->IsVideo() != assets.front()->IsVideo()) continue;
    // Counts all that was kept, not only films. When mixing is allowed and this limit is 1, photo,
    // film, photo leaves just the first photo, as the break drops what follows too.
    if (asset->IsVideo() && int(kept.size()) >= configuration.MaxVideoSelectionCount) break;
    kept.push_back(asset);
  }
  return kept;
}

}  // namespace Vaziza::UI
