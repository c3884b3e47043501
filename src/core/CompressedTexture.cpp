/*
 * Turns a downloaded CCZ container into pixels and copies rectangles between pixel buffers. Load
 * inflates the whole file first, then reads a 52-byte header out of the result to learn the size
 * and where the pixels begin; they stay in that same buffer. CopyTexture works on plain spans and
 * has CheckedStart approve both rectangles before it writes a byte.
 */
#include "core/CompressedTexture.h"

#include <zlib.h>

#include "base/ByteReader.h"

namespace Vaziza {

namespace {

// The length comes from the file, so it is held against this before memory is taken: 8192 * 8192 *
// 4 is 268435456 bytes, the limit 314572800.
constexpr size_t LargestContent = 300 << 20;  // a texture of 8192 by 8192 pixels, and some more
constexpr int BytesPerPixel = 4;

void Inflate(std::span<const uint8_t> deflated, std::span<uint8_t> target) {
  z_stream stream{};
  // Negative window bits mean raw deflate data: zlib expects no header and verifies no check
  // value, which is why the caller skips two bytes.
  if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) throw std::bad_alloc();
  Connection end([&] { inflateEnd(&stream); });
  stream.next_in = const_cast<uint8_t*>(deflated.data());
  stream.avail_in = uInt(deflated.size());
  stream.next_out = target.data();
  stream.avail_out = uInt(target.size());
  int result = inflate(&stream, Z_FINISH);
  // With Z_FINISH, Z_BUF_ERROR says that the input ended or the target was full before the
  // stream's end. Both are let through.
  if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) throw Error("corrupt CCZ data");
}

// The first byte of each row, if the rectangle lies within the bytes.
size_t CheckedStart(size_t length, size_t stride, const RectInt& r) {
  if (r.x < 0 || r.y < 0 || r.width < 0 || r.height < 0) throw Error("negative texture rectangle");
  // Widened to 64 bits before the arithmetic, which could overflow an int. A height of 0 counts as
  // one row, so lastRow never falls below y. The last row needs no full stride: x 2, y 1, 3 by 2
  // pixels and a stride of 32 give right 20 and lastRow 2, so 84 bytes must exist, and the start
  // is 40.
  uint64_t right = (uint64_t(r.x) + r.width) * BytesPerPixel, lastRow = uint64_t(r.y) + std::max(r.height, 1) - 1;
  if (right > stride || lastRow * stride + right > length) throw Error("the rectangle reaches out of its texture");
  return r.y * stride + size_t(r.x) * BytesPerPixel;
}

}  // namespace

std::vector<uint8_t> DecompressCCZ(std::span<const uint8_t> file) {
  ByteReader reader(file);
  if (!std::ranges::equal(reader.Take(4), std::string_view("CCZ!"))) throw Error("Unsupported CCZ");
  if (reader.ReadBigEndian<uint16_t>() != 0) throw Error("Unsupported CCZ compression type");
  if (reader.ReadBigEndian<uint16_t>() > 2) throw Error("Unsupported CCZ version");
  reader.Take(4);
  auto length = reader.ReadBigEndian<uint32_t>();
  if (length > LargestContent) throw Error(fmt::format("CCZ content of {} bytes is too large", length));
  reader.Take(2);  // the header of the compressed data: its check value is ignored, too
  std::vector<uint8_t> content(length);
  Inflate(reader.Rest(), content);
  return content;
}

PVRTexture PVRImporter::Load(std::span<const uint8_t> cczFile) {
  constexpr size_t headerLength = 52;
  PVRTexture texture{.Data = DecompressCCZ(cczFile)};
  if (texture.Data.size() < headerLength) throw Error("Only PVR! supported");
  auto header = ByteReader(texture.Data).Read<std::array<uint32_t, headerLength / 4>>();
  uint64_t offset = headerLength, width, height;
  // The older header has its mark in the twelfth word, version 3 in the first. Both are 52 bytes
  // long but keep height and width in different places.
  if (header[11] == 0x21525650) {  // "PVR!"
    height = header[1], width = header[2];
  } else if (header[0] == 0x03525650) {  // version 3
    height = header[6], width = header[7];
    // Version 3 puts metadata between header and pixels, and this word is its length in bytes. The
    // sum is checked with the size below.
    offset += header[12];
  } else {
    throw Error("Only PVR! supported");
  }
  constexpr uint64_t largestSide = 1 << 16;
  // The sides are tested first: with at most 65536 each, the product stays within 2^34 and cannot
  // wrap, and the casts to int below lose nothing.
  if (width > largestSide || height > largestSide || offset + width * height * BytesPerPixel > texture.Data.size()) {
    throw Error(fmt::format("a texture of {} by {} pixels does not fit into its file", width, height));
  }
  texture.DataOffset = offset;
  texture.Width = int(width);
  texture.Height = int(height);
  return texture;
}

void CopyTexture(std::span<const uint8_t> source, size_t sourceStride, const RectInt& sourceRect,
                 std::span<uint8_t> target, size_t targetStride, Vector2Int targetOffset) {
  size_t from = CheckedStart(source.size(), sourceStride, sourceRect);
  size_t to = CheckedStart(target.size(), targetStride,
                           {targetOffset.x, targetOffset.y, sourceRect.width, sourceRect.height});
  for (int row = 0; row < sourceRect.height; ++row) {
    std::copy_n(source.data() + from + row * sourceStride, sourceRect.width * BytesPerPixel,
                target.data() + to + row * targetStride);
  }
}

}  // namespace Vaziza
