#pragma once

namespace Vaziza {

struct RadioStation {
  std::string Name{}, Url{};  // the stream's
  friend bool operator==(const RadioStation&, const RadioStation&) = default;
};

}  // namespace Vaziza
