#pragma once
#include "base/RectInt.h"

// Furniture comes as a texture in a compressed container. All of it is downloaded: sizes are checked before use.
namespace Vaziza {

// The content of a CCZ container. It has the length that the container states; what the data leaves open is zero.
std::vector<uint8_t> DecompressCCZ(std::span<const uint8_t> file);

// Rows of four bytes a pixel. The file's pixel format does not count.
struct PVRTexture {
  std::vector<uint8_t> Data;
  size_t DataOffset = 0;
  int Width = 0, Height = 0;

  std::span<const uint8_t> Pixels() const { return std::span(Data).subspan(DataOffset); }
};

class PVRImporter {
 public:
  static PVRTexture Load(std::span<const uint8_t> cczFile);
};

// Copies a rectangle of four-byte pixels, in the order of the rows. Both strides count bytes. Throws if the rectangle
// reaches out of either side.
void CopyTexture(std::span<const uint8_t> source, size_t sourceStride, const RectInt& sourceRect,
                 std::span<uint8_t> target, size_t targetStride, Vector2Int targetOffset);

}  // namespace Vaziza
