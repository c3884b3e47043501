/*
 * Turns picture files into pixels of the size and part that the client asks for, and halves,
 * premultiplies and encodes pixels. PictureReader::Open chooses the decoder, FitInto works out the
 * scaled size and the crop, ReadSized brings a frame to that size, and Image::SetFrame copies the
 * crop out of it. ImageCountPixels does the same arithmetic without reading a frame, so it has to
 * stay in step with ImageLoadSized.
 */
#include <webp/encode.h>

#include "native/codecs/Picture.h"

namespace Vaziza {

using namespace Codecs;

namespace {

constexpr float Quality = 85;  // of lossy encoding, up to 100

struct Fit {
  int width, height;  // of the whole picture once it is scaled
  RectInt crop;       // what remains of that
};

// A picture of 400 x 200 with maxima of 100 x 100 has the ratios 0.25 and 0.5. ScaleToFit makes it
// 100 x 50; ScaleToFill makes it 200 x 100, of which a crop to the middle keeps 100 x 100 from x =
// 50.
Fit FitInto(const PictureReader& file, int maxWidth, int maxHeight, ImageResizeMode mode, ImageCropArea area,
            bool allowUpscale) {
  double byWidth = double(maxWidth) / file.width, byHeight = double(maxHeight) / file.height;
  if (maxWidth < 1) byWidth = byHeight;  // a side without a maximum follows the other
  if (maxHeight < 1) byHeight = byWidth;
  double scale = 1;
  if (maxWidth > 0 || maxHeight > 0) {
    switch (mode) {
      case ImageResizeMode::None: break;
      case ImageResizeMode::ScaleToFit: scale = std::min(byWidth, byHeight); break;
      case ImageResizeMode::ScaleToFitHeight: scale = byHeight; break;
      case ImageResizeMode::ScaleToFitWidth: scale = byWidth; break;
      case ImageResizeMode::ScaleToFill: scale = std::max(byWidth, byHeight); break;
    }
  }
  if (!allowUpscale) scale = std::min(scale, 1.0);
  // Each side keeps at least one pixel: 1000 x 1 at a tenth becomes 100 x 1.
  Fit fit{std::max(1, SaturateRounded<int>(file.width * scale)),
          std::max(1, SaturateRounded<int>(file.height * scale)),
          {}};
  fit.crop = {0, 0, fit.width, fit.height};
  if (mode == ImageResizeMode::None || area == ImageCropArea::Full) return fit;

  auto isOneOf = [&](auto... areas) { return ((area == areas) || ...); };
  using enum ImageCropArea;
  if (maxWidth > 0) fit.crop.width = std::min(fit.width, maxWidth);
  if (maxHeight > 0) fit.crop.height = std::min(fit.height, maxHeight);
  // The crop is no larger than the scaled picture, so both offsets are zero or more. Areas that
  // name no side of an axis get the middle of it.
  int right = fit.width - fit.crop.width, bottom = fit.height - fit.crop.height;
  fit.crop.x = isOneOf(Left, TopLeft, BottomLeft) ? 0 : isOneOf(Right, TopRight, BottomRight) ? right : right / 2;
  fit.crop.y = isOneOf(Top, TopLeft, TopRight) ? 0 : isOneOf(Bottom, BottomLeft, BottomRight) ? bottom : bottom / 2;
  return fit;
}

// A file with too many frames is treated as a still of its first one. At 1000 x 1000 pixels up to
// 16 frames may move. Dividing instead of multiplying keeps a huge frame count from overflowing.
bool Moves(const PictureReader& file) {
  const int64_t pixels = int64_t(file.width) * file.height;
  if (file.frameCount > 1 && pixels > MaxMovingPixels) throw Error("A moving picture is too large");
  return file.frameCount > 1 && file.frameCount <= MaxMovingPixels / pixels;
}

// The result lies either in the reader or in the buffer, so it is good until the next call with
// the same two.
const Picture& ReadSized(PictureReader& file, int width, int height, Picture& buffer) {
  const Picture& frame = file.Next(width, height);
  if (frame.width == width && frame.height == height) return frame;
  return buffer = Rescale(frame, width, height);
}

}  // namespace

NativeImageData* ImageLoadSized(const uint8_t* bytes, size_t length, int32_t maxWidth, int32_t maxHeight,
                                ImageResizeMode resizeMode, ImageCropArea cropArea, bool allowUpscale) {
  return OrNull([&]() -> NativeImageData* {
    auto file = PictureReader::Open({bytes, length});
    bool moves = Moves(*file);
    // Moving pictures aren't enlarged: Moves has checked the memory for their frames at the size
    // of the file.
    Fit fit = FitInto(*file, maxWidth, maxHeight, resizeMode, cropArea, allowUpscale && !moves);
    auto image = std::make_unique<Image>(fit.crop.width, fit.crop.height, moves ? file->frameCount : 1);
    Picture buffer;
    for (int i = 0; i < image->frameCount; ++i) {
      image->SetFrame(i, ReadSized(*file, fit.width, fit.height, buffer), fit.crop.x, fit.crop.y);
      if (moves) image->SetDuration(i, file->duration);
    }
    return image.release();
  });
}

// The larger of the areas before and after scaling, whatever the crop leaves of it; zero for a
// file that can't be opened.
int64_t ImageCountPixels(const uint8_t* bytes, size_t length, int32_t maxWidth, int32_t maxHeight,
                         ImageResizeMode resizeMode, ImageCropArea cropArea, bool allowUpscale) {
  return OrNull([&] {
    auto file = PictureReader::Open({bytes, length});
    Fit fit = FitInto(*file, maxWidth, maxHeight, resizeMode, cropArea, allowUpscale && !Moves(*file));
    return std::max(int64_t(file->width) * file->height, int64_t(fit.width) * fit.height);
  });
}

// The cast matters, because the pixels are released by the destructor of Image and not by the
// plain record.
void ImageFree(NativeImageData* image) { delete static_cast<Image*>(image); }

// Averages two by two pixels and expects room in half for both halved sides, each at least 1.
// Opacity is averaged like the colours, so the colour of a transparent pixel counts in full unless
// ImagePremultiply ran before.
void ImageHalve(const uint8_t* rgba, int32_t width, int32_t height, uint8_t* half) {
  constexpr size_t Bytes = 4;
  const int halfWidth = std::max(width / 2, 1), halfHeight = std::max(height / 2, 1);
  // Of the two pixels nearest to the middle. Where a length is odd, one is left out halfway.
  auto first = [](int index, int from, int to) { return (int64_t(index * 2 + 1) * from + to) / (to * 2) - 1; };
  // Byte offsets, the same for every row. A width of 5 gives the pixels 0 and 3: the pairs are 0
  // with 1 and 3 with 4, and 2 is left out.
  std::vector<size_t> columns(halfWidth);
  for (int x = 0; x < halfWidth; ++x) columns[x] = first(x, width, halfWidth) * Bytes;
  // With a single column or row, the pixel is averaged with itself instead of one outside the
  // picture.
  const size_t right = width > 1 ? Bytes : 0, below = height > 1 ? width * Bytes : 0;
  for (int y = 0; y < halfHeight; ++y) {
    const uint8_t* row = rgba + first(y, height, halfHeight) * width * Bytes;
    for (size_t column : columns) {
      const uint8_t* from = row + column;
      for (size_t i = 0; i < Bytes; ++i) {
        half[i] = (from[i] + from[i + right] + from[i + below] + from[i + below + right] + 2) / 4;
      }
      half += Bytes;
    }
  }
}

// Adding 127 rounds to the nearest: 101 at an opacity of 128 becomes 51, not 50. A second run over
// the same pixels would darken them again.
void ImagePremultiply(uint8_t* rgba, size_t length) {
  for (uint8_t* pixel = rgba; pixel != rgba + length / 4 * 4; pixel += 4) {
    const int alpha = pixel[3];
    if (alpha == 255) continue;
    for (int i = 0; i < 3; ++i) pixel[i] = uint8_t((pixel[i] * alpha + 127) / 255);
  }
}

EncodedImage* EncodeImage(const uint8_t* bytes, size_t length, int32_t maxSize, ImageEncoding encoding) {
  return OrNull([&]() -> EncodedImage* {
    if (encoding != ImageEncoding::WebP) return nullptr;
    // WebP can't store longer sides. Zero or less asks for no other limit.
    maxSize = maxSize > 0 ? std::min(maxSize, WEBP_MAX_DIMENSION) : WEBP_MAX_DIMENSION;
    auto file = PictureReader::Open({bytes, length});
    Fit fit = FitInto(*file, maxSize, maxSize, ImageResizeMode::ScaleToFit, ImageCropArea::Full, false);
    Picture buffer;
    const Picture& picture = ReadSized(*file, fit.width, fit.height, buffer);
    uint8_t* data = nullptr;
    size_t size = WebPEncodeRGBA(picture.rgba.get(), picture.width, picture.height, picture.width * 4, Quality, &data);
    // A size of zero means that encoding failed. Otherwise the record takes over the memory of
    // libwebp, which EncodeFree has to return with WebPFree.
    return size ? new EncodedImage{uint32_t(size), data, encoding} : nullptr;
  });
}

void EncodeFree(EncodedImage* image) {
  if (image) WebPFree(const_cast<uint8_t*>(image->data));
  delete image;
}

}  // namespace Vaziza
