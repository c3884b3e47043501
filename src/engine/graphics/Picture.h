#pragma once

namespace Vaziza::Engine {

// Pixels that were read back: rows from the bottom up, colours not premultiplied.
struct Picture {
  int width = 0, height = 0;
  std::vector<Color32> pixels;

  Color32 At(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }  // y from the bottom
  std::string ToPng() const;
  void WritePng(const std::string& path) const;
};

}  // namespace Vaziza::Engine
