/*
 * Opens one face of a font file with HarfBuzz and turns stretches of text into glyphs, with
 * measures scaled to a font of size 1. The constructor throws unless the file yields a face with
 * glyphs, one for the space among them, so the other methods work on an open font. ScriptOf and
 * Shape agree on 0 for characters without a script of their own: Shape hands it to HarfBuzz as the
 * common script.
 */
#include "engine/text/FontShaper.h"

#include <harfbuzz/hb-ot.h>
#include <harfbuzz/hb.h>

namespace Vaziza::Engine {

namespace {

// Makes a C function that frees an object the deleter of a unique_ptr, at no cost in size.
template <auto Destroy>
struct Destroyer {
  void operator()(auto* object) const { Destroy(object); }
};
using Buffer = std::unique_ptr<hb_buffer_t, Destroyer<hb_buffer_destroy>>;

}  // namespace

// The font holds its own reference to the face, and the face to the file's contents, so the
// constructor may let go of both.
struct FontShaper::Data {
  std::unique_ptr<hb_font_t, Destroyer<hb_font_destroy>> font;
  float unit;  // of the font's own measure, at size 1
};

FontShaper::FontShaper(const std::string& path, unsigned face) : _data(std::make_shared<Data>()) {
  std::unique_ptr<hb_blob_t, Destroyer<hb_blob_destroy>> file(hb_blob_create_from_file_or_fail(path.c_str()));
  if (!file) throw Error(fmt::format("{}: the font cannot be read", path));
  std::unique_ptr<hb_face_t, Destroyer<hb_face_destroy>> opened(hb_face_create(file.get(), face));
  // hb_face_create gives an empty face rather than null for unusable contents, so the glyph count
  // has to tell.
  if (hb_face_get_glyph_count(opened.get()) == 0) throw Error(fmt::format("{}: this is no font", path));
  hb_face_make_immutable(opened.get());
  auto* font = hb_font_create(opened.get());
  // Must be set before GlyphOf is called below, which reads it.
  _data->font.reset(font);
  // No scale is set, so HarfBuzz measures in the font's own units. With 1000 of them to the em, an
  // advance of 500 becomes 0.5.
  _data->unit = 1.0f / hb_face_get_upem(opened.get());
  if (GlyphOf(' ') == 0) throw Error(fmt::format("{}: the font has no characters; is the file whole?", path));

  // HarfBuzz makes up a plausible value for a measure that the font lacks.
  auto read = [&](hb_ot_metrics_tag_t tag) {
    hb_position_t value = 0;
    hb_ot_metrics_get_position_with_fallback(font, tag, &value);
    return value * _data->unit;
  };
  _metrics = {.ascent = read(HB_OT_METRICS_TAG_HORIZONTAL_ASCENDER),
              .descent = read(HB_OT_METRICS_TAG_HORIZONTAL_DESCENDER),
              .capHeight = read(HB_OT_METRICS_TAG_CAP_HEIGHT),
              .strikePosition = read(HB_OT_METRICS_TAG_STRIKEOUT_OFFSET),
              .underlinePosition = read(HB_OT_METRICS_TAG_UNDERLINE_OFFSET),
              .lineThickness = read(HB_OT_METRICS_TAG_UNDERLINE_SIZE)};
}

uint32_t FontShaper::GlyphOf(char32_t character) const {
  hb_codepoint_t glyph = 0;
  hb_font_get_nominal_glyph(_data->font.get(), character, &glyph);
  return glyph;
}

float FontShaper::AdvanceOf(uint32_t glyph) const {
  return hb_font_get_glyph_h_advance(_data->font.get(), glyph) * _data->unit;
}

void FontShaper::Shape(const Piece& piece, std::vector<ShapedGlyph>& glyphs) const {
  static thread_local Buffer buffer(hb_buffer_create());
  hb_buffer_clear_contents(buffer.get());
  // Gets the whole text, so that letters at the edges join with their neighbours and clusters
  // count bytes from the text's start, not from the piece's.
  hb_buffer_add_utf8(buffer.get(), piece.text.data(), static_cast<int>(piece.text.size()),
                     static_cast<unsigned>(piece.begin), static_cast<int>(piece.end - piece.begin));
  hb_buffer_set_direction(buffer.get(), piece.rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_script(buffer.get(), piece.script ? hb_script_t(piece.script) : HB_SCRIPT_COMMON);
  hb_buffer_set_language(buffer.get(),
                         hb_language_from_string(piece.language.data(), static_cast<int>(piece.language.size())));

  unsigned count;
  auto* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
  for (auto& info : std::span(infos, count)) {  // characters still; fonts have boxes for control characters
    // Must come before the next test, which would take a tab for a control character and leave it
    // no width.
    if (info.codepoint == '\t') info.codepoint = ' ';
    if (info.codepoint < ' ' || info.codepoint == 0x7F) info.codepoint = 0x200B;
  }

  // Switched off from the first cluster to the last. Ligatures that a script requires are other
  // features and stay.
  constexpr hb_feature_t apart[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, unsigned(-1)},
                                    {HB_TAG('c', 'l', 'i', 'g'), 0, 0, unsigned(-1)}};
  hb_shape(_data->font.get(), buffer.get(), apart, piece.ligatures ? 0 : std::size(apart));

  // Shaping may change the number of glyphs and move the arrays, so both are fetched anew. The
  // code points are glyph numbers from here on.
  infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
  auto* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
  float unit = _data->unit;
  for (unsigned i = 0; i < count; ++i) {
    glyphs.push_back({infos[i].codepoint, infos[i].cluster, positions[i].x_advance * unit,
                      positions[i].x_offset * unit, positions[i].y_offset * unit});
  }
}

uint32_t ScriptOf(char32_t character) {
  auto script = hb_unicode_script(hb_unicode_funcs_get_default(), character);
  bool any = script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
  return any ? 0 : uint32_t(script);
}

bool IsCursive(uint32_t script) {
  return script == HB_SCRIPT_ARABIC || script == HB_SCRIPT_SYRIAC || script == HB_SCRIPT_MONGOLIAN ||
         script == HB_SCRIPT_NKO || script == HB_SCRIPT_MANDAIC || script == HB_SCRIPT_ADLAM;
}

}  // namespace Vaziza::Engine
