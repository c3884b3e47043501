#pragma once
#include "base/Geometry.h"

namespace Vaziza {

// Writes binary files from front to back, for ByteReader to read.
class ByteWriter {
 public:
  // Numbers, and plain structures of them: vectors, colours.
  template <class T>
    requires std::is_trivially_copyable_v<T>
  void Write(const T& value) {
    auto bytes = reinterpret_cast<const uint8_t*>(&value);
    _bytes.insert(_bytes.end(), bytes, bytes + sizeof(T));
  }
  void WriteMatrix(const Matrix4x4& matrix) {  // files store rows one after another
    for (int row = 0; row < 4; ++row) {
      for (int column = 0; column < 4; ++column) Write(matrix.m[column][row]);
    }
  }
  const std::vector<uint8_t>& Bytes() const { return _bytes; }

 private:
  std::vector<uint8_t> _bytes;
};

}  // namespace Vaziza
