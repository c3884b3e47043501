/*
 * Unpacks LZMA data that arrives in pieces of any size and passes the content on as it comes.
 * `Write` feeds the header byte by byte, then the rest in one go; `Finish` must be called after
 * the last piece, since only it notices that the end is missing. Memory and content are both
 * limited to 256 MiB.
 */
#include "content/Lzma.h"

#include <lzma.h>

#include "content/IFileManager.h"

namespace Vaziza {

namespace {

constexpr uint64_t LargestMemory = 256 << 20;  // the file says how much it needs
constexpr uint64_t LargestContent = 256 << 20;
constexpr size_t SizeBegins = 5, SizeEnds = 13;

}  // namespace

struct LzmaDecoder::Stream {
  Output output;
  lzma_stream lzma = LZMA_STREAM_INIT;
  size_t headerRead = 0;
  bool ended = false;
  std::array<char, 1 << 16> unpacked;

  void Decode(std::string_view packed) {
    lzma.next_in = reinterpret_cast<const uint8_t*>(packed.data());
    lzma.avail_in = packed.size();
    do {
      lzma.next_out = reinterpret_cast<uint8_t*>(unpacked.data());
      lzma.avail_out = unpacked.size();
      auto result = lzma_code(&lzma, LZMA_RUN);
      ended = result == LZMA_STREAM_END;
      // `LZMA_BUF_ERROR` only means that no progress was possible, as when the last turn filled
      // the buffer exactly and nothing is left.
      if (result != LZMA_OK && !ended && result != LZMA_BUF_ERROR) throw InvalidDataException("Damaged LZMA data");
      if (lzma.total_out > LargestContent) throw InvalidDataException("LZMA data unpacks to too much");
      // Comes after the size check, so content beyond the limit is not passed on. The piece may be
      // empty, as while the header is read.
      output({unpacked.data(), unpacked.size() - lzma.avail_out});
    } while (!ended && (lzma.avail_in > 0 || lzma.avail_out == 0));
  }
};

LzmaDecoder::LzmaDecoder(Output output) : _stream(std::make_unique<Stream>(std::move(output))) {
  if (lzma_alone_decoder(&_stream->lzma, LargestMemory) != LZMA_OK) throw Error("LZMA is not available");
}

LzmaDecoder::~LzmaDecoder() { lzma_end(&_stream->lzma); }

void LzmaDecoder::Write(std::string_view packed) {
  auto& stream = *_stream;
  // Whatever the size field holds, the decoder is told that the size is unknown: the end is marked.
  while (stream.headerRead < SizeEnds && !packed.empty()) {
    // Bytes 0 to 4 pass unchanged; bytes 5 to 12, the size field, are each replaced by 0xFF, even
    // when the header is split between calls.
    auto byte = stream.headerRead++ < SizeBegins ? packed.substr(0, 1) : std::string_view("\xFF", 1);
    stream.Decode(byte);
    packed.remove_prefix(1);
  }
  // Whatever follows the end mark is ignored.
  if (!stream.ended && !packed.empty()) stream.Decode(packed);
}

void LzmaDecoder::Finish() const {
  if (!_stream->ended) throw InvalidDataException("Incomplete LZMA data");
}

}  // namespace Vaziza
