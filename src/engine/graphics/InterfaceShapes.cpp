/*
 * Gathers triangles, boxes and borders as parts, in the order in which they are painted, until an
 * InterfaceMesh copies them. Triangles join the last part if texture and clip are the same, while
 * each box or border becomes a part of its own. A new part takes the clip that is set at that
 * moment, and except for borders the texture.
 */
#include "engine/graphics/InterfaceRenderer.h"

namespace Vaziza::Engine {

CornerRadii CornerRadii::Within(const Rect& rect) const {
  float r[] = {topLeft, topRight, bottomRight, bottomLeft};
  for (float& radius : r) radius = std::max(radius, 0.0f);
  float factor = 1;
  for (int i = 0; i < 4; ++i) {
    // Even i are the top and bottom, odd ones the right and left. For a box of 100 by 40 with
    // radii of 30, the upright sides give 40 / 60, and all four shrink to 20.
    float sum = r[i] + r[(i + 1) % 4], side = i % 2 ? rect.height : rect.width;
    if (sum > side) factor = std::min(factor, side / sum);
  }
  return {r[0] * factor, r[1] * factor, r[2] * factor, r[3] * factor};
}

void InterfaceShapes::AddTriangles(std::span<const InterfaceVertex> vertices, std::span<const uint16_t> indices) {
  // Tested before anything is stored, so a throw leaves the shapes as they were.
  if (std::ranges::any_of(indices, [&](uint16_t index) { return index >= vertices.size(); })) {
    throw Error("there is no such vertex");
  }
  if (_parts.empty() || _parts.back().box || _parts.back().texture != _texture || _parts.back().clip != _clip) {
    _parts.push_back({.texture = _texture,
                      .clip = _clip,
                      .firstIndex = static_cast<uint32_t>(_indices.size()),
                      .isOpaque = !_texture});
  }
  // A single translucent vertex settles it for the whole part, whatever joins later.
  _parts.back().isOpaque &= std::ranges::all_of(vertices, [](auto& vertex) { return vertex.color.a == 255; });
  // Has to come before the vertices are added, as it shifts by those already there: after four of
  // them, index 2 becomes 6.
  for (uint16_t index : indices) _indices.push_back(static_cast<uint32_t>(_vertices.size()) + index);
  _parts.back().indexCount += static_cast<uint32_t>(indices.size());
  _vertices.insert(_vertices.end(), vertices.begin(), vertices.end());
}

void InterfaceShapes::AddQuad(const Rect& rect, const Rect& uv, Color color) {
  Color32 c = ToColor32(color);
  const InterfaceVertex corners[] = {{rect.Min(), {uv.x, uv.Max().y}, c},
                                     {{rect.Max().x, rect.y}, uv.Max(), c},
                                     {rect.Max(), {uv.Max().x, uv.y}, c},
                                     {{rect.x, rect.Max().y}, uv.Min(), c}};
  AddTriangles(corners, {{0, 1, 2, 0, 2, 3}});
}

void InterfaceShapes::AddBox(const Rect& rect, const CornerRadii& radii, Color color, const Rect& uv, float inset) {
  if (rect.IsEmpty() || color.a <= 0) return;
  _parts.push_back(
      {.texture = _texture, .clip = _clip, .box = Box{rect, uv, radii.Within(rect), {.left = color}, {}, inset}});
}

void InterfaceShapes::AddBorder(const Rect& rect, const CornerRadii& radii, const Sides<float>& widths,
                                const Sides<Color>& colors) {
  // Left and top are served first, right and bottom get what remains: in a width of 10, sides of 8
  // and 5 become 8 and 2.
  const float left = std::clamp(widths.left, 0.0f, rect.width), top = std::clamp(widths.top, 0.0f, rect.height);
  const Sides<float> fitting{left, top, std::clamp(widths.right, 0.0f, rect.width - left),
                             std::clamp(widths.bottom, 0.0f, rect.height - top)};
  if (rect.IsEmpty() || fitting == Sides<float>{}) return;
  // Round corners reach into sides without a border: these take the colour of a neighbour.
  Sides<Color> all = colors;
  // The order matters: top and bottom may take all.right, which has to be settled by then. With a
  // border only at the bottom, left and right take its colour, and top gets it from all.right.
  if (fitting.left == 0) all.left = fitting.bottom > 0 ? colors.bottom : colors.top;
  if (fitting.right == 0) all.right = fitting.bottom > 0 ? colors.bottom : colors.top;
  if (fitting.top == 0) all.top = fitting.left > 0 ? colors.left : all.right;
  if (fitting.bottom == 0) all.bottom = fitting.left > 0 ? colors.left : all.right;
  _parts.push_back({.clip = _clip, .box = Box{rect, {}, radii.Within(rect), all, fitting, 0, true}});
}

}  // namespace Vaziza::Engine
