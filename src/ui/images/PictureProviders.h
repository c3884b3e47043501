#pragma once
#include "device/PerformanceManager.h"
#include "ui/images/ImageProvider.h"
#include "ui/images/UIImage.h"

// Still pictures from where pictures come from.
namespace Vaziza::UI {

// A texture that somebody has, or can get at once.
class TextureImageProvider final : public ImageProvider {
 public:
  using Find = std::function<Ref<Engine::Texture>()>;
  explicit TextureImageProvider(Find find, std::optional<ImageMask> mask = {})
      : ImageProvider(std::move(mask)), _find(std::move(find)) {}

 private:
  std::string_view ClassName() const override { return "resource"; }
  Ref<ImageAsset> FindAsset() override {
    auto texture = _find();
    return texture ? std::make_shared<ImageAsset>(std::move(texture)) : nullptr;
  }
  Task<Ref<ImageAsset>> LoadAssetAsync() override { co_return nullptr; }
  Find _find;
};

// Any address that ImageAsset knows.
class FileImageProvider : public ImageProvider {
 public:
  FileImageProvider(std::string source, const ImageLoadOptions& options);

 protected:
  std::string_view ClassName() const override;
  std::string ObjectName() const override { return _source; }
  Ref<ImageAsset> FindAsset() override;
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  bool IsPreloadAllowed() const override { return _allowPreload; }
  bool NeedsReloadOnRootGeometryChange() const override { return !_isAddressable; }
  ImageOptions WantedOptions() const;  // as of now

  // For those that play their frames themselves. If too much plays already, or a mask hides it, they show the first
  // frame alone.
  std::optional<Connection> TakeRoomToPlay(std::span<const uint8_t> file) const;
  Task<Ref<ImageAsset>> LoadStillAsync(std::vector<uint8_t> file);
  // And until somebody sees it. The level is held meanwhile, unless nobody does.
  Task<> WaitForNextFrameAsync(int milliseconds, std::optional<PerformanceRequirement>& requirement);

  const std::string _source;

 private:
  const bool _isAddressable, _allowPreload;
  const ImageResizeMode _resizeMode;
  const ImageCropArea _cropArea;
};

class BytesImageProvider final : public ImageProvider {
 public:
  BytesImageProvider(std::vector<uint8_t> file, const ImageLoadOptions& options)
      : _file(std::move(file)), _resizeMode(options.resizeMode), _cropArea(options.cropArea) {}

 private:
  std::string_view ClassName() const override { return "file"; }
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  std::vector<uint8_t> _file;
  ImageResizeMode _resizeMode;
  ImageCropArea _cropArea;
};

// The bytes behind a source, downloaded if need be. Goes on on a worker.
Task<std::vector<uint8_t>> ReadSourceAsync(std::string source);

}  // namespace Vaziza::UI
