/*
 * Owns a cairo surface and the context that draws on it, and copies the finished pixels into a new
 * image. A Canvas converts to its context, so drawing code passes it straight to cairo functions.
 */
#pragma once
#include <cairo/cairo.h>

#include "native/codecs/Picture.h"

namespace Vaziza::Codecs {

struct CairoDelete {
  void operator()(cairo_t* cairo) const { cairo_destroy(cairo); }
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
  void operator()(cairo_pattern_t* pattern) const { cairo_pattern_destroy(pattern); }
};
using CairoPattern = std::unique_ptr<cairo_pattern_t, CairoDelete>;

// A picture to draw on, transparent at first.
class Canvas {
 public:
  Canvas(int width, int height, cairo_format_t format = CAIRO_FORMAT_ARGB32);  // throws when it is too large
  operator cairo_t*() const { return _cairo.get(); }
  cairo_surface_t* Surface() const { return _surface.get(); }

  enum class Rows { TopFirst, BottomFirst };
  // Reads four bytes a pixel, so it doesn't suit a canvas of format A8. The caller owns the
  // result.
  NativeImageData* ToImage(Rows rows, bool premultiplied = false) const;

 private:
  int _width, _height;
  std::unique_ptr<cairo_surface_t, CairoDelete> _surface;
  std::unique_ptr<cairo_t, CairoDelete> _cairo;
};

}  // namespace Vaziza::Codecs
