#pragma once
#include "native/codecs/Codecs.h"

namespace Vaziza {

// Makes the pictures that users send fit to be sent.
class ImageUtils {
 public:
  // Any picture file, no side longer than `maxSize` afterwards. Throws for what cannot be read.
  static std::vector<uint8_t> Encode(std::span<const uint8_t> image, ImageEncoding encoding, int maxSize);
  static Task<std::vector<uint8_t>> EncodeAsync(std::vector<uint8_t> image, ImageEncoding encoding, int maxSize);
};

}  // namespace Vaziza
