#include "base/Guid.h"

#include <unistd.h>

namespace Vaziza {

Guid Guid::New() {
  Guid guid;
  if (getentropy(guid.bytes.data(), guid.bytes.size()) != 0) throw Error("there is no randomness");
  guid.bytes[7] = (guid.bytes[7] & 0x0F) | 0x40;  // the mark of random ones
  guid.bytes[8] = (guid.bytes[8] & 0x3F) | 0x80;
  return guid;
}

std::string Guid::ToString() const {
  std::string text;
  for (int index : {3, 2, 1, 0, -1, 5, 4, -1, 7, 6, -1, 8, 9, -1, 10, 11, 12, 13, 14, 15}) {
    text += index < 0 ? "-" : fmt::format("{:02x}", bytes[index]);
  }
  return text;
}

}  // namespace Vaziza
