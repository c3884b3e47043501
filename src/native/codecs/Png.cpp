/*
 * Decodes a PNG file with libpng's simplified interface: the constructor reads the header for the
 * size, and the first call of Next decodes the pixels, which later calls return again. The bytes
 * of the file must stay until then.
 */
#include <png.h>

#include "native/codecs/Picture.h"

namespace Vaziza::Codecs {

namespace {

class PngReader : public PictureReader {
 public:
  explicit PngReader(std::span<const uint8_t> file) {
    _png.version = PNG_IMAGE_VERSION;
    Check(png_image_begin_read_from_memory(&_png, file.data(), file.size()));
    width = int(_png.width);
    height = int(_png.height);
    // Has libpng convert palettes, greys and deeper channels to four bytes per pixel.
    _png.format = PNG_FORMAT_RGBA;
  }
  ~PngReader() override { png_image_free(&_png); }

  const Picture& Next(int, int) override {
    if (!_picture.rgba) {
      _picture = Picture(width, height);
      Check(png_image_finish_read(&_png, nullptr, _picture.rgba.get(), 0, nullptr));
    }
    return _picture;
  }

 private:
  void Check(int done) const {
    if (!done) throw Error(_png.message);  // libpng has released its own memory by then
  }

  png_image _png{};
  Picture _picture;
};

}  // namespace

std::unique_ptr<PictureReader> OpenPng(std::span<const uint8_t> file) { return std::make_unique<PngReader>(file); }

}  // namespace Vaziza::Codecs
