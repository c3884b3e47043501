#pragma once

namespace Vaziza::Engine {

// Pixels in memory: bytes in the order red, green, blue, alpha.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;
};

}  // namespace Vaziza::Engine
