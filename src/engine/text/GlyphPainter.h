#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/Color.h"

namespace Vaziza::Engine {

struct GlyphLook {
  float size;         // in pixels
  float shift = 0;    // to the right, of less than a pixel
  float outline = 0;  // drawn around the glyph and under it, in pixels
  float blur = 0;     // in pixels
  bool slanted = false;
};

struct GlyphPicture {
  int width = 0, height = 0;
  int left = 0, top = 0;  // of the picture's top left corner, from where the glyph stands; y downwards
  float scale = 1;        // how much larger than the picture the glyph is: huge ones are drawn smaller
  bool colored = false;   // has its own colours; others are white, to be tinted
  std::vector<Color32> pixels;  // premultiplied
};

// Draws the glyphs of one font file.
class GlyphPainter {
 public:
  GlyphPainter(std::string path, unsigned face) : _path(std::move(path)), _face(face) {}

  // What cannot be drawn gives an empty picture and is reported, once for the font.
  GlyphPicture Draw(uint32_t glyph, const GlyphLook& look);

 private:
  struct Data;

  GlyphPicture Fail();

  std::string _path;
  unsigned _face;
  std::shared_ptr<Data> _data;  // opened for the first glyph: measuring needs none
  bool _failed = false;
};

}  // namespace Vaziza::Engine
