#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Vaziza::Engine {

// Of a font at size 1, counted upwards from the line that the letters stand on.
struct FontMetrics {
  float ascent = 0.8f, descent = -0.2f, capHeight = 0.7f;
  float strikePosition = 0.3f, underlinePosition = -0.1f, lineThickness = 0.05f;
};

struct ShapedGlyph {
  uint32_t id;
  uint32_t cluster;  // where in the text its characters begin
  float advance, x, y;  // at size 1, y upwards
};

// Turns characters into the glyphs of one font file.
class FontShaper {
 public:
  // Throws an Error with the file's name if this is no font.
  FontShaper(const std::string& path, unsigned face);

  const FontMetrics& Metrics() const { return _metrics; }
  uint32_t GlyphOf(char32_t character) const;  // 0: none
  float AdvanceOf(uint32_t glyph) const;

  struct Piece {
    std::string_view text;
    size_t begin, end;  // of what is shaped; letters join with those outside
    uint32_t script;
    std::string_view language;  // "ja"; may be empty
    bool rightToLeft, ligatures;
  };
  void Shape(const Piece& piece, std::vector<ShapedGlyph>& glyphs) const;  // appends, from left to right

 private:
  struct Data;
  std::shared_ptr<Data> _data;
  FontMetrics _metrics;
};

// The script that letters must share to be shaped together. 0 for characters that go with any.
uint32_t ScriptOf(char32_t character);
bool IsCursive(uint32_t script);  // its letters join, so nothing may part them

}  // namespace Vaziza::Engine
