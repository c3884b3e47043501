#pragma once
#include "content/ImageMask.h"
#include "engine/ui/Image.h"
#include "native/codecs/Codecs.h"

namespace Vaziza {

class AsyncContext;
class IVirtualScene;

namespace UI {

class GifProvider;
class ImageProvider;
class LoadingIndicator;
class SkeletonLoadingAnimator;
class VideoProvider;

struct ImageLoadOptions {
  ImageResizeMode resizeMode = ImageResizeMode::ScaleToFit;
  ImageCropArea cropArea = ImageCropArea::Center;
  std::optional<ImageMask> mask = {};
  std::function<void()> onLoaded = {};
  bool allowPreload = false;  // a file is read before the element is displayed
  bool isOnDevice = false;    // a file that the user picked: addresses from elsewhere never lead to those

  bool gifLooping = true;  // otherwise it is shown three times
  std::function<void()> onGifFinished = {};

  std::optional<bool> isVideo = {};  // if the address does not tell
  bool videoLooping = false;
  double timestamp = 0;  // seconds into the video
  bool autoPlay = true;
  std::function<void()> onVideoFinished = {};
};

// Shows a picture, film or anything that can be drawn, wherever it comes from:
//
//   _photo->Load(post.ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
//   _icon->Load("addressables://Gold");
//
// The one before stays until the new one is there. Pictures are loaded once the element is on the screen, in its size.
// Those of users, items and rooms: ui/images/.
class UIImage : public Engine::Image {
  ELEMENT(UIImage)

 public:
  static constexpr std::string_view UssSkeletonImageContent = "skeleton-image__content";

  UIImage();
  ~UIImage() override;

  // A web address, a virtual path into the cache or what is built in, "resources://NAME" or "addressables://NAME" for
  // what came with the program. Nothing happens for the empty text.
  void Load(std::string source, ImageLoadOptions options = {});
  void Load(std::vector<uint8_t> file, ImageLoadOptions options = {});
  void Load(Ref<Engine::Texture> texture);
  void Load(Ref<ImageProvider> provider);
  // An address that has to be asked for; none is the empty text. It is not used once something else is wanted.
  void Load(std::function<Task<std::string>()> findSource, ImageLoadOptions options = {});
  void LoadFromCdnUrl(const std::string& url);  // nothing for other places than the content servers
  void Unload();
  const Ref<ImageProvider>& Provider() const { return _provider; }

  // What is seen while a picture takes long: one of these. At first there is none.
  void SetHasLoadingIndicator(bool has);
  void SetHasSkeleton(bool has);
  void ShowLoadingIndicator(bool show);
  // Otherwise the picture stays when the element is disposed: its owner unloads it.
  void SetShouldDispose(bool shouldDispose) { _shouldDispose = shouldDispose; }
  void ForgetCallbacks() override;

  // --- Films. Without one nothing happens, and the answers are false and 0.

  void PlayGif();  // from where it stopped
  bool IsGifPlaying() const;
  bool IsDisplayingVideo() const { return FindVideo() != nullptr; }
  void PlayVideo();
  void PauseVideo();
  void SetVideoTimestamp(double seconds);
  double VideoTimestamp() const;
  double VideoDuration() const;
  bool IsVideoPaused() const;
  bool IsVideoPlaying() const;
  bool HasAudio() const;

  // --- In markup

  void SetSource(std::string source) { Load(std::move(source), _markupOptions); }
  void SetAddressable(std::string name);
  void SetResizeMode(ImageResizeMode mode) { _markupOptions.resizeMode = mode; }
  void SetCropArea(ImageCropArea area) { _markupOptions.cropArea = area; }

 private:
  GifProvider* FindGif() const;
  VideoProvider* FindVideo() const;

  Ref<ImageProvider> _provider;
  Ref<AsyncContext> _sourceSearch;
  Ref<LoadingIndicator> _loadingIndicator;
  Ref<Engine::VisualElement> _skeleton;
  std::unique_ptr<SkeletonLoadingAnimator> _skeletonAnimator;
  ImageLoadOptions _markupOptions{.resizeMode = ImageResizeMode::None};
  bool _shouldDispose = true;
};

}  // namespace UI

}  // namespace Vaziza
