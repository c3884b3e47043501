#pragma once
#include "base/PassingMemory.h"
#include "native/codecs/Codecs.h"

// What the codecs share; the rest of the program sees Codecs.h.
namespace Vaziza::Codecs {

// The limit for everything that has pixels, frames included; and for pictures that move, which stay in memory.
constexpr int64_t MaxPixels = 1 << 26, MaxMovingPixels = 1 << 24;

// A picture being worked on: red, green, blue and opacity, not premultiplied, rows from the top down.
struct Picture {
  Picture() = default;
  Picture(int64_t width, int64_t height);  // not cleared; throws when there are too many pixels
  size_t SizeInBytes() const { return size_t(width) * height * 4; }
  uint8_t* Row(int y) const { return rgba.get() + size_t(y) * width * 4; }

  int width = 0, height = 0;
  std::unique_ptr<uint8_t[]> rgba;
  PassingMemory memory;
};

Picture Rescale(const Picture& picture, int width, int height);

// What the client gets: owns the memory that the record points to.
class Image : public NativeImageData {
 public:
  Image(int width, int height, int frameCount = 1);
  void SetFrame(int index, const Picture& picture, int left = 0, int top = 0);  // the part of its size at that place
  void SetDuration(int frame, int milliseconds);
  uint8_t* Row(int y) const { return _pixels.get() + size_t(y) * width * 4; }  // of the first frame, as they lie

 private:
  std::unique_ptr<uint8_t[]> _pixels;
  std::vector<int32_t> _durations;
};

// Reads the frames of one file.
class PictureReader {
 public:
  static std::unique_ptr<PictureReader> Open(std::span<const uint8_t> file);  // throws for what is no picture
  virtual ~PictureReader() = default;

  // The next frame, which stays until the call after this one. It may be smaller than the file's, if that is faster,
  // but no smaller than the size wanted.
  virtual const Picture& Next(int wantedWidth, int wantedHeight) = 0;

  int width = 0, height = 0, frameCount = 1;
  int duration = 0;  // of the last frame read, in milliseconds
};

std::unique_ptr<PictureReader> OpenPng(std::span<const uint8_t> file);
std::unique_ptr<PictureReader> OpenJpeg(std::span<const uint8_t> file);
std::unique_ptr<PictureReader> OpenWebP(std::span<const uint8_t> file);
std::unique_ptr<PictureReader> OpenGif(std::span<const uint8_t> file);

// No exception crosses the C interface.
template <class F>
auto OrNull(F&& make) -> decltype(make()) {
  try {
    return make();
  } catch (...) {
    return {};
  }
}

}  // namespace Vaziza::Codecs
