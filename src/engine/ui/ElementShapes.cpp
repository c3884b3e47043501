/*
 * Turns the box style of an element into shapes: the background colour, then the picture, then the
 * border, each over the one before. AddStyledBox leads the way and describes the box to the other
 * functions in a PictureFrame. FindSource picks the picture; AddBackground then either cuts it
 * into nine slices or sizes, places and repeats it as tiles, each of which AddPicture fits into
 * the rounded box. The texture and the clip are state of the shapes that are being collected, so
 * whoever sets one resets it before returning.
 */
#include "engine/ui/ElementShapes.h"

#include "engine/graphics/Texture.h"

namespace Vaziza::Engine {

namespace {

struct Source {
  Ref<Texture> texture;
  Rect uv{0, 0, 1, 1};
  Vector2 size;  // in pixels of its own
  bool isDrawing = false;  // made of lines, for any size
};

// A sprite comes before a texture, and a texture before a path. For a path, the size of the area
// in screen pixels goes along with the request. Without any of them the source has no texture, and
// the caller draws no picture.
Source FindSource(const Background& background, Vector2 size, float pixelsPerUnit, InterfaceAssets& assets) {
  if (background.sprite) {
    auto& region = background.sprite->region;
    return {background.sprite->texture, background.sprite->Uv(), {region.width, region.height}};
  }
  if (auto& texture = background.texture) {
    return {texture, {0, 0, 1, 1}, {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())}};
  }
  if (!background.path) return {};
  auto& picture = assets.FindPicture(*background.path, {SaturateRounded<int>(size.x * pixelsPerUnit),
                                                        SaturateRounded<int>(size.y * pixelsPerUnit)});
  return {picture.texture, {0, 0, 1, 1}, picture.size, picture.isVector};
}

// Divides by the source's size, which must be above zero. A picture of 100 by 50 in an area of 200
// by 200 becomes 200 by 100 if contained and 400 by 200 if it covers; with a width of 50% and an
// automatic height it becomes 100 by 50.
Vector2 SizeOf(const BackgroundSize& wanted, const Rect& area, const Source& source) {
  const Vector2 own = source.size, fit{area.width / own.x, area.height / own.y};
  const bool isGiven = wanted != BoxStyle().backgroundSize;
  // A size equal to the default counts as not given. Pictures of pixels are then stretched over
  // the area, while drawings keep their proportions and fit inside.
  if (!isGiven && !source.isDrawing) return area.Size();
  if (!isGiven || wanted.SizeType() == BackgroundSizeType::Contain) return own * std::min(fit.x, fit.y);
  if (wanted.SizeType() == BackgroundSizeType::Cover) return own * std::max(fit.x, fit.y);
  const bool autoX = wanted.X().IsAuto(), autoY = wanted.Y().IsAuto();
  if (autoX && autoY) return own;
  const Vector2 size{wanted.X().ToPixels(area.width), wanted.Y().ToPixels(area.height)};
  if (autoX) return {size.y * own.x / own.y, size.y};
  if (autoY) return {size.x, size.x * own.y / own.x};
  return size;
}

// From the start of the area. Percentages put the same point of the picture on that of the area.
float PlaceOf(const BackgroundPosition& position, float room) {
  // The room is the area less the picture. For 200 less 50 it is 150, and 50% gives 75, which puts
  // the middle of the picture at 100, the middle of the area. A larger picture makes the room
  // negative, and the same sum still centres it.
  const float offset = position.offset.ToPixels(room);
  switch (position.keyword) {
    case BackgroundPositionKeyword::Bottom:
    case BackgroundPositionKeyword::Right: return room - offset;
    case BackgroundPositionKeyword::Top:
    case BackgroundPositionKeyword::Left: return offset;
    default: return room / 2 + offset;
  }
}

// Along one axis: tile i starts at first + i * step. Step and size differ if there are gaps
// between the tiles, or if there is a single tile, whose step is 0.
struct Tiles {
  float first, step, size;
  int count;
};

// Tiles are aligned to the area, but repeated ones fill everything from start to end, which
// reaches under the borders.
Tiles TilesOf(Repeat repeat, float place, float size, float areaStart, float areaSize, float start, float end) {
  constexpr int most = 1000;  // a picture of one pixel on a whole screen helps nobody
  // Resized so that a whole number fits, at least one: 30 in an area of 100 gives 3 tiles of 33.3.
  if (repeat == Repeat::Round && size > 0) size = areaSize / std::max(1.0f, std::round(areaSize / size));
  if (repeat == Repeat::Space && size > 0) {
    const int count = std::min(most, static_cast<int>(areaSize / size));
    // The first and the last tile touch the ends and the rest of the room is shared between them:
    // 3 tiles of 30 in 100 start at 0, 35 and 70. Fewer than two can't be spread, so a single one
    // is placed as usual.
    if (count > 1) return {areaStart, (areaSize - size) / static_cast<float>(count - 1), size, count};
    repeat = Repeat::NoRepeat;
  }
  if (repeat != Repeat::Repeat && repeat != Repeat::Round) return {areaStart + place, 0, size, 1};
  // Written this way round to catch NaN as well as zero and negative sizes.
  if (!(size > 0)) return {0, 0, 0, 0};
  // Steps by whole tiles to the last position that isn't after start. With an aligned tile at 10,
  // a size of 30 and a start of 0, the first is at -20; up to an end of 120 that takes 5 tiles.
  const float first = areaStart + place - std::ceil((areaStart + place - start) / size) * size;
  return {first, size, size, std::clamp(static_cast<int>(std::ceil((end - first) / size)), 0, most)};
}

void AddSlices(InterfaceShapes& shapes, const Rect& area, const Source& source, const BoxStyle& style) {
  // Cuts count pixels of the source; a cut larger than the source leaves no middle.
  auto cut = [](int32_t low, int32_t high, float size) {
    // The low side takes its cut first and the high side gets what remains: cuts of 80 and 50 in a
    // size of 100 become 80 and 20.
    const float a = std::clamp(static_cast<float>(low), 0.0f, size);
    return std::pair{a, std::clamp(static_cast<float>(high), 0.0f, size - a)};
  };
  const auto [left, right] = cut(style.slice.left, style.slice.right, source.size.x);
  const auto [top, bottom] = cut(style.slice.top, style.slice.bottom, source.size.y);
  // Shrinks all cuts alike if the opposite ones don't fit: 40 pixels of cuts in a width of 20 give
  // a scale of 0.5. The tiny minimum avoids a division by zero where nothing is cut.
  const float scale = std::min({std::max(style.sliceScale, 0.0f), area.width / std::max(left + right, 0.001f),
                                area.height / std::max(top + bottom, 0.001f)});
  const float x[] = {area.x, area.x + left * scale, area.Max().x - right * scale, area.Max().x};
  const float y[] = {area.y, area.y + top * scale, area.Max().y - bottom * scale, area.Max().y};
  const float u[] = {0, left / source.size.x, 1 - right / source.size.x, 1};
  // Texture coordinates count from the bottom, so v falls from 1 to 0 while the rows go down, and
  // a part's uv starts at its lower edge, v[row + 1].
  const float v[] = {1, 1 - top / source.size.y, bottom / source.size.y, 0};
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const Rect part{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
      if (part.IsEmpty()) continue;
      const Rect& whole = source.uv;
      const Rect uv{whole.x + u[column] * whole.width, whole.y + v[row + 1] * whole.height,
                    (u[column + 1] - u[column]) * whole.width, (v[row] - v[row + 1]) * whole.height};
      shapes.AddQuad(part, uv, style.tint);
    }
  }
}

void AddBackground(InterfaceShapes& shapes, const PictureFrame& frame, const Rect& area, const Source& source,
                   const BoxStyle& style, bool isUpright) {
  const Rect& box = frame.rect;
  shapes.SetTexture(source.texture);
  // Slices fill the whole box, borders included, and ignore the size, position and repetition of
  // the background.
  if (style.slice != Sides<int32_t>{}) {
    if (frame.radii != CornerRadii{}) shapes.SetClip(frame.Clip());
    AddSlices(shapes, box, source, style);
    shapes.SetClip({});
  } else {
    const Vector2 size = SizeOf(style.backgroundSize, area, source);
    const float x = PlaceOf(style.backgroundX, area.width - size.x);
    const float y = PlaceOf(style.backgroundY, area.height - size.y);
    const Tiles columns = TilesOf(style.backgroundRepeat.x, x, size.x, area.x, area.width, box.x, box.Max().x);
    Tiles rows = TilesOf(style.backgroundRepeat.y, y, size.y, area.y, area.height, box.y, box.Max().y);
    constexpr int most = 50'000;
    // Limits both axes together: with 1000 columns, at most 50 rows remain.
    rows.count = std::min(rows.count, most / std::max(columns.count, 1));
    for (int row = 0; row < rows.count; ++row) {
      for (int column = 0; column < columns.count; ++column) {
        const Rect tile{columns.first + columns.step * static_cast<float>(column),
                        rows.first + rows.step * static_cast<float>(row), columns.size, rows.size};
        // Smoothed edges would show as seams where tiles meet, so only a single tile gets them.
        const bool meetsOthers = rows.count > 1 || columns.count > 1;
        AddPicture(shapes, frame, tile, source.uv, style.tint, !isUpright && !meetsOthers);
      }
    }
  }
  shapes.SetTexture(nullptr);
}

// Tests the square around each rounded corner, not the curve itself. A part that touches none of
// them can be drawn without a clip.
bool ReachesCorners(const Rect& part, const PictureFrame& frame) {
  const Vector2 min = frame.rect.Min(), max = frame.rect.Max();
  const CornerRadii& r = frame.radii;
  return part.Overlaps({min.x, min.y, r.topLeft, r.topLeft}) ||
         part.Overlaps({max.x - r.topRight, min.y, r.topRight, r.topRight}) ||
         part.Overlaps({max.x - r.bottomRight, max.y - r.bottomRight, r.bottomRight, r.bottomRight}) ||
         part.Overlaps({min.x, max.y - r.bottomLeft, r.bottomLeft, r.bottomLeft});
}

}  // namespace

// Percentages refer to the shorter side: 50% of a box of 200 by 50 is a radius of 25. Negative
// radii count as zero.
CornerRadii RadiiOf(const BoxStyle& style, Vector2 size) {
  auto radius = [&](Length length) { return std::max(0.0f, length.ToPixels(std::min(size.x, size.y))); };
  return CornerRadii{radius(style.topLeftRadius), radius(style.topRightRadius), radius(style.bottomRightRadius),
                     radius(style.bottomLeftRadius)}
      .Within({0, 0, size.x, size.y});
}

// Each radius shrinks by the larger distance of the part from the two edges at that corner: 10
// becomes 6 for a part that starts 3 from the left and 4 from the top.
CornerRadii RadiiWithin(const BoxStyle& style, Vector2 size, const Rect& part) {
  const CornerRadii outer = RadiiOf(style, size);
  auto inner = [&](float radius, float x, float y) { return std::max(0.0f, radius - std::max(x, y)); };
  const float right = size.x - part.Max().x, bottom = size.y - part.Max().y;
  return {inner(outer.topLeft, part.x, part.y), inner(outer.topRight, right, part.y),
          inner(outer.bottomRight, right, bottom), inner(outer.bottomLeft, part.x, bottom)};
}

// The radii shrink by as much as the edges move in, so the curves keep their centres.
InterfaceShapes::Clip PictureFrame::Clip() const {
  auto inner = [&](float radius) { return std::max(0.0f, radius - inset); };
  return {{rect.x + inset, rect.y + inset, rect.width - 2 * inset, rect.height - 2 * inset},
          {inner(radii.topLeft), inner(radii.topRight), inner(radii.bottomRight), inner(radii.bottomLeft)}};
}

void AddPicture(InterfaceShapes& shapes, const PictureFrame& frame, const Rect& place, const Rect& uv, Color tint,
                bool isSmooth) {
  // Maps a part of the place to its share of uv, flipped vertically. The top quarter of a place
  // that shows the full texture gets a y of 0.75 and a height of 0.25. The place must have a size,
  // as it is divided by.
  auto uvOf = [&](const Rect& part) {
    const Vector2 unit{uv.width / place.width, uv.height / place.height};
    return Rect{uv.x + (part.x - place.x) * unit.x, uv.y + (place.Max().y - part.Max().y) * unit.y,
                part.width * unit.x, part.height * unit.y};
  };
  constexpr float hair = 0.01f;  // by which rounding can make a picture too small
  // A picture that covers all that can be seen is drawn as the rounded box itself, which needs no
  // clip. Where it ends short of the box, opaque borders hide the rest.
  if (place.x <= frame.seen.x + hair && place.y <= frame.seen.y + hair &&
      place.Max().x >= frame.seen.Max().x - hair && place.Max().y >= frame.seen.Max().y - hair) {
    return shapes.AddBox(frame.rect, frame.radii, tint, uvOf(frame.rect), frame.inset);
  }
  const Rect shown = Intersection(place, frame.rect);
  if (shown.IsEmpty()) return;
  if (ReachesCorners(shown, frame)) shapes.SetClip(frame.Clip());
  if (isSmooth) shapes.AddBox(shown, {}, tint, uvOf(shown));
  else shapes.AddQuad(shown, uvOf(shown), tint);
  shapes.SetClip({});
}

void AddStyledBox(InterfaceShapes& shapes, const ElementInternals& element, const MeshPurpose& purpose,
                  InterfaceAssets& assets) {
  const BoxStyle& style = *element.style.box;
  const Rect box{0, 0, purpose.size.x, purpose.size.y};
  // Borders are as thick as whole pixels, at least one.
  auto thickness = [&](float width) {
    // Cuts down to whole pixels: 1.4 at 2 pixels per unit is 2.8, so 2 pixels or 1 unit. The 0.01
    // keeps a width that rounding left just below a whole pixel from losing that pixel.
    return width > 0 ? std::max(1.0f, std::floor(width * purpose.pixelsPerUnit + 0.01f)) / purpose.pixelsPerUnit : 0;
  };
  const Sides<float>& border = element.style.layout->border;
  const Sides<float> widths{thickness(border.left), thickness(border.top), thickness(border.right),
                            thickness(border.bottom)};
  const Rect area{widths.left, widths.top, box.width - widths.left - widths.right,
                  box.height - widths.top - widths.bottom};

  PictureFrame frame{box, RadiiOf(style, purpose.size), box};
  const float thinnest = std::min({widths.left, widths.top, widths.right, widths.bottom});
  const Sides<Color>& color = style.borderColor;
  // Opaque borders on all four sides hide what is under them. The picture then has to cover only
  // the area inside, and the fill is drawn in by up to a pixel, at most half the thinnest border,
  // so that its edge stays beneath them.
  if (thinnest > 0 && std::min({color.left.a, color.top.a, color.right.a, color.bottom.a}) >= 1) {
    frame.seen = area;
    frame.inset = std::min(thinnest / 2, 1 / purpose.pixelsPerUnit);
  }
  if (style.backgroundColor.a > 0) {
    // Only an upright box with square corners can do without the smoothed edges of AddBox.
    if (frame.radii == CornerRadii{} && purpose.isUpright) shapes.AddQuad(box, {}, style.backgroundColor);
    else shapes.AddBox(box, frame.radii, style.backgroundColor, {}, frame.inset);
  }
  if (style.tint.a > 0) {
    const Source source = FindSource(style.background, area.Size(), purpose.pixelsPerUnit, assets);
    // The sizes of the source and the area are divided by later on, so empty ones have to end
    // here.
    if (source.texture && source.size.x > 0 && source.size.y > 0 && !area.IsEmpty()) {
      AddBackground(shapes, frame, area, source, style, purpose.isUpright);
    }
  }
  auto isSeen = [](float width, const Color& color) { return width > 0 && color.a > 0; };
  // One visible side is enough, for AddBorder takes all four at once.
  if (isSeen(widths.left, style.borderColor.left) || isSeen(widths.top, style.borderColor.top) ||
      isSeen(widths.right, style.borderColor.right) || isSeen(widths.bottom, style.borderColor.bottom)) {
    shapes.AddBorder(box, frame.radii, widths, style.borderColor);
  }
}

}  // namespace Vaziza::Engine
