/*
 * Recognises gzip data by its first two bytes and unpacks it with zlib through a 64 KiB buffer,
 * giving up as soon as the result outgrows the caller's limit.
 */
#include "net/Gzip.h"

#include <zlib.h>

namespace Vaziza {

bool IsGzip(std::string_view bytes) { return bytes.starts_with("\x1F\x8B"); }

std::string Gunzip(std::string_view compressed, size_t largest) {
  z_stream stream{};
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(compressed.data()));
  stream.avail_in = Saturate<uInt>(static_cast<double>(compressed.size()));
  // Adding 16 makes zlib expect a gzip header and trailer instead of its own.
  if (inflateInit2(&stream, MAX_WBITS + 16) != Z_OK) throw std::bad_alloc();
  Connection end([&] { inflateEnd(&stream); });
  std::string bytes;
  char piece[1 << 16];
  while (true) {
    stream.next_out = reinterpret_cast<Bytef*>(piece);
    stream.avail_out = sizeof(piece);
    int result = inflate(&stream, Z_NO_FLUSH);
    // Input that is cut short ends here too: inflate returns Z_BUF_ERROR once it can make no
    // progress.
    if (result != Z_OK && result != Z_STREAM_END) throw GzipException(false);
    bytes.append(piece, sizeof(piece) - stream.avail_out);
    // Checked after every piece, so the result exceeds the limit by at most 65,536 bytes before
    // this throws.
    if (bytes.size() > largest) throw GzipException(true);
    if (result != Z_STREAM_END) continue;
    // Some peers compress in pieces, each a file of its own. Anything else after the end is padding.
    bool goesOn = stream.avail_in > 1 && stream.next_in[0] == 0x1F && stream.next_in[1] == 0x8B;
    if (!goesOn) return bytes;
    // Keeps next_in and avail_in, so the next round goes on with the file that follows.
    inflateReset(&stream);
  }
}

}  // namespace Vaziza
