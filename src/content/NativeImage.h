#pragma once
#include "native/codecs/Codecs.h"

namespace Vaziza {

namespace Engine {
class Texture;
class Texture2D;
}

// A decoded picture, with one frame or several, on its way to a texture. Any thread may make one.
class NativeImage {
 public:
  // Throws for what is no picture. Without a largest size it keeps its own.
  static NativeImage Load(std::span<const uint8_t> file, std::optional<Vector2Int> maxSize = {},
                          ImageResizeMode resizeMode = ImageResizeMode::None,
                          ImageCropArea cropArea = ImageCropArea::Full, bool allowUpscale = true);

  NativeImage() = default;  // empty
  explicit NativeImage(NativeImageData* data);  // takes it over; without pixels it counts as empty

  bool IsCreated() const { return _data != nullptr; }
  int Width() const { return _data ? _data->width : 0; }
  int Height() const { return _data ? _data->height : 0; }
  Vector2Int Offset() const { return _data ? Vector2Int{_data->offsetX, _data->offsetY} : Vector2Int{}; }
  std::vector<int> FrameDurations() const;  // in milliseconds; none for a still picture
  std::span<const uint8_t> Frame(int index) const;  // its rows, the bottom one first

  // A Texture2DArray if there are several frames with their durations, otherwise a Texture2D; none if this is empty.
  Ref<Engine::Texture> ToTexture(bool onlyFirst = false) const;
  void UpdateTexture(Engine::Texture2D& texture) const;  // of this size and format, with the first frame

 private:
  struct Free {
    void operator()(NativeImageData* data) const { ImageFree(data); }
  };
  std::unique_ptr<NativeImageData, Free> _data;
};

}  // namespace Vaziza
