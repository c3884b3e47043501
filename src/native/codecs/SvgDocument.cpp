/*
 * Draws parsed SVG documents with Cairo, measures what they paint and offers both loading and
 * rasterizing to the client. A document is a flat list of steps, in which groups and masks are
 * opened and closed, so the two visitors, Drawing and Measuring, each keep a stack. Between steps
 * the context has no transformation: paths are transformed before they are handed over, and the
 * pen's matrix is set just for a stroke. RasterizeSVG lays several documents over each other on
 * one canvas.
 */
#include "native/codecs/SvgDocument.h"

#include "base/Usage.h"
#include "native/codecs/Canvas.h"
#include "native/codecs/SvgValues.h"

namespace Vaziza {

using namespace Codecs;

namespace {

// Expects a context without transformation.
void SetPath(cairo_t* cairo, const SvgDocument::Path& path, const cairo_matrix_t& toDevice) {
  // The record below merely points into this vector, which has to live until Cairo has copied the
  // path.
  auto device = Transform(path, toDevice);
  cairo_path_t all{CAIRO_STATUS_SUCCESS, device.data(), int(device.size())};
  cairo_new_path(cairo);
  cairo_append_path(cairo, &all);
}

// Leaves the context with the pen's transformation.
void SetPen(cairo_t* cairo, const SvgDocument::Pen& pen, const cairo_matrix_t& toDevice) {
  // The path is already fixed in device units, so this matrix bends the pen and its dashes but not
  // the line they follow.
  cairo_matrix_t matrix = Chain(pen.matrix, toDevice);
  cairo_set_matrix(cairo, &matrix);
  // Of much wider ones, Cairo rounds the corners for minutes, or it has no memory for that and draws nothing more.
  const double widest = (1 << 20) / std::hypot(matrix.xx, matrix.xy, std::hypot(matrix.yx, matrix.yy));
  cairo_set_line_width(cairo, std::min(pen.width, widest));
  cairo_set_line_cap(cairo, pen.cap);
  cairo_set_line_join(cairo, pen.join);
  cairo_set_miter_limit(cairo, pen.miterLimit);
  // Set even when there are no dashes, or those of an earlier shape would go on.
  cairo_set_dash(cairo, pen.dashes.data(), int(pen.dashes.size()), pen.dashOffset);
}

// Makes a mask out of what was drawn. The weights add up to 256, so white gives 255 and pure red
// 53. The colours are premultiplied, so a half transparent white counts half.
void TurnLightnessIntoOpacity(cairo_pattern_t* group) {
  cairo_surface_t* surface;
  if (cairo_pattern_get_surface(group, &surface) != CAIRO_STATUS_SUCCESS) return;
  // Cairo has to finish its drawing before the pixels are touched, and to be told afterwards that
  // they changed.
  cairo_surface_flush(surface);
  uint8_t* data = cairo_image_surface_get_data(surface);
  int width = cairo_image_surface_get_width(surface), height = cairo_image_surface_get_height(surface);
  for (int y = 0; y < height; ++y) {
    auto argb = reinterpret_cast<uint32_t*>(data + size_t(y) * cairo_image_surface_get_stride(surface));
    for (int x = 0; x < width; ++x) {
      uint32_t red = argb[x] >> 16 & 255, green = argb[x] >> 8 & 255, blue = argb[x] & 255;
      argb[x] = (red * 54 + green * 183 + blue * 19) >> 8 << 24;
    }
  }
  cairo_surface_mark_dirty(surface);
}

class Drawing {
 public:
  Drawing(const SvgDocument& document, cairo_t* cairo, std::span<const ColorSwap> swaps)
      : _document(document), _cairo(cairo), _swapped(document.colors) {
    cairo_get_matrix(cairo, &_toDevice);
    // Each colour is compared as the document has it, so swaps don't chain: with red to blue and
    // blue to green, red ends up blue. Of two swaps for one colour, the first counts.
    for (Color32& color : _swapped) {
      auto swap = std::ranges::find(swaps, color, &ColorSwap::from);
      if (swap != swaps.end()) color = swap->to;
    }
  }

  void operator()(const SvgDocument::Shape& shape) {
    SetPath(_cairo, shape.path, _toDevice);
    cairo_set_fill_rule(_cairo, shape.fillRule);
    // Keeps the path, which the stroke needs as well.
    if (SetSource(shape.fill)) cairo_fill_preserve(_cairo);
    if (!SetSource(shape.stroke)) return;
    SetPen(_cairo, shape.pen, _toDevice);
    cairo_stroke(_cairo);
    // Takes back the pen's matrix, for the next SetPath.
    cairo_identity_matrix(_cairo);
  }

  void operator()(const SvgDocument::BeginGroup& group) {
    cairo_save(_cairo);
    for (const auto& clip : group.clips) {
      SetPath(_cairo, clip.path, _toDevice);
      cairo_set_fill_rule(_cairo, clip.fillRule);
      cairo_clip(_cairo);
    }
    // Drawn apart, so that the opacity applies to the group as a whole and its shapes don't show
    // through each other.
    if (group.opacity < 1 || group.isMasked) cairo_push_group(_cairo);
    _groups.push_back({group.opacity, nullptr});
  }

  // Comes after the content of a masked group, which is taken off here; what follows until the end
  // of the group is drawn as the mask.
  void operator()(const SvgDocument::BeginMask& mask) {
    _groups.back().masked.reset(cairo_pop_group(_cairo));
    _groups.back().isMaskedByOpacity = mask.byOpacity;
    cairo_push_group(_cairo);
    ++_maskDepth;
  }

  void operator()(const SvgDocument::EndGroup&) {
    auto& group = _groups.back();
    if (group.masked) {
      CairoPattern mask(cairo_pop_group(_cairo));
      --_maskDepth;
      if (!group.isMaskedByOpacity) TurnLightnessIntoOpacity(mask.get());
      // The masked content goes into a group of its own, so that the group's opacity can be
      // applied to it below.
      cairo_push_group(_cairo);
      cairo_set_source(_cairo, group.masked.get());
      cairo_mask(_cairo, mask.get());
    }
    // Matches the push in BeginGroup, or the one just above.
    if (group.opacity < 1 || group.masked) {
      cairo_pop_group_to_source(_cairo);
      cairo_paint_with_alpha(_cairo, group.opacity);
    }
    _groups.pop_back();
    cairo_restore(_cairo);
  }

 private:
  struct Group {
    double opacity;
    CairoPattern masked;
    bool isMaskedByOpacity = false;
  };

  // Inside a mask, a swapped colour would have another lightness and change what shows through.
  const Color32& ColorAt(size_t index) const { return (_maskDepth > 0 ? _document.colors : _swapped)[index]; }

  // False if nothing would show.
  bool SetSource(const SvgDocument::Paint& paint) {
    // The source is then still that of an earlier shape, so the caller must not paint.
    if (paint.kind == SvgDocument::Paint::None || paint.opacity <= 0) return false;
    if (paint.kind == SvgDocument::Paint::Solid) {
      Color color = ToColor(ColorAt(paint.index));
      cairo_set_source_rgba(_cairo, color.r, color.g, color.b, color.a * paint.opacity);
      return color.a > 0;
    }
    // Unpacks by position: the names have to follow the order of the gradient's members.
    const auto& [isRadial, from, to, extend, matrix, stops] = _document.gradients[paint.index];
    CairoPattern pattern(isRadial ? cairo_pattern_create_radial(from.x, from.y, from.radius, to.x, to.y, to.radius)
                                  : cairo_pattern_create_linear(from.x, from.y, to.x, to.y));
    for (const auto& stop : stops) {
      Color color = ToColor(ColorAt(stop.color));
      double opacity = color.a * stop.opacity * paint.opacity;
      cairo_pattern_add_color_stop_rgba(pattern.get(), stop.offset, color.r, color.g, color.b, opacity);
    }
    // Cairo wants the way from the context to the gradient, hence the inverse. A gradient squeezed
    // flat has none and paints nothing.
    cairo_matrix_t toGradient = Chain(matrix, _toDevice);
    if (cairo_matrix_invert(&toGradient) != CAIRO_STATUS_SUCCESS) return false;
    cairo_pattern_set_matrix(pattern.get(), &toGradient);
    cairo_pattern_set_extend(pattern.get(), extend);
    // Cairo ties the pattern to the matrix in force at this moment, so SetPen may change it
    // afterwards without moving the gradient.
    cairo_set_source(_cairo, pattern.get());
    return true;
  }

  const SvgDocument& _document;
  cairo_t* _cairo;
  std::vector<Color32> _swapped;
  cairo_matrix_t _toDevice;
  std::vector<Group> _groups;
  int _maskDepth = 0;  // masks keep the colours that they were drawn in
};

// Adds up the box of what the steps paint, in the units of the document. Clips count with their
// boxes and not their outlines, and masks don't narrow anything, so the result may be larger than
// what shows.
class Measuring {
 public:
  void operator()(const SvgDocument::Shape& shape) {
    Box box;
    if (shape.fill.kind != SvgDocument::Paint::None) box = BoxOf(shape.path);
    if (shape.stroke.kind != SvgDocument::Paint::None) {
      cairo_matrix_t unit;
      cairo_matrix_init_identity(&unit);
      SetPath(_cairo, shape.path, unit);
      SetPen(_cairo, shape.pen, unit);
      double x[2], y[2];
      cairo_stroke_extents(_cairo, &x[0], &y[0], &x[1], &y[1]);
      // The extents come in the units of the pen, which may turn or slant, so all four corners are
      // taken back: 0 to 3 are (x0, y0), (x1, y0), (x0, y1) and (x1, y1).
      for (int corner = 0; corner < 4; ++corner) {
        double cornerX = x[corner % 2], cornerY = y[corner / 2];
        cairo_user_to_device(_cairo, &cornerX, &cornerY);
        box.Include(cornerX, cornerY);
      }
      cairo_identity_matrix(_cairo);
    }
    box = box.Within(_clips.back());
    if (!box.IsEmpty()) painted.Include(box);
  }

  void operator()(const SvgDocument::BeginGroup& group) {
    Box box = _clips.back();
    for (const auto& clip : group.clips) box = box.Within(BoxOf(clip.path));
    _clips.push_back(box);
  }

  void operator()(const SvgDocument::BeginMask&) { _clips.back() = {}; }  // it paints nothing itself
  void operator()(const SvgDocument::EndGroup&) { _clips.pop_back(); }

  Box painted;

 private:
  // Nothing is drawn on it; stroke extents don't depend on the size of the surface.
  Canvas _cairo{1, 1, CAIRO_FORMAT_A8};
  // The first entry has no bounds and stays below those of the groups, so there is a box to cut
  // with outside of them too.
  std::vector<Box> _clips{{-INFINITY, -INFINITY, INFINITY, INFINITY}};
};

}  // namespace

void SvgDocument::Draw(cairo_t* cairo, std::span<const ColorSwap> swaps) const {
  cairo_save(cairo);
  if (staysInRect) {
    cairo_rectangle(cairo, rect.x, rect.y, rect.width, rect.height);
    cairo_clip(cairo);
  }
  // Has to be made before the matrix is reset, because it reads the way to the device from the
  // context. The clip above needs that matrix too, as the rectangle is in document units.
  Drawing drawing(*this, cairo, swaps);
  cairo_identity_matrix(cairo);
  constexpr double longest = 2;  // a small file may paint over all of a large picture, thousands of times
  const double end = SecondsWorked() + longest;
  for (const Step& step : steps) {
    std::visit(drawing, step);
    // Looked at between steps, so a single step may run longer. The context is left with open
    // groups, and the caller has to give it up.
    if (SecondsWorked() > end) throw Error("An SVG document takes too long");
  }
  cairo_restore(cairo);
  cairo_new_path(cairo);  // the last shape would become a part of the next clip
}

// The document's own rectangle is not applied here, even where Draw clips to it.
Box SvgDocument::PaintedBox() const {
  Measuring measuring;
  for (const Step& step : steps) std::visit(measuring, step);
  return measuring.painted;
}

size_t SvgDocument::SizeInBytes() const {
  size_t size = sizeof *this + colors.size() * sizeof(Color32) + steps.size() * sizeof(Step);
  for (const auto& gradient : gradients) size += sizeof gradient + gradient.stops.size() * sizeof(Stop);
  for (const Step& step : steps) {
    if (auto shape = std::get_if<Shape>(&step)) size += shape->path.size() * sizeof shape->path[0];
  }
  return size;
}

// The two results are written once parsing has succeeded; on null they keep their old values. The
// caller releases the document with SvgFree.
SvgDocument* SvgLoad(const char* text, RectInt* rect, int32_t* estimatedSizeInBytes, bool legacy) {
  return OrNull([&]() -> SvgDocument* {
    if (!text) return nullptr;
    auto document = SvgDocument::Parse(text, legacy);
    *rect = document->rect;
    *estimatedSizeInBytes = int32_t(document->SizeInBytes());
    return document.release();
  });
}

void SvgFree(SvgDocument* svg) { delete svg; }

NativeImageData* RasterizeSVG(const SvgLayer* layers, int32_t layerCount, int32_t width, int32_t height,
                              int32_t padding, int32_t scale) {
  return OrNull([&] {
    std::span all(layers, size_t(std::max(layerCount, 0)));
    Canvas cairo(width, height);
    double left = std::max(padding, 0), roomX = width - 2 * left, roomY = height - 2 * left;
    double factor = scale;
    // Below 1, the scale is the largest at which every layer fits into the room. With 100 x 100
    // and a padding of 10, art of 40 x 20 allows 2 across and 4 down, so 2 is taken. If no layer
    // has a width, the factor stays infinite, but then none is drawn.
    if (scale < 1) {
      factor = INFINITY;
      for (const SvgLayer& layer : all) {
        const RectInt& art = layer.svg->rect;
        if (art.width > 0) factor = std::min({factor, roomX / art.width, roomY / art.height});
      }
    }
    for (const SvgLayer& layer : all) {
      const RectInt& art = layer.svg->rect;
      // Padding that leaves no room makes the factor zero or less, and the image stays empty.
      if (art.width == 0 || factor <= 0) continue;
      cairo_save(cairo);
      // Takes effect from the last call to the first: the pivot of the art moves to the origin, is
      // scaled there and lands on the same pivot of the room. With 0.5, the middle lies on the
      // middle.
      cairo_translate(cairo, left + layer.pivotX * roomX, left + layer.pivotY * roomY);
      cairo_scale(cairo, factor, factor);
      cairo_translate(cairo, -art.x - layer.pivotX * art.width, -art.y - layer.pivotY * art.height);
      layer.svg->Draw(cairo, {layer.swaps, size_t(std::max(layer.swapCount, 0))});
      cairo_restore(cairo);
    }
    // The same order of rows as in Image::SetFrame.
    return cairo.ToImage(Canvas::Rows::BottomFirst);
  });
}

}  // namespace Vaziza
