/*
 * Wraps the pixel block that the native decoder returns and hands its frames to textures. Load
 * decodes, the constructor takes ownership, and ToTexture or UpdateTexture uploads through Frame.
 * An empty picture has no block, and the texture methods then upload nothing.
 */
#include "content/NativeImage.h"

#include "content/IFileManager.h"
#include "engine/graphics/Texture.h"

namespace Vaziza {

NativeImage NativeImage::Load(std::span<const uint8_t> file, std::optional<Vector2Int> maxSize,
                              ImageResizeMode resizeMode, ImageCropArea cropArea, bool allowUpscale) {
  // -1 by -1 stands for no largest size.
  auto size = maxSize.value_or(Vector2Int{-1, -1});
  auto* data = ImageLoadSized(file.data(), file.size(), size.x, size.y, resizeMode, cropArea, allowUpscale);
  if (!data) throw InvalidDataException("Invalid image data or unsupported image format");
  return NativeImage(data);
}

NativeImage::NativeImage(NativeImageData* data) : _data(data) {
  // Assigning null frees the block through Free, so a picture that is held has at least one pixel.
  if (data && (data->width < 1 || data->height < 1)) _data = nullptr;
}

std::vector<int> NativeImage::FrameDurations() const {
  if (!_data || !_data->frameDurations) return {};
  return {_data->frameDurations, _data->frameDurations + _data->frameCount};
}

std::span<const uint8_t> NativeImage::Frame(int index) const {
  auto size = static_cast<size_t>(_data->width) * _data->height * _data->bytesPerPixel;
  // Frames lie one after another: at 4 by 2 with 4 bytes per pixel each takes 32, so frame 2
  // starts at byte 64. The picture must not be empty, and the index must be below the frame count.
  return {_data->rgba + index * size, size};
}

Ref<Engine::Texture> NativeImage::ToTexture(bool onlyFirst) const {
  if (!_data) return nullptr;
  auto format = _data->bytesPerPixel == 3 ? Engine::TextureFormat::Rgb24 : Engine::TextureFormat::Rgba32;
  if (_data->frameCount > 1 && _data->frameDurations && !onlyFirst) {
    auto frames = Engine::Texture2DArray::Create(Width(), Height(), _data->frameCount, format);
    for (int i = 0; i < _data->frameCount; ++i) frames->Upload(i, Frame(i));
    return frames;
  }
  auto texture = Engine::Texture2D::Create(Width(), Height(), format);
  texture->Upload(Frame(0));
  return texture;
}

void NativeImage::UpdateTexture(Engine::Texture2D& texture) const {
  if (_data) texture.Upload(Frame(0));
}

}  // namespace Vaziza
