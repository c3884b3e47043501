#pragma once
#include "net/WireBuilder.h"

namespace Vaziza {

class GzipException : public WireError {
 public:
  explicit GzipException(bool isTooLong)
      : WireError(isTooLong ? "It is too long" : "It is damaged"), IsTooLong(isTooLong) {}
  const bool IsTooLong;
};

bool IsGzip(std::string_view bytes);

// Never makes more than the largest size out of what a peer sends.
std::string Gunzip(std::string_view compressed, size_t largest);

}  // namespace Vaziza
