#include "engine/ui/ElementShapes.h"

#include "engine/graphics/Texture.h"

namespace Vaziza::Engine {

namespace {

struct Source {
  Ref<Texture> texture;
  Rect uv{0, 0, 1, 1};
  Vector2 size;  // in pixels of its own
  bool keepsProportions = false;
};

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

Vector2 SizeOf(const BackgroundSize& wanted, const Rect& area, Vector2 source, bool keepsProportions) {
  const Vector2 fit{area.width / source.x, area.height / source.y};
  if (wanted.SizeType() == BackgroundSizeType::Cover) return source * std::max(fit.x, fit.y);
  if (wanted.SizeType() == BackgroundSizeType::Contain) return source * std::min(fit.x, fit.y);
  const bool autoX = wanted.X().IsAuto(), autoY = wanted.Y().IsAuto();
  if (autoX && autoY) return source;
  const Vector2 size{wanted.X().ToPixels(area.width), wanted.Y().ToPixels(area.height)};
  if (autoX) return {size.y * source.x / source.y, size.y};
  if (autoY) return {size.x, size.x * source.y / source.x};
  return keepsProportions ? source * std::min(size.x / source.x, size.y / source.y) : size;
}

// From the start of the area. Percentages put the same point of the picture on that of the area.
float PlaceOf(const BackgroundPosition& position, float room) {
  const float offset = position.offset.ToPixels(room);
  switch (position.keyword) {
    case BackgroundPositionKeyword::Bottom:
    case BackgroundPositionKeyword::Right: return room - offset;
    case BackgroundPositionKeyword::Top:
    case BackgroundPositionKeyword::Left: return offset;
    default: return room / 2 + offset;
  }
}

struct Tiles {
  float first, step, size;
  int count;
};

Tiles TilesOf(Repeat repeat, float place, float size, float areaStart, float areaSize, float start, float end) {
  constexpr int most = 1000;  // a picture of one pixel on a whole screen helps nobody
  if (repeat == Repeat::Round && size > 0) size = areaSize / std::max(1.0f, std::round(areaSize / size));
  if (repeat == Repeat::Space && size > 0) {
    const int count = std::min(most, static_cast<int>(areaSize / size));
    if (count > 1) return {areaStart, (areaSize - size) / static_cast<float>(count - 1), size, count};
    repeat = Repeat::NoRepeat;
  }
  if (repeat != Repeat::Repeat && repeat != Repeat::Round) return {areaStart + place, 0, size, 1};
  if (!(size > 0)) return {0, 0, 0, 0};
  const float first = areaStart + place - std::ceil((areaStart + place - start) / size) * size;
  return {first, size, size, std::clamp(static_cast<int>(std::ceil((end - first) / size)), 0, most)};
}

void AddSlices(InterfaceShapes& shapes, const Rect& area, const Source& source, const BoxStyle& style) {
  // Cuts count pixels of the source; a cut larger than the source leaves no middle.
  auto cut = [](int32_t low, int32_t high, float size) {
    const float a = std::clamp(static_cast<float>(low), 0.0f, size);
    return std::pair{a, std::clamp(static_cast<float>(high), 0.0f, size - a)};
  };
  const auto [left, right] = cut(style.slice.left, style.slice.right, source.size.x);
  const auto [top, bottom] = cut(style.slice.top, style.slice.bottom, source.size.y);
  const float scale = std::min({std::max(style.sliceScale, 0.0f), area.width / std::max(left + right, 0.001f),
                                area.height / std::max(top + bottom, 0.001f)});
  const float x[] = {area.x, area.x + left * scale, area.Max().x - right * scale, area.Max().x};
  const float y[] = {area.y, area.y + top * scale, area.Max().y - bottom * scale, area.Max().y};
  const float u[] = {0, left / source.size.x, 1 - right / source.size.x, 1};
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

void AddPicture(InterfaceShapes& shapes, const Rect& box, const Rect& area, const CornerRadii& radii,
                const Source& source, const BoxStyle& style) {
  shapes.SetTexture(source.texture);
  if (style.slice != Sides<int32_t>{}) {
    AddSlices(shapes, box, source, style);
  } else {
    const Vector2 size = SizeOf(style.backgroundSize, area, source.size, source.keepsProportions);
    const float x = PlaceOf(style.backgroundX, area.width - size.x);
    const float y = PlaceOf(style.backgroundY, area.height - size.y);
    const Tiles columns = TilesOf(style.backgroundRepeat.x, x, size.x, area.x, area.width, box.x, box.Max().x);
    const Tiles rows = TilesOf(style.backgroundRepeat.y, y, size.y, area.y, area.height, box.y, box.Max().y);
    for (int row = 0; row < rows.count; ++row) {
      for (int column = 0; column < columns.count; ++column) {
        const Rect tile{columns.first + columns.step * static_cast<float>(column),
                        rows.first + rows.step * static_cast<float>(row), columns.size, rows.size};
        const Rect shown = Intersection(tile, box);
        if (shown.IsEmpty()) continue;
        const Vector2 unit{source.uv.width / tile.width, source.uv.height / tile.height};
        const Rect uv{source.uv.x + (shown.x - tile.x) * unit.x, source.uv.y + (tile.Max().y - shown.Max().y) * unit.y,
                      shown.width * unit.x, shown.height * unit.y};
        if (shown == box) shapes.AddBox(shown, radii, style.tint, uv);
        else shapes.AddQuad(shown, uv, style.tint);
      }
    }
  }
  shapes.SetTexture(nullptr);
}

}  // namespace

CornerRadii RadiiOf(const BoxStyle& style, Vector2 size) {
  auto radius = [&](Length length) { return std::max(0.0f, length.ToPixels(std::min(size.x, size.y))); };
  return {radius(style.topLeftRadius), radius(style.topRightRadius), radius(style.bottomRightRadius),
          radius(style.bottomLeftRadius)};
}

void AddStyledBox(InterfaceShapes& shapes, const ElementInternals& element, const MeshPurpose& purpose,
                  InterfaceAssets& assets) {
  const BoxStyle& style = *element.style.box;
  const Rect box{0, 0, purpose.size.x, purpose.size.y};
  const CornerRadii radii = RadiiOf(style, purpose.size);
  if (style.backgroundColor.a > 0) {
    if (radii == CornerRadii{} && purpose.isUpright) shapes.AddQuad(box, {}, style.backgroundColor);
    else shapes.AddBox(box, radii, style.backgroundColor);
  }

  // Borders are as thick as whole pixels, at least one.
  auto thickness = [&](float width) {
    return width > 0 ? std::max(1.0f, std::floor(width * purpose.pixelsPerUnit + 0.01f)) / purpose.pixelsPerUnit : 0;
  };
  const Sides<float>& border = element.style.layout->border;
  const Sides<float> widths{thickness(border.left), thickness(border.top), thickness(border.right),
                            thickness(border.bottom)};
  if (style.tint.a > 0) {
    const Rect area{widths.left, widths.top, box.width - widths.left - widths.right,
                    box.height - widths.top - widths.bottom};
    const Source source = FindSource(style.background, area.Size(), purpose.pixelsPerUnit, assets);
    if (source.texture && source.size.x > 0 && source.size.y > 0 && !area.IsEmpty()) {
      AddPicture(shapes, box, area, radii, source, style);
    }
  }
  auto isSeen = [](float width, const Color& color) { return width > 0 && color.a > 0; };
  if (isSeen(widths.left, style.borderColor.left) || isSeen(widths.top, style.borderColor.top) ||
      isSeen(widths.right, style.borderColor.right) || isSeen(widths.bottom, style.borderColor.bottom)) {
    shapes.AddBorder(box, radii, widths, style.borderColor);
  }
}

}  // namespace Vaziza::Engine
