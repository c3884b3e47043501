#pragma once
#include <bit>
#include <cstring>

#include "base/Geometry.h"

namespace Vaziza {

// Reads binary files from front to back. What reaches past the end is an error.
class ByteReader {
 public:
  explicit ByteReader(std::span<const uint8_t> bytes) : _bytes(bytes) {}

  std::span<const uint8_t> Take(size_t count) {
    if (count > _bytes.size()) throw Error("unexpected end of data");
    auto taken = _bytes.first(count);
    _bytes = _bytes.subspan(count);
    return taken;
  }
  std::span<const uint8_t> Rest() const { return _bytes; }

  // Numbers, and plain structures of them: vectors, colours.
  template <class T>
    requires std::is_trivially_copyable_v<T>
  T Read() {
    static_assert(std::endian::native == std::endian::little);
    std::array<uint8_t, sizeof(T)> bytes;
    std::memcpy(bytes.data(), Take(sizeof(T)).data(), sizeof(T));
    return std::bit_cast<T>(bytes);
  }
  template <std::integral I>
  I ReadBigEndian() {
    return std::byteswap(Read<I>());
  }
  Matrix4x4 ReadMatrix() {  // files store rows one after another
    Matrix4x4 matrix;
    for (int row = 0; row < 4; ++row) {
      for (int column = 0; column < 4; ++column) matrix.m[column][row] = Read<float>();
    }
    return matrix;
  }

 private:
  std::span<const uint8_t> _bytes;
};

}  // namespace Vaziza
