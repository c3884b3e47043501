/*
 * Holds what the decoders have in common: pixel memory under one limit, scaling by way of libwebp,
 * and the choice of a decoder by the first bytes of a file. A Picture has its rows from the top
 * down, while Image stores them from the bottom up, and SetFrame turns them over on the way.
 */
#include "native/codecs/Picture.h"

#include <webp/encode.h>

namespace Vaziza::Codecs {

namespace {

// Each number is compared with the limit of 2^26 before it is multiplied, so no product exceeds
// 2^52 and overflows.
size_t CheckedSize(int64_t width, int64_t height, int64_t frameCount = 1) {
  if (width < 1 || height < 1 || frameCount < 1 || width > MaxPixels || height > MaxPixels || frameCount > MaxPixels ||
      width * height > MaxPixels || width * height * frameCount > MaxPixels) {
    throw Error(fmt::format("A picture of {} x {} pixels and {} frames", width, height, frameCount));
  }
  return size_t(width * height * frameCount) * 4;
}

}  // namespace

Picture::Picture(int64_t width, int64_t height)
    : width(int(width)),
      height(int(height)),
      rgba(std::make_unique_for_overwrite<uint8_t[]>(CheckedSize(width, height))),
      memory(SizeInBytes()) {}

Picture Rescale(const Picture& picture, int width, int height) {
  Picture scaled(width, height);
  WebPPicture work;
  if (!WebPPictureInit(&work)) throw Error("Another version of libwebp");
  std::unique_ptr<WebPPicture, decltype(&WebPPictureFree)> free(&work, WebPPictureFree);
  const PassingMemory copy(picture.SizeInBytes());
  // Otherwise libwebp would import the pixels as YUV and lose some of their colour.
  work.use_argb = 1;
  work.width = picture.width;
  work.height = picture.height;
  if (!WebPPictureImportRGBA(&work, picture.rgba.get(), picture.width * 4) ||
      !WebPPictureRescale(&work, width, height)) {
    throw Error("Unable to rescale a picture");
  }
  for (int y = 0; y < height; ++y) {
    // The stride counts pixels, not bytes. Each pixel is one number with the opacity on top:
    // 0x80FF0000 becomes 255, 0, 0, 128.
    const uint32_t* argb = work.argb + size_t(y) * work.argb_stride;
    uint8_t* out = scaled.Row(y);
    for (int x = 0; x < width; ++x, out += 4) {
      out[0] = uint8_t(argb[x] >> 16);
      out[1] = uint8_t(argb[x] >> 8);
      out[2] = uint8_t(argb[x]);
      out[3] = uint8_t(argb[x] >> 24);
    }
  }
  return scaled;
}

Image::Image(int width, int height, int frameCount)
    : NativeImageData{width, height, 0, 0, 4, frameCount, nullptr, nullptr},
      _pixels(std::make_unique_for_overwrite<uint8_t[]>(CheckedSize(width, height, frameCount))) {
  rgba = _pixels.get();
}

void Image::SetFrame(int index, const Picture& picture, int left, int top) {
  size_t line = size_t(width) * 4;
  // Starts behind the end of the frame and steps back a line before each copy, so the top row
  // lands last in memory. The picture must reach as far as left + width and top + height.
  uint8_t* out = _pixels.get() + line * height * (index + 1);
  for (int y = 0; y < height; ++y) std::memcpy(out -= line, picture.Row(top + y) + left * 4, line);
}

void Image::SetDuration(int frame, int milliseconds) {
  // Makes room for all frames at the first call, with zeros for those not set yet.
  _durations.resize(frameCount);
  _durations[frame] = milliseconds;
  frameDurations = _durations.data();
}

std::unique_ptr<PictureReader> PictureReader::Open(std::span<const uint8_t> file) {
  std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  if (text.starts_with("\x89PNG")) return OpenPng(file);
  if (text.starts_with("\xFF\xD8")) return OpenJpeg(file);
  if (text.starts_with("GIF8")) return OpenGif(file);
  if (text.starts_with("RIFF")) return OpenWebP(file);
  throw Error("Unknown picture format");
}

}  // namespace Vaziza::Codecs
