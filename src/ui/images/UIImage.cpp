/*
 * Turns each kind of source into a provider and binds that to the element. Addresses, bytes and
 * textures all end in Load(Ref<ImageProvider>), which drops a running search, swaps the provider
 * and passes the previous one on to the new. An address that must first be asked for is searched
 * in the background and then goes through the same path, if nothing else was wanted meanwhile. The
 * film methods look at the type of the current provider and do nothing if it does not fit.
 */
#include "ui/images/UIImage.h"

#include "content/IsFilm.h"
#include "content/ShippedPictures.h"
#include "core/Async.h"
#include "core/Log.h"
#include "net/InBackground.h"
#include "net/RemoteEnvironment.h"
#include "ui/Settings.h"
#include "ui/images/GifProvider.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/PictureProviders.h"
#include "ui/images/VideoProvider.h"
#include "ui/images/WebPProvider.h"
#include "ui/lists/SkeletonLoadingAnimator.h"

namespace Vaziza::UI {

namespace {

constexpr std::string_view ResourcesPrefix = ImageAsset::ResourcesPrefix;

std::string ExtensionOf(std::string_view source) {  // ".gif"; empty without one
  // A dot before the last slash belongs to a folder: "pics/Cat.GIF" gives ".gif", but "v1.2/cat"
  // gives the empty text.
  const size_t dot = source.rfind('.'), slash = source.find_last_of("/\\");
  if (dot == source.npos || (slash != source.npos && dot < slash)) return "";
  return ToLowerAscii(source.substr(dot));
}

// Most addresses come from servers and other users.
bool IsFileOfDevice(std::string_view source) {
  return !source.contains("://") || source.starts_with("file://") || source.starts_with("persistent://");
}

}  // namespace

// SetSource passes on the markup options as they are at that moment, so a resize mode or crop area
// set after the source only counts for the next one.
ELEMENT_CLASS(UIImage, Engine::Image, {"loading-indicator", &UIImage::SetHasLoadingIndicator},
              {"skeleton", &UIImage::SetHasSkeleton}, {"resize-mode", &UIImage::SetResizeMode},
              {"crop-area", &UIImage::SetCropArea}, {"src", &UIImage::SetSource},
              {"addressable", &UIImage::SetAddressable})

UIImage::UIImage() = default;
UIImage::~UIImage() {
  // The provider is shared and may outlive the element, so it has to let go of it here.
  if (_provider) _provider->Unbind();
}

void UIImage::SetAddressable(std::string name) {
  if (!name.empty()) SetSource(std::string(ImageAsset::AddressablesPrefix) + name);
}

void UIImage::Load(std::string source, ImageLoadOptions options) {
  if (source.empty()) return;
  if (!options.isOnDevice && IsFileOfDevice(source)) {
    Log::Warning("UIImage.Load: an address leads to a file of this device");
    return Unload();  // the picture before it is another one's
  }
  const auto extension = ExtensionOf(source);
  Ref<ImageProvider> provider;
  // The order matters: the prefixes are tested before the film check, and that before the
  // extension, so isVideo has no effect on what came with the program.
  if (source.starts_with(ResourcesPrefix)) {
    provider = std::make_shared<TextureImageProvider>(
        [name = source.substr(ResourcesPrefix.size())] {
          auto texture = ShippedPictures::Find(name);
          // Thrown when the provider looks for its texture, not from this Load.
          return texture ? texture : throw Error(fmt::format("There is no picture '{}'", name));
        },
        options.mask);
  } else if (source.starts_with(ImageAsset::AddressablesPrefix)) {
    provider = std::make_shared<FileImageProvider>(std::move(source), options);
  } else if (options.isVideo.value_or(IsFilm(source))) {
    return Load(std::make_shared<VideoProvider>(std::move(source), options));
  } else if (extension == ".gif") {
    provider = std::make_shared<GifProvider>(std::move(source), options);
  } else if (extension == ".webp" || extension.empty()) {
    provider = std::make_shared<WebPProvider>(std::move(source), options);
  } else {
    provider = std::make_shared<FileImageProvider>(std::move(source), options);
  }
  provider->OnImageLoaded = std::move(options.onLoaded);
  Load(std::move(provider));
}

void UIImage::Load(std::vector<uint8_t> file, ImageLoadOptions options) {
  auto provider = std::make_shared<BytesImageProvider>(std::move(file), options);
  provider->OnImageLoaded = std::move(options.onLoaded);
  Load(std::move(provider));
}

void UIImage::Load(Ref<Engine::Texture> texture) {
  Load(std::make_shared<TextureImageProvider>([texture = std::move(texture)] { return texture; }));
}

void UIImage::Load(Ref<ImageProvider> provider) {
  // With pictures turned off, this returns before anything is touched: the current provider and a
  // running search stay.
  if (SettingsStore::IsOpen() && Settings::DisableImageLoading.Get()) return;
  // A search that is still under way compares its context with this field, so clearing it makes
  // the late answer count for nothing.
  _sourceSearch = nullptr;
  // The previous provider is held until BindTo returns, because that gets only a plain pointer to
  // it, null the first time.
  const auto previous = std::exchange(_provider, provider);
  provider->BindTo(*this, previous.get());
}

void UIImage::Load(std::function<Task<std::string>()> findSource, ImageLoadOptions options) {
  // Held weakly, so that a long search does not keep the element alive.
  _sourceSearch = Async::Run([weak = Weak<VisualElement>(Share()), find = std::move(findSource),
                              options = std::move(options)](Ref<AsyncContext> context) -> Task<> {
    std::string source;
    co_await KeepAsking("UIImage.Load", [&]() -> Task<> {
      // Once the element is gone nothing more is asked, and the source stays empty.
      if (!weak.expired()) source = co_await find();
    });
    const auto element = weak.lock();
    auto* image = static_cast<UIImage*>(element.get());
    // Only the latest search may load: if a second one starts before the first has its answer, the
    // field holds the second's context and the first answer is dropped. The address found is still
    // checked by Load, so isOnDevice applies to it as well.
    if (image && image->_sourceSearch == context) image->Load(std::move(source), options);
  });
}

void UIImage::LoadFromCdnUrl(const std::string& url) {
  auto& environment = RemoteEnvironment::Current;
  if (environment && environment->HasContentAt(url)) Load(url);
}

void UIImage::Unload() {
  // Dropped even if there is no provider yet, or a search could bring a picture after the
  // unloading.
  _sourceSearch = nullptr;
  auto provider = std::exchange(_provider, nullptr);
  if (!provider) return;
  // The class is made from the provider's name, "image-scene" for a scene, so it must go while the
  // provider is still at hand.
  RemoveFromClassList(fmt::format("image-{}", provider->ClassName()));
  SetTintColor(Color::White());
  provider->Unbind();
  SetTexture(nullptr);
}

void UIImage::ForgetCallbacks() {
  Image::ForgetCallbacks();
  if (!_shouldDispose) return;
  Unload();
  // The animator is tested by itself because it outlives the skeleton: SetHasSkeleton(false) does
  // not reset it.
  if (_skeletonAnimator) _skeletonAnimator->StopAnimation();
}

void UIImage::SetHasLoadingIndicator(bool has) {
  if (has == (_loadingIndicator != nullptr)) return;
  if (has) {
    _loadingIndicator = Engine::Make<LoadingIndicator>();
    _loadingIndicator->Hide();
    Add(_loadingIndicator);
  } else {
    _loadingIndicator->RemoveFromHierarchy();
    _loadingIndicator = nullptr;
  }
}

void UIImage::SetHasSkeleton(bool has) {
  if (has == (_skeleton != nullptr)) return;
  if (has) {
    _skeleton = Engine::Make<Engine::VisualElement>();
    for (auto name : {std::string_view("overlay"), SkeletonLoadingAnimator::UssSkeletonAnimatableClass,
                      UssSkeletonImageContent}) {
      _skeleton->AddToClassList(name);
    }
    // Starts hidden, since ShowLoadingIndicator acts on a skeleton only when its display changes;
    // otherwise the call below would not start the animation.
    _skeleton->SetDisplay(false);
    _skeletonAnimator = std::make_unique<SkeletonLoadingAnimator>();
    Add(_skeleton);
    ShowLoadingIndicator(true);
  } else {
    ShowLoadingIndicator(false);
    _skeleton->RemoveFromHierarchy();
    _skeleton = nullptr;
  }
}

// The indicator goes first if there are both; the skeleton is then left as it is. Asking a
// skeleton for the state it is already in does not restart its animation.
void UIImage::ShowLoadingIndicator(bool show) {
  if (_loadingIndicator) {
    if (show) _loadingIndicator->Show();
    else _loadingIndicator->Hide();
  } else if (_skeleton && _skeleton->IsDisplayed() != show) {
    _skeleton->SetDisplay(show);
    if (show) _skeletonAnimator->StartAnimationOnAnimatable({_skeleton});
    else _skeletonAnimator->StopAnimation();
  }
}

// The cast of a null pointer is null, so this also holds without a provider.
GifProvider* UIImage::FindGif() const { return dynamic_cast<GifProvider*>(_provider.get()); }
VideoProvider* UIImage::FindVideo() const { return dynamic_cast<VideoProvider*>(_provider.get()); }

void UIImage::PlayGif() {
  if (auto* gif = FindGif()) gif->Play();
}
bool UIImage::IsGifPlaying() const {
  auto* gif = FindGif();
  return gif && gif->IsPlaying();
}
void UIImage::PlayVideo() {
  if (auto* video = FindVideo()) video->PlayVideo();
}
void UIImage::PauseVideo() {
  if (auto* video = FindVideo()) video->PauseVideo();
}
void UIImage::SetVideoTimestamp(double seconds) {
  if (auto* video = FindVideo()) video->SetTimestamp(seconds);
}
double UIImage::VideoTimestamp() const {
  auto* video = FindVideo();
  return video ? video->Timestamp() : 0;
}
double UIImage::VideoDuration() const {
  auto* video = FindVideo();
  return video ? video->VideoDuration() : 0;
}
bool UIImage::IsVideoPaused() const {
  auto* video = FindVideo();
  return video && video->IsPaused();
}
bool UIImage::IsVideoPlaying() const {
  auto* video = FindVideo();
  // Not just the opposite of IsVideoPaused: without a film both are false.
  return video && !video->IsPaused();
}
bool UIImage::HasAudio() const {
  auto* video = FindVideo();
  return video && video->HasAudio();
}

}  // namespace Vaziza::UI
