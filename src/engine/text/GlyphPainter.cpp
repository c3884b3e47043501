/*
 * Draws single glyphs with FreeType into premultiplied pictures, placed relative to the point
 * where the glyph stands, y downwards. Draw opens the font at the first call, then takes one of
 * two ways: scalable fonts go through DrawOutline, which leans, shifts and thickens the shape, and
 * fonts of fixed pictures through DrawBitmap, which shrinks them. Blur comes last and works on
 * either result. A picture may be smaller than asked for; its scale says how far to stretch it.
 */
#include "engine/text/GlyphPainter.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H

#include "engine/EngineLog.h"

namespace Vaziza::Engine {

namespace {

// Larger outlines are drawn at this size and stretched, which bounds the time and memory for one
// picture.
constexpr float LargestSize = 256;
constexpr float Slant = 0.21f;  // 12 degrees

template <auto Destroy>
struct Destroyer {
  void operator()(auto* object) const { Destroy(object); }
};

Ref<FT_LibraryRec_> OpenLibrary() {
  // Made at the first call and shared from then on. If it throws, nothing is kept and the next
  // call tries again.
  static const Ref<FT_LibraryRec_> library = [] {
    FT_Library opened = nullptr;
    if (FT_Init_FreeType(&opened)) throw Error("the font renderer does not start");
    return Ref<FT_LibraryRec_>(opened, FT_Done_FreeType);
  }();
  return library;
}

// A table that goes past the end of a cut file is ignored, and every glyph is empty then.
bool HasGlyphs(FT_Face face) {
  return std::ranges::any_of(std::initializer_list<FT_ULong>{TTAG_glyf, TTAG_CFF, TTAG_CBDT}, [&](FT_ULong table) {
    // A length of 0 without a buffer asks FreeType only for the table's size, so nothing is read.
    FT_ULong length = 0;
    return FT_Load_Sfnt_Table(face, table, 0, nullptr, &length) == 0;
  });
}

FT_Fixed ToFixed(float value) { return std::lround(value * 65536); }
// In 64ths of a pixel: 1.5 becomes 96.
FT_Pos To26Dot6(float value) { return std::lround(value * 64); }

GlyphPicture FromMask(const FT_Bitmap& bitmap, int left, int top) {
  // FreeType counts the top upwards from the base line, pictures count downwards.
  GlyphPicture picture{.width = int(bitmap.width), .height = int(bitmap.rows), .left = left, .top = -top, .pixels = {}};
  picture.pixels.reserve(size_t(picture.width) * picture.height);
  for (int y = 0; y < picture.height; ++y) {
    // Rows are found by the pitch, as they may be longer in memory than the width.
    for (uint8_t a : std::span(bitmap.buffer + y * bitmap.pitch, bitmap.width)) picture.pixels.push_back({a, a, a, a});
  }
  return picture;
}

// Colour glyphs come as pictures of one size. Every pixel becomes the mean of what it covers of that picture.
GlyphPicture Shrink(const FT_Bitmap& bitmap, float left, float top, float factor) {
  float right = left + bitmap.width * factor, bottom = top + bitmap.rows * factor;
  GlyphPicture picture{.left = int(std::floor(left)), .top = int(std::floor(top)), .colored = true,
                       .pixels = {}};
  picture.width = int(std::ceil(right)) - picture.left;
  picture.height = int(std::ceil(bottom)) - picture.top;
  picture.pixels.reserve(size_t(picture.width) * picture.height);

  struct Share {
    int index;
    float weight;
  };
  // The source pixels under one target pixel along one axis, with their parts in it. At factor 0.5
  // and start 0, pixel 1 covers 2 to 4, so sources 2 and 3 weigh 0.5 each. At the edges the
  // weights add up to less than 1, which makes them fade out.
  auto shares = [&](int pixel, float start, unsigned count) {
    std::vector<Share> result;
    float from = std::max((pixel - start) / factor, 0.0f), to = std::min((pixel + 1 - start) / factor, float(count));
    for (int i = int(from); i < to; ++i) {
      result.push_back({i, (std::min(i + 1.0f, to) - std::max(float(i), from)) * factor});
    }
    return result;
  };
  std::vector<std::vector<Share>> columns;
  for (int x = 0; x < picture.width; ++x) columns.push_back(shares(picture.left + x, left, bitmap.width));
  for (int y = 0; y < picture.height; ++y) {
    auto rows = shares(picture.top + y, top, bitmap.rows);
    for (const auto& column : columns) {
      float sums[4]{};
      for (auto [row, rowWeight] : rows) {
        for (auto [x, weight] : column) {
          const uint8_t* source = bitmap.buffer + row * bitmap.pitch + x * 4;
          for (int i = 0; i < 4; ++i) sums[i] += source[i] * rowWeight * weight;
        }
      }
      auto channel = [&](int i) { return Saturate<uint8_t>(sums[i] + 0.5f); };
      // FreeType's order is blue, green, red, alpha. The colours are premultiplied already, so
      // plain sums are right for them.
      picture.pixels.push_back({channel(2), channel(1), channel(0), channel(3)});
    }
  }
  return picture;
}

// Three running means come close to the soft bell that a shadow has.
void Blur(GlyphPicture& picture, float blur) {
  // A blur of 9 gives a reach of 3, so each mean is over 7 pixels. Three passes carry colour 9
  // pixels out, which is just the margin.
  int reach = std::max(1, int(std::lround(blur / 3))), margin = 3 * reach;
  GlyphPicture wide = picture;
  wide.left -= margin;
  wide.top -= margin;
  wide.width += 2 * margin;
  wide.height += 2 * margin;
  wide.pixels.assign(size_t(wide.width) * wide.height, Color32{0, 0, 0, 0});
  for (int y = 0; y < picture.height; ++y) {
    std::copy_n(&picture.pixels[size_t(y) * picture.width], picture.width,
                &wide.pixels[size_t(y + margin) * wide.width + margin]);
  }

  std::vector<Color32> line;
  // Smooths one row with a step of 1, or one column with a step of the width. It reads from a
  // copy, since pixels already overwritten are still needed when they leave the sum.
  auto smooth = [&](size_t start, size_t step, int count) {
    line.resize(count);
    for (int i = 0; i < count; ++i) line[i] = wide.pixels[start + i * step];
    int sums[4]{}, taps = 2 * reach + 1;
    auto add = [&](int i, int sign) {
      if (i < 0 || i >= count) return;
      sums[0] += sign * line[i].r, sums[1] += sign * line[i].g;
      sums[2] += sign * line[i].b, sums[3] += sign * line[i].a;
    };
    // The sum starts with the pixels ahead of the first one; after that, each step adds the one
    // that comes into reach and takes off the one that goes out. Those past the ends count as
    // empty.
    for (int i = 0; i < reach; ++i) add(i, 1);
    for (int i = 0; i < count; ++i) {
      add(i + reach, 1);
      add(i - reach - 1, -1);
      wide.pixels[start + i * step] = {uint8_t(sums[0] / taps), uint8_t(sums[1] / taps), uint8_t(sums[2] / taps),
                                       uint8_t(sums[3] / taps)};
    }
  };
  for (int pass = 0; pass < 3; ++pass) {
    for (int y = 0; y < wide.height; ++y) smooth(size_t(y) * wide.width, 1, wide.width);
    for (int x = 0; x < wide.width; ++x) smooth(x, wide.width, wide.height);
  }
  picture = std::move(wide);
}

}  // namespace

// The face is declared after the library and so destroyed before it, as FreeType needs.
struct GlyphPainter::Data {
  Ref<FT_LibraryRec_> library = OpenLibrary();
  std::unique_ptr<FT_FaceRec_, Destroyer<FT_Done_Face>> face;

  GlyphPicture DrawOutline(const GlyphLook& look);
  GlyphPicture DrawBitmap(const GlyphLook& look);
};

GlyphPicture GlyphPainter::Data::DrawOutline(const GlyphLook& look) {
  FT_Outline& outline = face->glyph->outline;
  if (look.slanted) {
    // Moves points to the right by 0.21 of their height: 21 for a point 100 above the base line,
    // none on the line itself.
    FT_Matrix lean{ToFixed(1), ToFixed(Slant), 0, ToFixed(1)};
    FT_Outline_Transform(&outline, &lean);
  }
  FT_Outline_Translate(&outline, To26Dot6(look.shift), 0);
  FT_Glyph glyph = nullptr;
  // A copy of the glyph, to be freed here; the stroker and the renderer below put their results in
  // its place.
  if (FT_Get_Glyph(face->glyph, &glyph)) return {};
  if (look.outline > 0) {
    FT_Stroker stroker = nullptr;
    if (!FT_Stroker_New(library.get(), &stroker)) {
      FT_Stroker_Set(stroker, To26Dot6(look.outline), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
      // Takes the outer border alone, which gives the whole letter grown by the outline's width,
      // not a hollow ring.
      FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
      FT_Stroker_Done(stroker);
    }
  }
  GlyphPicture picture;
  if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
    auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
    picture = FromMask(drawn->bitmap, drawn->left, drawn->top);
  }
  // Frees the bitmap, or the outline if rendering failed and left it in place.
  FT_Done_Glyph(glyph);
  return picture;
}

GlyphPicture GlyphPainter::Data::DrawBitmap(const GlyphLook& look) {
  const FT_Bitmap& bitmap = face->glyph->bitmap;
  // Such pictures have no shape to thicken, so an outline yields an empty picture.
  if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || look.outline > 0) return {};
  // For pictures of 100 pixels, size 25 is shrunk to a quarter with scale 1; size 200 keeps the
  // 100 pixels and gets scale 2.
  float factor = look.size / face->size->metrics.y_ppem, drawn = std::min(factor, 1.0f);
  auto picture = Shrink(bitmap, face->glyph->bitmap_left * drawn + look.shift, -face->glyph->bitmap_top * drawn, drawn);
  picture.scale = factor / drawn;
  return picture;
}

GlyphPicture GlyphPainter::Fail() {
  // Says so once per painter, however many glyphs fail.
  if (!std::exchange(_failed, true)) LogError(fmt::format("{}: the font cannot be drawn", _path));
  return {};
}

GlyphPicture GlyphPainter::Draw(uint32_t glyph, const GlyphLook& asked) {
  if (!_data) {
    // Stays set even if the font does not open, so the file is not tried again for each glyph.
    _data = std::make_shared<Data>();
    FT_Face face = nullptr;
    if (!FT_New_Face(_data->library.get(), _path.c_str(), _face, &face)) _data->face.reset(face);
    if (face && !HasGlyphs(face)) _data->face.reset();
  }
  // Read anew, because the face opened above may just have been freed.
  FT_Face face = _data->face.get();
  if (!face) return Fail();

  GlyphLook look = asked;
  GlyphPicture picture;
  if (!FT_IS_SCALABLE(face)) {
    if (FT_Select_Size(face, 0) || FT_Load_Glyph(face, glyph, FT_LOAD_COLOR)) return Fail();
    picture = _data->DrawBitmap(look);
  } else {
    // Size 512 is drawn at 256 with half the outline and scale 2.
    float scale = std::max(1.0f, look.size / LargestSize);
    look.size /= scale, look.outline /= scale;
    // At 72 dots per inch a point is a pixel. Tiny sizes are raised to 1/64, as FreeType takes 0
    // to mean the other dimension's value.
    if (FT_Set_Char_Size(face, 0, std::max(FT_F26Dot6(1), To26Dot6(look.size)), 72, 72)) return Fail();
    // Without embedded bitmaps the slot holds an outline, which DrawOutline relies on. Light
    // hinting moves points only up and down, so the sideways shift keeps its effect.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return Fail();
    picture = _data->DrawOutline(look);
    picture.scale = scale;
  }
  // The blur is stretched with the picture, so it is divided by the scale first.
  if (look.blur > 0 && !picture.pixels.empty()) Blur(picture, look.blur / picture.scale);
  return picture;
}

}  // namespace Vaziza::Engine
