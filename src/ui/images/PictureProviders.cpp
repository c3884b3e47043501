/*
 * Loads pictures from files, downloads or bytes in memory, with the size of the element among the
 * options. FileImageProvider looks for a ready asset before it loads one, and offers the steps
 * that playing needs: taking room, falling back to a still picture and pacing the frames.
 * ReadSourceAsync brings the bytes of a source into memory.
 */
#include "ui/images/PictureProviders.h"

#include "content/IAssetManager.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "content/PixelBudget.h"
#include "core/Async.h"
#include "core/Log.h"

namespace Vaziza::UI {

namespace {

// An element without a size gets the picture in its own.
ImageOptions OptionsFor(std::optional<Vector2Int> size, ImageResizeMode resizeMode, ImageCropArea cropArea) {
  if (size && (size->x <= 0 || size->y <= 0)) size.reset();
  return {size, resizeMode, cropArea};
}

}  // namespace

FileImageProvider::FileImageProvider(std::string source, const ImageLoadOptions& options)
    : ImageProvider(options.mask),
      _source(std::move(source)),
      _isAddressable(_source.starts_with(ImageAsset::AddressablesPrefix)),
      _allowPreload(options.allowPreload),
      _resizeMode(options.resizeMode),
      _cropArea(options.cropArea) {}

std::string_view FileImageProvider::ClassName() const { return _isAddressable ? "addressable_guid" : "file"; }

Ref<ImageAsset> FileImageProvider::FindAsset() {
  auto* manager = Module::TryGet<IAssetManager>();
  if (!manager || _isAddressable) return nullptr;
  // The id is made from the wanted options too, so a copy made for another size is not taken for
  // this one.
  return manager->TryGetAsset<ImageAsset>(ImageAsset::GetImageCacheId(_source, WantedOptions()).ToString());
}

ImageOptions FileImageProvider::WantedOptions() const { return OptionsFor(ImageSize(), _resizeMode, _cropArea); }

Task<Ref<ImageAsset>> FileImageProvider::LoadAssetAsync() {
  co_return co_await ImageAsset::LoadAsync(_source, WantedOptions());
}

std::optional<Connection> FileImageProvider::TakeRoomToPlay(std::span<const uint8_t> file) const {
  // A mask is applied once, when the asset is set, so a masked picture takes no room to play.
  if (IsMasked()) return std::nullopt;
  const auto pixels =
      ImageCountPixels(file.data(), file.size(), -1, -1, ImageResizeMode::None, ImageCropArea::Full, false);
  return pixels > 0 ? PixelBudget::OfPlaying().TryTake(pixels) : std::nullopt;
}

Task<Ref<ImageAsset>> FileImageProvider::LoadStillAsync(std::vector<uint8_t> file) {
  auto options = WantedOptions();
  options.isStill = true;
  try {
    co_return co_await ImageAsset::LoadAsync(std::move(file), options);
  } catch (const InvalidDataException& error) {
    Log::Error("A moving picture cannot be read: {}", error.Message());
    // Otherwise the next load could meet the same unreadable file again.
    ImageAsset::ForgetDownload(_source);
    co_return nullptr;
  }
}

Task<> FileImageProvider::WaitForNextFrameAsync(int milliseconds, std::optional<PerformanceRequirement>& requirement) {
  // Held while frames are shown and given up while the element is hidden, which is looked at every
  // 100 milliseconds. After such a pause the next call takes it again.
  if (!requirement) requirement.emplace(PerformanceLevel::Animation);
  co_await Async::Delay(milliseconds);
  while (!IsImageDisplayed()) {
    requirement.reset();
    co_await Async::Delay(100);
  }
}

Task<Ref<ImageAsset>> BytesImageProvider::LoadAssetAsync() {
  co_return co_await ImageAsset::LoadAsync(std::exchange(_file, {}), OptionsFor(ImageSize(), _resizeMode, _cropArea));
}

Task<std::vector<uint8_t>> ReadSourceAsync(std::string source) {
  // Reading the whole file would hold up the thread of the caller.
  co_await Async::SwitchToWorkerThread();
  const auto path = ImageAsset::GetDownloadPath(source);
  if (path) co_await Module::Get<IDownloadManager>().DownloadAsync(source, *path);
  // A source without a download path is itself the path of a file.
  co_return Module::Get<IFileManager>().ReadAllBytes(path.value_or(source));
}

}  // namespace Vaziza::UI
