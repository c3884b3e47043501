#pragma once
#include "content/ImageAsset.h"
#include "content/ImageMask.h"
#include "core/Timers.h"

namespace Vaziza {

class AsyncContext;

namespace Engine {
class RenderTexture;
}

namespace UI {

class UIImage;

// Gets one picture for one element: when the element is on the screen and has a size, and again when that is needed or
// there was no connection.
// UIImage::Load binds it. Kinds of pictures derive from it:
//
//   class CrewFlagImageProvider final : public ImageProvider {
//     std::string_view ClassName() const override { return "crewflag"; }
//     Task<Ref<ImageAsset>> LoadAssetAsync() override { return _crews.CreateImageAsync(_flag); }
//   };
class ImageProvider : public std::enable_shared_from_this<ImageProvider> {
 public:
  explicit ImageProvider(std::optional<ImageMask> mask = {}) : _mask(mask) {}
  virtual ~ImageProvider() = default;
  ImageProvider(const ImageProvider&) = delete;

  std::function<void()> OnImageLoaded;  // a frame after the picture is there

  bool IsLoaded() const { return _asset != nullptr; }
  const Ref<ImageAsset>& Asset() const { return _asset; }
  Ref<UIImage> Image() const { return _image.lock(); }  // none once it shows something else
  std::optional<Vector2Int> ImageSize() const;          // in pixels; none before the layout; the last one while hidden

  void Reload();

 protected:
  // The element has the class "image-" and this name while it shows the picture.
  virtual std::string_view ClassName() const { return {}; }
  virtual std::string ObjectName() const { return {}; }  // of the texture
  virtual Ref<ImageAsset> FindAsset() { return nullptr; }  // if it is there already
  // This object lives until the task has ended; its element may show something else by then.
  virtual Task<Ref<ImageAsset>> LoadAssetAsync() = 0;
  virtual bool IsPreloadAllowed() const { return false; }  // before the element is displayed
  virtual bool IsImageDisplayed() const;
  bool IsMasked() const { return _mask.has_value(); }  // an outline does not move
  virtual bool NeedsReloadOnRootGeometryChange() const { return false; }
  virtual void OnUnbind() {}  // the last call: playback stops

 private:
  friend class UIImage;
  void BindTo(UIImage& image, ImageProvider* previous);
  void Unbind();
  void LoadOnceDisplayed();
  void LoadOnceConnected();
  void LoadIfDisplayed();
  Task<> LoadAsync(Ref<AsyncContext> context);
  void SetAsset(Ref<ImageAsset> asset);
  void Show();

  const std::optional<ImageMask> _mask;
  Weak<UIImage> _image;
  std::optional<Vector2Int> _size;  // when the loading began
  Ref<ImageAsset> _asset;
  Ref<Engine::RenderTexture> _masked;  // the picture behind its mask
  Ref<AsyncContext> _load, _loaded;
  Connection _waiting, _indicator, _counted, _listening, _moving;
  std::array<Connection, 2> _connecting;
  std::unique_ptr<CallsDebouncer> _rootChange;
};

}  // namespace UI

}  // namespace Vaziza
