#include "native/codecs/Canvas.h"

namespace Vaziza::Codecs {

namespace {

// Textures are filtered, and filtering mixes in the colour of transparent pixels: those at an edge take that of their
// neighbours, or art would get a dark rim.
void SpreadColors(const Image& picture) {
  const auto isSeen = [](const uint8_t* pixel) { return pixel[3] != 0; };
  std::vector<uint8_t> edges(size_t(picture.width) + 2);  // columns beside something in this row or the two next to it
  for (int y = 0; y < picture.height; ++y) {
    const int top = std::max(0, y - 1), bottom = std::min(picture.height - 1, y + 1);
    std::ranges::fill(edges, false);
    auto* beside = edges.data();
    for (int nearY = top; nearY <= bottom; ++nearY) {
      const auto* near = picture.Row(nearY);
      for (int x = 0; x < picture.width; ++x, near += 4) {
        if (isSeen(near)) beside[x] = beside[x + 1] = beside[x + 2] = true;
      }
    }
    auto* pixel = picture.Row(y);
    for (int x = 0; x < picture.width; ++x, pixel += 4) {
      if (isSeen(pixel) || !beside[x + 1]) continue;
      int sum[3] = {}, count = 0;
      for (int nearY = top; nearY <= bottom; ++nearY) {
        for (int nearX = std::max(0, x - 1); nearX <= std::min(picture.width - 1, x + 1); ++nearX) {
          const uint8_t* near = picture.Row(nearY) + nearX * 4;
          if (!isSeen(near)) continue;
          for (int i = 0; i < 3; ++i) sum[i] += near[i];
          ++count;
        }
      }
      for (int i = 0; i < 3; ++i) pixel[i] = uint8_t(sum[i] / count);
    }
  }
}

}  // namespace

Canvas::Canvas(int width, int height, cairo_format_t format) : _width(width), _height(height) {
  if (width < 1 || height < 1 || int64_t(width) * height > MaxPixels)
    throw Error("Unable to draw a picture of that size");
  _surface.reset(cairo_image_surface_create(format, width, height));
  // The system hands out memory as pages of zeros that may only be read. Drawing reads before it writes: without this,
  // each page would come twice, and the second time stop all other threads.
  if (auto* pixels = cairo_image_surface_get_data(_surface.get())) {
    std::memset(pixels, 0, size_t(cairo_image_surface_get_stride(_surface.get())) * height);
  }
  _cairo.reset(cairo_create(_surface.get()));
  if (cairo_status(_cairo.get()) != CAIRO_STATUS_SUCCESS)
    throw Error(cairo_status_to_string(cairo_status(_cairo.get())));
}

NativeImageData* Canvas::ToImage(Rows rows, bool premultiplied) const {
  cairo_surface_flush(_surface.get());
  const uint8_t* data = cairo_image_surface_get_data(_surface.get());
  int stride = cairo_image_surface_get_stride(_surface.get());
  auto image = std::make_unique<Image>(_width, _height);
  for (int y = 0; y < _height; ++y) {
    auto argb = reinterpret_cast<const uint32_t*>(data + size_t(y) * stride);
    uint8_t* out = image->Row(rows == Rows::TopFirst ? y : _height - 1 - y);
    std::memset(out, 0, size_t(_width) * 4);
    for (int x = 0; x < _width; ++x, out += 4) {
      if (argb[x] == 0) continue;
      uint32_t alpha = argb[x] >> 24;
      for (int i = 0; i < 3; ++i) {
        uint32_t channel = argb[x] >> (16 - 8 * i) & 255;
        out[i] = uint8_t(premultiplied || alpha == 0 ? channel : (channel * 255 + alpha / 2) / alpha);
      }
      out[3] = uint8_t(alpha);
    }
  }
  if (!premultiplied) SpreadColors(*image);
  return image.release();
}

}  // namespace Vaziza::Codecs
