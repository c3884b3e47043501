#pragma once
#include <unordered_map>

#include "base/RectInt.h"
#include "engine/text/TextLayout.h"

namespace Vaziza::Engine {

// How the panel shows a text, besides its layout.
struct TextLook {
  float scale = 1;    // pixels per interface unit
  Vector2 origin;     // where on the panel the text's box is; glyphs come to lie on whole pixels there
  float outlineWidth = 0;  // all sizes in interface units
  Color outlineColor;
  Vector2 shadowOffset;
  float shadowBlur = 0;
  Color shadowColor = Color::Clear();
  bool isOfStrangers = false;  // gets a few pages, and the rest of its letters is left out
};

// To be drawn as it is: the page's pixel times the corner's colour, both premultiplied.
struct GlyphQuad {
  Vector2 corners[4];  // in interface units, within the text's box: top left, top right, bottom right, bottom left
  Rect uv;             // 0 to 1 on the page, y downwards
  Color32 top, bottom;
  uint16_t page;
};

// Pictures of the glyphs in use, drawn at the size at which they are seen and packed on square pages.
class GlyphAtlas {
 public:
  static constexpr int PageSize = 1024;

  // Appends what the text consists of, sprites apart, in the order of drawing.
  void AppendQuads(const TextLayout& text, const TextLook& look, std::vector<GlyphQuad>& quads);

  size_t PageCount() const { return _pages.size(); }
  std::span<const Color32> PixelsOf(size_t page) const { return _pages[page].pixels; }  // row by row, from the top
  RectInt TakeChanges(size_t page);  // what changed since the last call; at first the whole page

  // To be called between frames. If too many pages are in use, or letters were left out, all are given up, and it returns
  // true: quads made before are worthless then.
  bool Trim();
  bool HasLeftOut() const { return _hasLeftOut; }
  void ForgetNeeds() { _mostPages = UsualPages; }  // whoever needed more than the usual room has gone

 private:
  struct Key {
    const Font* font;
    uint32_t glyph;
    uint16_t size, outline, blur;  // in quarters of a pixel, like the shift
    uint8_t shift;
    bool slanted;
    friend bool operator==(const Key&, const Key&) = default;
  };
  struct Hash {
    size_t operator()(const Key& key) const;
  };
  struct Entry {
    Rect uv;
    float left, top, width, height;  // in pixels, from where the glyph stands
    uint16_t page;
    bool colored;
  };
  struct Shelf {
    int y, height, used;
  };
  struct Page {
    std::vector<Color32> pixels;
    std::vector<Shelf> shelves;
    int used = 0;  // height
    RectInt changed;
  };

  const Entry* Find(const Key& key, bool isOfStrangers);  // null: there is no room for it
  std::pair<size_t, RectInt> Reserve(int width, int height);
  void AddPage();

  std::unordered_map<Key, Entry, Hash> _entries;
  std::vector<Page> _pages;
  static constexpr size_t UsualPages = 8, PagesOfStrangers = 8;
  size_t _mostPages = UsualPages, _pagesOfStrangers = 0;
  bool _trimmed = false, _hasLeftOut = false;
  int _age = 0;  // frames since all pages were given up
};

}  // namespace Vaziza::Engine
