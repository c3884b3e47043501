#include "net/Gzip.h"

#include <zlib.h>

namespace Vaziza {

std::string Gunzip(std::string_view compressed, size_t largest) {
  z_stream stream{};
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(compressed.data()));
  stream.avail_in = Saturate<uInt>(static_cast<double>(compressed.size()));
  if (inflateInit2(&stream, MAX_WBITS + 16) != Z_OK) throw std::bad_alloc();
  Connection end([&] { inflateEnd(&stream); });
  std::string bytes;
  char piece[1 << 16];
  for (int result = Z_OK; result != Z_STREAM_END;) {
    stream.next_out = reinterpret_cast<Bytef*>(piece);
    stream.avail_out = sizeof(piece);
    result = inflate(&stream, Z_NO_FLUSH);
    if (result != Z_OK && result != Z_STREAM_END) throw GzipException(false);
    bytes.append(piece, sizeof(piece) - stream.avail_out);
    if (bytes.size() > largest) throw GzipException(true);
  }
  return bytes;
}

}  // namespace Vaziza
