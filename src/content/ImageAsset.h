#pragma once
#include "content/Asset.h"
#include "native/codecs/Codecs.h"

namespace Vaziza {

class IVirtualScene;

namespace Engine {
class Texture;
class Texture2DArray;
}

// How a picture is wanted: in pixels of the element that shows it, or in its own size.
struct ImageOptions {
  std::optional<Vector2Int> size{};
  ImageResizeMode resizeMode = ImageResizeMode::ScaleToFit;
  ImageCropArea cropArea = ImageCropArea::Center;
  bool allowUpscale = true;
  bool isStill = false;  // of a moving picture the first frame alone
};

// One picture of the interface: still, moving, or what a scene shows right now. Made on the main thread.
class ImageAsset final : public Asset {
 public:
  static constexpr AssetAttribute Attribute{AssetType::Image};
  static constexpr std::string_view ResourcesPrefix = "resources://", AddressablesPrefix = "addressables://";

  // From the web, a virtual path, or "addressables://NAME" for a picture that came with the program. The same picture
  // wanted in the same way is loaded once, and kept for a while after its last use.
  static Task<Ref<ImageAsset>> LoadAsync(std::string url, ImageOptions options = {});
  static Task<Ref<ImageAsset>> LoadAsync(std::vector<uint8_t> file, ImageOptions options = {});
  static ObjectId GetImageCacheId(std::string_view url, const ImageOptions& options);  // its text is the address
  static std::optional<std::string> GetDownloadPath(std::string_view url);             // none unless it is on the web
  static void ForgetDownload(std::string_view url);  // it cannot be read: the next attempt loads it anew

  // For those who share it by themselves. Everybody else adds it to the asset manager, or uses CreateInstance.
  explicit ImageAsset(Ref<Engine::Texture> texture);
  ImageAsset(Ref<Engine::Texture2DArray> frames, std::vector<int> durations);  // in milliseconds
  explicit ImageAsset(std::unique_ptr<IVirtualScene> scene);
  ~ImageAsset() override;

  static Ref<ImageAsset> CreateInstance(Ref<Engine::Texture> texture);
  // What the scene shows now, or whatever it will show as long as there is this picture.
  static Ref<ImageAsset> CreateInstance(std::unique_ptr<IVirtualScene> scene, bool animated = false);

  Ref<Engine::Texture> Texture() const;
  IVirtualScene* Scene() const { return _scene.get(); }

  // Several frames, one after another. Whoever shows them asks in each frame of the program for the one whose time it
  // is; true if that is another one than before. Nothing is drawn for pictures that nobody sees.
  bool IsMoving() const { return _animation != nullptr; }
  bool Move();

 private:
  struct Animation;
  Ref<Engine::Texture> _texture;
  std::unique_ptr<IVirtualScene> _scene;
  std::unique_ptr<Animation> _animation;
};

}  // namespace Vaziza
