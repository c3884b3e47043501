#pragma once
#include <cairo/cairo.h>

#include "native/codecs/Codecs.h"

namespace Vaziza {

namespace Codecs {
struct Box;
}

// A parsed SVG document: drawing steps in the document's units. Colours stand apart in a table, so that each drawing
// can swap them.
struct SvgDocument {
  using Path = std::vector<cairo_path_data_t>;

  struct Stop {
    double offset, opacity;
    size_t color;
  };
  struct Circle {
    double x, y, radius;
  };
  struct Gradient {
    bool isRadial;
    Circle from, to;  // of a linear one, the centres count
    cairo_extend_t extend;
    cairo_matrix_t matrix;  // to the document
    std::vector<Stop> stops;
  };
  struct Paint {
    enum { None, Solid, Gradient } kind = None;
    size_t index = 0;  // in colors or gradients
    double opacity = 1;
  };

  struct Pen {
    cairo_matrix_t matrix;  // lines are as wide as the shape's own units say, and these may be stretched
    double width, miterLimit, dashOffset;
    std::vector<double> dashes;
    cairo_line_cap_t cap;
    cairo_line_join_t join;
  };
  struct Shape {
    Path path;
    cairo_fill_rule_t fillRule;
    Paint fill, stroke;
    Pen pen;
  };
  struct Clip {
    Path path;
    cairo_fill_rule_t fillRule;
  };
  struct BeginGroup {
    double opacity;
    bool isMasked;
    std::vector<Clip> clips;  // what remains lies in all of them
  };
  struct BeginMask {  // what follows, up to the end of the group, tells how much remains of the group so far
    bool byOpacity;   // rather than by lightness
  };
  struct EndGroup {};
  using Step = std::variant<Shape, BeginGroup, BeginMask, EndGroup>;

  static std::unique_ptr<SvgDocument> Parse(std::string_view text, bool legacy);  // throws

  void Draw(cairo_t* cairo, std::span<const ColorSwap> swaps) const;  // at the context's transformation
  Codecs::Box PaintedBox() const;
  size_t SizeInBytes() const;

  RectInt rect;
  bool staysInRect = false;
  std::vector<Step> steps;
  std::vector<Color32> colors;
  std::vector<Gradient> gradients;
};

}  // namespace Vaziza
