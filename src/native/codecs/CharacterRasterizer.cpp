/*
 * Draws avatars from pieces of SVG art, either group by group into an atlas or as one picture with
 * a background and perhaps a shadow. Both ways go through Draw, which maps a box of the skeleton
 * onto a box of the picture. For the atlas, Place has to write each atlasRect first: slots find
 * theirs through their group pointer, which must therefore lead into the array of groups passed
 * in.
 */
#include "native/codecs/Canvas.h"
#include "native/codecs/SvgValues.h"

namespace Vaziza {

using namespace Codecs;
using namespace CharacterRasterizer;

namespace {

constexpr int MaxAtlasSize = 4096;  // what every device can hold
constexpr int MaxBlur = 16;         // radius, and times over

Box BoxOf(const RectInt& rect) {  // either side may be negative
  Box box;
  box.Include(rect.x, rect.y);
  // Added as doubles, since the sum of two large integers could overflow.
  box.Include(double(rect.x) + rect.width, double(rect.y) + rect.height);
  return box;
}

// Draws the part of the skeleton in `from` over the area `to` of the picture.
void Draw(const Slot& slot, cairo_t* cairo, const Box& from, const Box& to) {
  if (from.IsEmpty() || to.IsEmpty()) return;
  std::unique_ptr<SvgDocument> parsed;
  if (!slot.svg) {  // one unreadable piece of clothing leaves the others on
    parsed = OrNull([&] {
      return SvgDocument::Parse({reinterpret_cast<const char*>(slot.data), slot.data ? slot.dataSize : 0}, false);
    });
  }
  const SvgDocument* svg = slot.svg ? slot.svg : parsed.get();
  if (!svg) return;
  cairo_save(cairo);
  cairo_rectangle(cairo, to.left, to.top, to.Width(), to.Height());
  cairo_clip(cairo);
  // Cairo applies the last of these steps to a point first. With from.left 100, to.left 10 and
  // twice the size, x = 125 becomes 25, then 50, then 60.
  cairo_translate(cairo, to.left, to.top);
  cairo_scale(cairo, to.Width() / from.Width(), to.Height() / from.Height());
  cairo_translate(cairo, -from.left, -from.top);
  svg->Draw(cairo, {slot.colorSwaps, size_t(std::max(slot.colorSwapCount, 0))});
  cairo_restore(cairo);
}

// Gives each group a place in the atlas: side by side in rows, the highest first. Answers the size, or none if they
// don't fit.
std::optional<Vector2Int> Place(std::span<Group> groups, double scale, int padding) {
  std::vector<RectInt*> places;
  double area = 0;
  int widest = 0;
  for (Group& group : groups) {
    Box box = BoxOf(group.rect);
    // The small deduction keeps a product that should be 729 but comes out a hair above from
    // taking 730 pixels. The cap keeps the conversion to int in range and is still too wide or
    // high to fit.
    auto size = [&](double length) { return int(std::min(std::ceil(length * scale - 1e-6), MaxAtlasSize + 1.0)); };
    group.atlasRect = {0, 0, size(box.Width()), size(box.Height())};
    widest = std::max(widest, group.atlasRect.width);
    area += double(group.atlasRect.width + padding) * (group.atlasRect.height + padding);
    places.push_back(&group.atlasRect);
  }
  std::ranges::sort(places, std::greater(), &RectInt::height);
  // Aims at a square, but leaves room for the widest group in a row of its own. Four groups of 100
  // by 100 without padding have an area of 40000, which gives a width of 200 and two rows.
  Vector2Int atlas{std::max(widest + 2 * padding, int(std::min(std::sqrt(area), double(MaxAtlasSize)))), 0};
  int x = padding, y = padding, rowHeight = 0;
  for (RectInt* place : places) {
    if (x + place->width + padding > atlas.x) {
      x = padding;
      y += rowHeight + padding;
      rowHeight = 0;
    }
    place->x = x;
    place->y = y;
    x += place->width + padding;
    rowHeight = std::max(rowHeight, place->height);
    if (y + rowHeight + padding > MaxAtlasSize) return std::nullopt;
  }
  atlas.y = y + rowHeight + padding;
  return atlas.x <= MaxAtlasSize ? std::optional(atlas) : std::nullopt;
}

// Replaces each value by the mean of its neighbours; beyond the ends there is nothing.
void Blur(uint8_t* values, int count, int step, int radius) {
  // The copy is needed because values are overwritten while the running sum still has to drop the
  // old ones. Zeros stand at both ends, with one more for the last step. With radius 1, the values
  // 0 90 0 become 30 30 30.
  std::vector<int> before(count + 2 * radius + 1);
  for (int i = 0; i < count; ++i) before[i + radius] = values[i * step];
  int width = 2 * radius + 1, sum = 0;
  for (int i = 0; i < width; ++i) sum += before[i];
  for (int i = 0; i < count; ++i) {
    values[i * step] = uint8_t((sum + radius) / width);
    sum += before[i + width] - before[i];
  }
}

void DrawShadow(cairo_t* cairo, const Canvas& character, int width, int height, const Shadow& shadow) {
  if (!(shadow.scale > 0)) return;
  int factor = std::max(shadow.blurDownSample, 1);
  int radius = int(std::min(shadow.blurRadius, uint32_t(MaxBlur))),
      times = std::clamp(shadow.blurIterations, 0, MaxBlur);
  int margin = radius * times;  // what the blur spreads into
  // Rounded up, so that the last pixels are not lost: a width of 101 at factor 4 gives 26, and a
  // margin of 6 makes it 38.
  int smallWidth = (width - 1) / factor + 1 + 2 * margin, smallHeight = (height - 1) / factor + 1 + 2 * margin;
  Canvas small(smallWidth, smallHeight, CAIRO_FORMAT_A8);
  cairo_translate(small, margin, margin);
  cairo_scale(small, 1.0 / factor, 1.0 / factor);
  cairo_set_source_surface(small, character.Surface(), 0, 0);
  cairo_paint(small);

  // Cairo must finish its drawing before the bytes are touched, and be told of the change
  // afterwards.
  cairo_surface_flush(small.Surface());
  uint8_t* alpha = cairo_image_surface_get_data(small.Surface());
  int stride = cairo_image_surface_get_stride(small.Surface());
  for (int i = 0; i < times; ++i) {
    for (int y = 0; y < smallHeight; ++y) Blur(alpha + y * stride, smallWidth, 1, radius);
    for (int x = 0; x < smallWidth; ++x) Blur(alpha + x, smallHeight, stride, radius);
  }
  cairo_surface_mark_dirty(small.Surface());

  cairo_save(cairo);
  cairo_translate(cairo, width / 2.0 + shadow.offsetX, height / 2.0 + shadow.offsetY);
  cairo_scale(cairo, shadow.scale, shadow.scale);
  cairo_translate(cairo, -width / 2.0, -height / 2.0);
  cairo_scale(cairo, factor, factor);
  Color color = ToColor(shadow.color);
  cairo_set_source_rgba(cairo, color.r, color.g, color.b, color.a);
  // Shifted back by the margin, so that the blurred silhouette lies over the place it was taken
  // from.
  cairo_mask_surface(cairo, small.Surface(), -margin, -margin);
  cairo_restore(cairo);
}

}  // namespace

NativeImageData* RenderCharacterAtlas(Group* groups, int32_t groupCount, const Slot* slots, int32_t slotCount,
                                      int32_t scale, bool premultiplied, int32_t padding, bool) {
  return OrNull([&]() -> NativeImageData* {
    if (groupCount < 1 || scale < 1) return nullptr;
    std::span all(groups, size_t(groupCount));
    padding = std::clamp(padding, 0, MaxAtlasSize);
    std::optional<Vector2Int> size;
    // Each try rewrites every atlasRect, and those of the one that fits remain. From scale 2 it
    // goes on to 1.8 and 1.62. Padding doesn't shrink, so a very large one ends in null.
    for (double factor = scale; !(size = Place(all, factor, padding)); factor *= 0.9) {
      if (factor < 1e-3) return nullptr;
    }
    Canvas cairo(size->x, size->y);
    for (const Slot& slot : std::span(slots, size_t(std::max(slotCount, 0)))) {
      Draw(slot, cairo, BoxOf(slot.group->rect), BoxOf(slot.group->atlasRect));
    }
    return cairo.ToImage(Canvas::Rows::TopFirst, premultiplied);
  });
}

NativeImageData* RenderCharacter(const Options* options) {
  return OrNull([&] {
    int width = options->imageWidth, height = options->imageHeight;
    Canvas picture(width, height), character(width, height);
    Box shown;
    for (const Group& group : std::span(options->groups, size_t(std::max(options->groupCount, 0)))) {
      if (Box box = BoxOf(group.rect); !box.IsEmpty()) shown.Include(box);
    }
    if (!shown.IsEmpty()) {  // a picture of other proportions shows more of the character
      // Skeleton pixels per picture pixel; the larger ratio lets both sides fit. A box of 100 by
      // 200 in a picture of 200 by 200 gives 1, and 50 more show on its left and right.
      double unit = std::max(shown.Width() / width, shown.Height() / height);
      double x = (shown.left + shown.right) / 2, y = (shown.top + shown.bottom) / 2;
      shown = {x - width * unit / 2, y - height * unit / 2, x + width * unit / 2, y + height * unit / 2};
    }
    for (const Slot& slot : std::span(options->slots, size_t(std::max(options->slotCount, 0)))) {
      Draw(slot, character, shown, {0, 0, double(width), double(height)});
    }

    Color background = ToColor(options->background->color);
    cairo_set_source_rgba(picture, background.r, background.g, background.b, background.a);
    cairo_paint(picture);
    // The character must be complete by now, as its opacity makes the shadow, and is painted last
    // to lie in front.
    if (options->shadow) DrawShadow(picture, character, width, height, *options->shadow);
    cairo_set_source_surface(picture, character.Surface(), 0, 0);
    cairo_paint(picture);
    return picture.ToImage(Canvas::Rows::BottomFirst);
  });
}

}  // namespace Vaziza
