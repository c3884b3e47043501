/*
 * Turns an address or the bytes of a file into a texture that the interface can show. Bytes are
 * fetched and decoded on a worker, then the texture is made on the main thread; shipped pictures
 * skip the decoding. Loads by address go through the asset manager under a hash of address and
 * options. A moving picture keeps its frames in a texture array and draws the current one into a
 * render texture, which is what `Texture` hands out.
 */
#include "content/ImageAsset.h"

#include "content/IAssetManager.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "content/IVirtualScene.h"
#include "content/Images.h"
#include "content/NativeImage.h"
#include "content/PixelBudget.h"
#include "content/ShippedPictures.h"
#include "core/Async.h"
#include "core/HashBuilder.h"
#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza {

namespace {

std::unique_ptr<ImageAsset> Show(const NativeImage& image, bool isStill) {
  auto texture = image.ToTexture(isStill);
  if (auto frames = std::dynamic_pointer_cast<Engine::Texture2DArray>(texture)) {
    return std::make_unique<ImageAsset>(frames, image.FrameDurations());
  }
  return std::make_unique<ImageAsset>(texture);
}

Task<std::unique_ptr<ImageAsset>> Decode(std::vector<uint8_t> file, ImageOptions options) {
  co_await Async::SwitchToWorkerThread();
  NativeImage image;
  {
    auto size = options.size.value_or(Vector2Int{-1, -1});
    // Takes its share of the pixel budget before decoding, so that many large pictures at once
    // wait instead of filling the memory. The share is held until this block ends; the image is
    // declared outside and outlives it.
    auto room = co_await PixelBudget::OfDecoding().Take(ImageCountPixels(
        file.data(), file.size(), size.x, size.y, options.resizeMode, options.cropArea, options.allowUpscale));
    image = NativeImage::Load(file, options.size, options.resizeMode, options.cropArea, options.allowUpscale);
  }
  co_await Async::SwitchToMainThread();
  Async::ThrowIfCancelled();
  co_return Show(image, options.isStill);
}

Task<std::unique_ptr<ImageAsset>> LoadShipped(std::string name) {
  auto texture = co_await ShippedPictures::FindAsync(name);
  if (!texture) throw AssetNotFoundException(AssetType::Image, name);
  Async::ThrowIfCancelled();
  co_return std::make_unique<ImageAsset>(texture);
}

Task<std::unique_ptr<ImageAsset>> Load(std::string url, ImageOptions options) {
  if (url.starts_with(ImageAsset::AddressablesPrefix)) {
    co_return co_await LoadShipped(url.substr(ImageAsset::AddressablesPrefix.size()));
  }
  co_await Async::SwitchToWorkerThread();
  auto path = ImageAsset::GetDownloadPath(url);
  if (path) co_await Module::Get<IDownloadManager>().DownloadAsync(url, *path);
  try {
    co_return co_await Decode(Module::Get<IFileManager>().ReadAllBytes(path.value_or(url)), options);
  } catch (const InvalidDataException&) {
    // A file that is already there counts as downloaded, so a damaged one would be read again at
    // each attempt unless it is deleted. For an address that is not on the web this does nothing.
    ImageAsset::ForgetDownload(url);
    throw;
  }
}

// Counts four bytes a pixel, whatever the format: 256 by 256 makes 262144.
int64_t SizeInBytes(const Engine::Texture& texture) { return int64_t{4} * texture.Width() * texture.Height(); }

}  // namespace

Task<Ref<ImageAsset>> ImageAsset::LoadAsync(std::string url, ImageOptions options) {
  auto address = GetImageCacheId(url, options).ToString();
  return Module::Get<IAssetManager>().LoadAssetAsync<ImageAsset>(address, [=] { return Load(url, options); });
}

Task<Ref<ImageAsset>> ImageAsset::LoadAsync(std::vector<uint8_t> file, ImageOptions options) {
  auto image = co_await Decode(std::move(file), options);
  co_return Module::Get<IAssetManager>().AddAsset(std::move(image));
}

// Each option is part of the hash, because it can change the resulting picture. One that is left
// out would let a request get the picture of another.
ObjectId ImageAsset::GetImageCacheId(std::string_view url, const ImageOptions& options) {
  auto size = options.size.value_or(Vector2Int{});
  return ObjectId::FromHash(HashBuilder()
                                .AddString(url)
                                .AddInt(size.x)
                                .AddInt(size.y)
                                .AddInt(static_cast<int32_t>(options.resizeMode))
                                .AddInt(static_cast<int32_t>(options.cropArea))
                                .AddBool(options.allowUpscale)
                                .AddBool(options.isStill)
                                .ToHash());
}

std::optional<std::string> ImageAsset::GetDownloadPath(std::string_view url) {
  if (!url.starts_with("http://") && !url.starts_with("https://")) return std::nullopt;
  return DownloadPathOf(url);
}

void ImageAsset::ForgetDownload(std::string_view url) {
  if (auto path = GetDownloadPath(url)) Module::Get<IFileManager>().Delete(*path);
}

struct ImageAsset::Animation {
  Ref<Engine::RenderTexture> picture;
  Engine::Material material;
  std::vector<int> durations;
  size_t frame = 0;
  double end = 0;

  void Draw() {
    static const Engine::PropertyId Frame("_Frame");
    material.SetInt(Frame, static_cast<int>(frame));
    Engine::TargetScope target(picture);
    Engine::GraphicsDevice::Current().Fill(material);
  }
};

ImageAsset::ImageAsset(Ref<Engine::Texture> texture) : _texture(std::move(texture)) {
  if (!_texture) throw Error("A picture needs a texture");
  EstimatedSizeInBytes = SizeInBytes(*_texture);
}

ImageAsset::ImageAsset(Ref<Engine::Texture2DArray> frames, std::vector<int> durations) {
  auto picture = Engine::RenderTexture::Create(frames->Width(), frames->Height(), false, frames->Format());
  // Counts the target and all layers: ten frames of 256 by 256 make 11 * 262144 = 2883584 bytes.
  EstimatedSizeInBytes = SizeInBytes(*picture) * (1 + frames->Layers());
  _texture = picture;
  static const Engine::PropertyId Frames("_Frames");
  _animation = std::make_unique<Animation>(std::move(picture), Images::AnimatedImageMaterial(), std::move(durations));
  _animation->material.SetTexture(Frames, std::move(frames));
  // Draws the first frame now, so that the texture has content before anybody calls `Move`.
  _animation->Draw();
}

// Needs a moving picture, so ask `IsMoving` first. The first call finds `end` at 0: it keeps frame
// 0 and starts its time. With durations of 100 and 50 ms, a call at 10.0 s sets the end to 10.1,
// one at 10.05 returns false, and one at 10.12 shows frame 1 until 10.17. Late calls advance by
// one frame and skip none.
bool ImageAsset::Move() {
  double now = Clock::Current().Seconds();
  auto& moving = *_animation;
  if (now < moving.end) return false;
  if (moving.end > 0) moving.frame = (moving.frame + 1) % moving.durations.size();
  moving.end = now + moving.durations[moving.frame] / 1000.0;
  moving.Draw();
  return true;
}

ImageAsset::ImageAsset(std::unique_ptr<IVirtualScene> scene) : _scene(std::move(scene)) {}
// Defined here because the header only declares `Animation` and `IVirtualScene`, and their owners
// need the whole types to delete them.
ImageAsset::~ImageAsset() = default;

Ref<ImageAsset> ImageAsset::CreateInstance(Ref<Engine::Texture> texture) {
  return Module::Get<IAssetManager>().AddAsset(std::make_unique<ImageAsset>(std::move(texture)));
}

Ref<ImageAsset> ImageAsset::CreateInstance(std::unique_ptr<IVirtualScene> scene, bool animated) {
  if (animated) return Module::Get<IAssetManager>().AddAsset(std::make_unique<ImageAsset>(std::move(scene)));
  // A still needs the scene only for this one drawing: the scene goes when this returns, while the
  // asset holds on to the texture. A scene without a size has no texture, and the constructor
  // throws.
  scene->Render();
  return CreateInstance(scene->RenderTexture());
}

Ref<Engine::Texture> ImageAsset::Texture() const { return _scene ? _scene->RenderTexture() : _texture; }

}  // namespace Vaziza
