#pragma once
#include "net/Schema.h"

namespace Vaziza {

// What somebody has written for others. Nobody can write that much with this program: to lay out a text of megabytes,
// which only a damaged or hostile server sends, would take minutes.
inline std::string WrittenText(const flatbuffers::String* text) {
  constexpr size_t mostBytes = 20'000;
  std::string written = flatbuffers::GetString(text);
  if (written.size() <= mostBytes) return written;
  size_t end = mostBytes;
  while (end > 0 && (written[end] & 0xC0) == 0x80) --end;  // not in the middle of a character
  written.resize(end);
  return written;
}

}  // namespace Vaziza
