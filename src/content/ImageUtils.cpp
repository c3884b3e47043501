/*
 * Encodes a picture file anew through the native codec, either at once or on a worker, and reports
 * failure as an exception.
 */
#include "content/ImageUtils.h"

#include "content/IFileManager.h"
#include "core/Async.h"

namespace Vaziza {

std::vector<uint8_t> ImageUtils::Encode(std::span<const uint8_t> image, ImageEncoding encoding, int maxSize) {
  // The error message below prints the first four bytes, so there must be that many.
  if (image.size() <= 3) throw InvalidDataException("Image is null or empty");
  std::unique_ptr<EncodedImage, decltype(&EncodeFree)> encoded(
      EncodeImage(image.data(), image.size(), maxSize, encoding), EncodeFree);
  if (!encoded || !encoded->data || encoded->size == 0) {
    throw InvalidDataException(
        fmt::format("Failed to encode image: bytes:{} fourcc:{:02X}{:02X}{:02X}{:02X}: maxSize:{} encoding:{}",
                    image.size(), image[0], image[1], image[2], image[3], maxSize, "WebP"));
  }
  // Copies the bytes out before `encoded` frees the native buffer, which it also does when this
  // throws.
  return {encoded->data, encoded->data + encoded->size};
}

Task<std::vector<uint8_t>> ImageUtils::EncodeAsync(std::vector<uint8_t> image, ImageEncoding encoding, int maxSize) {
  co_await Async::SwitchToWorkerThread();
  co_return Encode(image, encoding, maxSize);
}

}  // namespace Vaziza
