/*
 * Gives the tests their input files and a way to look at what comes out. The files are kept as hex
 * or, for GIFs, written byte by byte, so no data files are needed. Loaded and Svg own what the
 * library returns and free it when they go, and At counts rows from the top whichever way the
 * pixels are stored.
 */
#pragma once
#include "native/codecs/Codecs.h"

// Small files, and pictures looked at from the top down.
namespace Vaziza::Fixtures {

using Bytes = std::vector<uint8_t>;

inline Bytes FromHex(std::string_view hex) {
  Bytes bytes;
  for (size_t i = 0; i < hex.size(); i += 2) {
    uint8_t byte = 0;
    std::from_chars(hex.data() + i, hex.data() + i + 2, byte, 16);
    bytes.push_back(byte);
  }
  return bytes;
}

// 3 x 2: red, green, blue; yellow, cyan half transparent, nothing.
inline const Bytes Png = FromHex(
    "89504e470d0a1a0a0000000d49484452000000030000000208060000009d74661a000000017352474200aece1ce90000001949444154089905"
    "c18101000004c0a0f8dce55322895a4117f38933097cc8cc7a980000000049454e44ae426082");

// 16 x 8: red left, blue right, the lower half darker. Upright it stands 8 x 16: the camera was turned by a quarter.
inline const Bytes TurnedJpeg = FromHex(
    "ffd8ffe100224578696600004d4d002a00000008000101120003000000010006000000000000ffdb0043000808080808080808080808080808"
    "0808080808080808080808080808080808080808080808080808080808080808080808080808080808080808080808080808ffdb0043010808"
    "080808080808080808080808080808080808080808080808080808080808080808080808080808080808080808080808080808080808080808"
    "0808080808ffc00011080008001003011100021101031101ffc4001500010100000000000000000000000000000607ffc4001c100001030500"
    "00000000000000000000000013156263a1a3e1e2ffc4001501010100000000000000000000000000000705ffc4001f11000103030500000000"
    "000000000000000015626413a3e314a1a2e1e2ffda000c03010002110311003f009ab851c9c1074cfe3e85a5b8b7b107568df43c2dc5bd8816"
    "a4edbb3fffd9");

// 4 x 2, 70 ms red and 30 ms blue above green.
inline const Bytes MovingWebP = FromHex(
    "524946468600000057454250565038580a00000002000000030000010000414e494d06000000ffffffff0000414e4d462a0000000000000000"
    "00030000010000460000025650384c120000002f034000000fb0fff31ff31f15e621a2ff11414e4d4628000000000000000000030000000000"
    "1e0000005650384c0f0000002f030000000710d1fffe0722a2ff0100");

// "a/b.txt", 56 times the letter a, compressed; "empty".
inline const Bytes Zip = FromHex(
    "504b030414000000080000002150370d7979060000003800000007000000612f622e7478744b4c240f0000504b030414000000000000002150"
    "00000000000000000000000005000000656d707479504b0102140314000000080000002150370d797906000000380000000700000000000000"
    "00000000800100000000612f622e747874504b0102140314000000000000002150000000000000000000000000050000000000000000000000"
    "80012b000000656d707479504b05060000000002000200680000004e0000000000");

// Pixels stand in the order in which the file stores them, so an interlaced frame three rows high
// lists rows 0, 2, 1. The delay counts hundredths of a second: 5 is 50 ms.
struct GifFrame {
  uint8_t left, top, width, height;
  std::string_view pixels;  // '0' transparent, '1' red, '2' green, '3' blue
  uint8_t disposal = 1, delay = 5;
  bool isInterlaced = false;
};

// Writes one shared palette of four colours, then a control block, a descriptor and one block of
// pixel data for each frame. The length of that block is a single byte, so a frame can have at
// most 452 pixels.
inline Bytes Gif(uint16_t width, uint16_t height, std::span<const GifFrame> frames) {
  Bytes file{'G', 'I', 'F', '8', '9', 'a'};
  auto add = [&](std::initializer_list<uint8_t> bytes) { file.insert(file.end(), bytes); };
  add({uint8_t(width), uint8_t(width >> 8), uint8_t(height), uint8_t(height >> 8), 0x81, 0, 0});
  add({0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255});
  for (const GifFrame& frame : frames) {
    add({0x21, 0xF9, 4, uint8_t(frame.disposal << 2 | 1), frame.delay, 0, 0, 0});
    add({0x2C, frame.left, 0, frame.top, 0, frame.width, 0, frame.height, 0, uint8_t(frame.isInterlaced ? 0x40 : 0),
         2});
    // Codes of 3 bits; the table is cleared (4) before they would grow.
    Bytes data;
    uint32_t bits = 0, count = 0;
    // Packs codes from the lowest bit up. The pixel '1' alone gives the codes 4, 1 and 5, that is
    // 4 | 1 << 3 | 5 << 6 = 0x14C: the byte 0x4C goes out at once, and the bit left over follows
    // as 0x01.
    auto write = [&](uint32_t code) {
      bits |= code << count;
      for (count += 3; count >= 8; count -= 8, bits >>= 8) data.push_back(uint8_t(bits));
    };
    for (size_t i = 0; i < frame.pixels.size(); ++i) {
      // New table entries start at 6, after the codes 4 and 5; a third pixel would fill entry 7
      // and widen the codes to 4 bits.
      if (i % 2 == 0) write(4);
      write(uint32_t(frame.pixels[i] - '0'));
    }
    write(5);
    if (count > 0) data.push_back(uint8_t(bits));
    add({uint8_t(data.size())});
    file.insert(file.end(), data.begin(), data.end());
    add({0});
  }
  add({0x3B});
  return file;
}

class Loaded {
 public:
  // Takes over the data, which may be null. It is implicit so that results of the library can be
  // returned and assigned directly.
  Loaded(NativeImageData* data, bool isTopFirst = false) : _data(data, ImageFree), _isTopFirst(isTopFirst) {}
  explicit operator bool() const { return bool(_data); }
  const NativeImageData* operator->() const { return _data.get(); }
  Vector2Int Size() const { return _data ? Vector2Int{_data->width, _data->height} : Vector2Int{}; }

  // Needs data and a position inside the picture, as nothing is checked. In a picture of 3 x 2
  // stored bottom row first, At(1, 0) reads row 1, at byte (1 * 3 + 1) * 4 = 16.
  Color32 At(int x, int y, int frame = 0) const {
    int row = _isTopFirst ? y : _data->height - 1 - y;
    const uint8_t* pixel = _data->rgba + ((size_t(frame) * _data->height + row) * _data->width + x) * 4;
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
  }

 private:
  std::unique_ptr<NativeImageData, decltype(&ImageFree)> _data;
  bool _isTopFirst;
};

inline Loaded Load(const Bytes& file, int maxWidth = -1, int maxHeight = -1,
                   ImageResizeMode mode = ImageResizeMode::None, ImageCropArea area = ImageCropArea::Full,
                   bool allowUpscale = false) {
  return ImageLoadSized(file.data(), file.size(), maxWidth, maxHeight, mode, area, allowUpscale);
}

struct Svg {
  explicit Svg(const std::string& text, bool legacy = false)
      : document(SvgLoad(text.c_str(), &rect, &size, legacy), SvgFree) {}
  // rect and size must stay declared before document: members are initialised in this order, and
  // SvgLoad is given the addresses of both. Declared later, size = 0 would wipe out what it wrote.
  RectInt rect;
  int32_t size = 0;
  std::unique_ptr<SvgDocument, decltype(&SvgFree)> document;
};

constexpr Color32 Red{255, 0, 0, 255}, Green{0, 255, 0, 255}, Blue{0, 0, 255, 255}, White{255, 255, 255, 255},
    Black{0, 0, 0, 255};

}  // namespace Vaziza::Fixtures

namespace Vaziza {
// googletest finds PrintTo through the namespace of the printed type, hence these are not in
// Fixtures.
inline void PrintTo(const Color32& color, std::ostream* out) { *out << ToHex(color); }
inline void PrintTo(const Vector2Int& size, std::ostream* out) { *out << size.x << " x " << size.y; }
inline void PrintTo(const RectInt& r, std::ostream* out) {
  *out << r.x << ' ' << r.y << ", " << r.width << " x " << r.height;
}
}  // namespace Vaziza
