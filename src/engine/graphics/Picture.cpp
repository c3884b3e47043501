/*
 * Encodes a picture as a PNG, in memory or into a file, and throws an Error where that fails.
 */
#include "engine/graphics/Picture.h"

#include <fstream>

#include <png.h>

namespace Vaziza::Engine {

std::string Picture::ToPng() const {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = width;
  image.height = height;
  image.format = PNG_FORMAT_RGBA;
  // An upper bound for the buffer. The call below sets size to what it wrote, and the rest is cut
  // off.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string png(size, '\0');
  // The negative stride turns the rows over: files begin at the top.
  if (!png_image_write_to_memory(&image, png.data(), &size, 0, pixels.data(), -4 * width, nullptr)) {
    throw Error(fmt::format("the picture cannot be written: {}", image.message));
  }
  png.resize(size);
  return png;
}

void Picture::WritePng(const std::string& path) const {
  std::ofstream file(path, std::ios::binary);
  file << ToPng();
  // Flushing brings out errors that would otherwise come up in the destructor, which can't report
  // them.
  if (!file.flush()) throw Error(fmt::format("{} cannot be written", path));
}

}  // namespace Vaziza::Engine
