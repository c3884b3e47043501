#include "engine/graphics/InterfaceRenderer.h"

namespace Vaziza::Engine {

namespace {

// Corners clockwise from the top left, each with the outward normals of the sides that meet there.
struct Corner {
  Vector2 before, after;
  Vector2 Normal(float t) const {  // from one side to the other
    float angle = t * 90 * DegreesToRadians;
    return before * std::cos(angle) + after * std::sin(angle);
  }
};
constexpr Corner Corners[4] = {{{-1, 0}, {0, -1}}, {{0, -1}, {1, 0}}, {{1, 0}, {0, 1}}, {{0, 1}, {-1, 0}}};

Vector2 At(const Rect& rect, const Corner& corner) {
  Vector2 sign = corner.before + corner.after;
  return rect.Center() + sign * rect.Size() / 2;
}

// An even number of steps that keeps within a tenth of a pixel of the arc.
int Steps(float radiusInPixels) {
  float step = 2 * std::acos(1 - 0.1f / std::max(radiusInPixels, 0.5f));
  return 2 * static_cast<int>(std::ceil(45 * DegreesToRadians / step));
}

Color32 Faded(Color color, float coverage) { return ToColor32(color.WithAlpha(color.a * coverage)); }

std::array<float, 4> InOrder(const CornerRadii& r) { return {r.topLeft, r.topRight, r.bottomRight, r.bottomLeft}; }

}  // namespace

CornerRadii CornerRadii::Within(const Rect& rect) const {
  auto r = InOrder(*this);
  for (float& radius : r) radius = std::max(radius, 0.0f);
  float factor = 1;
  for (int i = 0; i < 4; ++i) {
    float sum = r[i] + r[(i + 1) % 4], side = i % 2 ? rect.height : rect.width;
    if (sum > side) factor = std::min(factor, side / sum);
  }
  return {r[0] * factor, r[1] * factor, r[2] * factor, r[3] * factor};
}

void InterfaceShapes::SetTexture(Ref<Texture> texture) {
  if (!_parts.empty() && _parts.back().texture == texture) return;
  if (_parts.empty() || _parts.back().indexCount) {
    _parts.push_back({std::move(texture), static_cast<uint32_t>(_indices.size()), 0});
  } else {
    _parts.back().texture = std::move(texture);
  }
}

uint32_t InterfaceShapes::Add(Vector2 position, Vector2 uv, Color32 color) {
  _vertices.push_back({position, uv, color});
  return static_cast<uint32_t>(_vertices.size() - 1);
}

void InterfaceShapes::AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
  if (_parts.empty()) _parts.emplace_back();
  _indices.insert(_indices.end(), {a, b, c});
  _parts.back().indexCount += 3;
}

void InterfaceShapes::AddTriangles(std::span<const InterfaceVertex> vertices, std::span<const uint16_t> indices) {
  auto first = static_cast<uint32_t>(_vertices.size());
  _vertices.insert(_vertices.end(), vertices.begin(), vertices.end());
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    if (std::max({indices[i], indices[i + 1], indices[i + 2]}) >= vertices.size()) throw Error("there is no such vertex");
    AddTriangle(first + indices[i], first + indices[i + 1], first + indices[i + 2]);
  }
}

void InterfaceShapes::AddQuad(const Rect& rect, const Rect& uv, Color color) {
  Color32 c = ToColor32(color);
  const InterfaceVertex corners[] = {{rect.Min(), {uv.x, uv.Max().y}, c},
                                     {{rect.Max().x, rect.y}, uv.Max(), c},
                                     {rect.Max(), {uv.Max().x, uv.y}, c},
                                     {{rect.x, rect.Max().y}, uv.Min(), c}};
  AddTriangles(corners, {{0, 1, 2, 0, 2, 3}});
}

void InterfaceShapes::AddBox(const Rect& rect, const CornerRadii& radii, Color color, const Rect& uv) {
  if (rect.IsEmpty() || color.a <= 0) return;
  // The edge fades from half a pixel inside to half a pixel outside. What is thinner than a pixel keeps a plateau of
  // lower coverage, as if each pixel were filled by the share that the box covers.
  const float fade = _pixel / 2;
  const Vector2 plateau{std::abs(rect.width - _pixel) / 2, std::abs(rect.height - _pixel) / 2};
  const float coverage = std::min(rect.width / _pixel, 1.0f) * std::min(rect.height / _pixel, 1.0f);
  const Color32 full = Faded(color, coverage), none = Faded(color, 0);
  auto add = [&](Vector2 inner, Vector2 outer) {
    for (auto [point, shade] : {std::pair(inner, full), std::pair(outer, none)}) {
      Vector2 part = point - rect.Min();
      Add(point, {uv.x + uv.width * part.x / rect.width, uv.Max().y - uv.height * part.y / rect.height}, shade);
    }
  };

  auto first = static_cast<uint32_t>(_vertices.size());
  auto fitting = InOrder(radii.Within(rect));
  for (int i = 0; i < 4; ++i) {
    const Corner& corner = Corners[i];
    const Vector2 sign = corner.before + corner.after;
    const float radius = fitting[i];
    if (radius <= fade) {
      add(rect.Center() + sign * plateau, At(rect, corner) + sign * fade);
      continue;
    }
    const Vector2 center = At(rect, corner) - sign * radius;
    const int steps = Steps(radius / _pixel);
    for (int step = 0; step <= steps; ++step) {
      Vector2 normal = corner.Normal(static_cast<float>(step) / static_cast<float>(steps));
      add(center + normal * (radius - fade), center + normal * (radius + fade));
    }
  }
  const uint32_t count = (static_cast<uint32_t>(_vertices.size()) - first) / 2;
  for (uint32_t i = 0; i < count; ++i) {
    uint32_t a = first + 2 * i, b = first + 2 * ((i + 1) % count);
    if (i > 0 && i + 1 < count) AddTriangle(first, a, b);
    AddTriangle(a, a + 1, b + 1);
    AddTriangle(a, b + 1, b);
  }
}

void InterfaceShapes::AddBorder(const Rect& rect, const CornerRadii& radii, const Sides<float>& widths,
                                const Sides<Color>& colors) {
  if (rect.IsEmpty()) return;
  const float fade = _pixel / 2;
  const auto fitting = InOrder(radii.Within(rect));
  // In the order of the corners: the side before the top left one comes first.
  const float left = std::clamp(widths.left, 0.0f, rect.width), top = std::clamp(widths.top, 0.0f, rect.height);
  const float width[4] = {left, top, std::clamp(widths.right, 0.0f, rect.width - left),
                          std::clamp(widths.bottom, 0.0f, rect.height - top)};
  const Color color[4] = {colors.left, colors.top, colors.right, colors.bottom};

  for (int side = 0; side < 4; ++side) {
    if (width[side] <= 0 || color[side].a <= 0) continue;
    auto first = static_cast<uint32_t>(_vertices.size());
    // A side goes from the middle of one corner to the middle of the next, or all the way round if nothing meets it.
    for (bool isEnd : {false, true}) {
      const int index = (side + 3 + isEnd) % 4, other = (side + (isEnd ? 1 : 3)) % 4;
      const Corner& corner = Corners[index];
      const float before = width[isEnd ? side : other], after = width[isEnd ? other : side], radius = fitting[index];
      const bool isMet = width[other] > 0, isRound = radius > fade;
      const Vector2 outerCenter = At(rect, corner) - (corner.before + corner.after) * radius;
      const Vector2 innerCenter =
          At(rect, corner) - corner.before * std::max(radius, before) - corner.after * std::max(radius, after);

      const int steps = isRound ? Steps(radius / _pixel) : 0;
      const int from = isEnd || !isMet ? 0 : steps / 2, to = isEnd && isMet ? steps / 2 : steps;
      for (int step = from; step <= to; ++step) {
        Vector2 normal, outer = At(rect, corner), inner = innerCenter;
        float thickness = width[side];
        if (isRound) {
          normal = corner.Normal(static_cast<float>(step) / static_cast<float>(steps));
          outer = outerCenter + normal * radius;
          inner += corner.before * (Dot(normal, corner.before) * std::max(radius - before, 0.0f)) +
                   corner.after * (Dot(normal, corner.after) * std::max(radius - after, 0.0f));
          thickness = Dot(outer - inner, normal);
        } else {
          normal = isMet ? corner.before + corner.after : isEnd ? corner.before : corner.after;
        }
        const float coverage = std::clamp(thickness / _pixel, 0.0f, 1.0f);
        Vector2 high = outer - normal * fade, low = inner + normal * fade;
        if (coverage < 1) {
          Vector2 middle = (outer + inner) / 2, plateau = normal * ((_pixel - thickness) / 2);
          high = middle + plateau, low = middle - plateau;
        }
        const Color32 full = Faded(color[side], coverage), none = Faded(color[side], 0);
        Add(outer + normal * fade, {}, none);
        Add(high, {}, full);
        Add(low, {}, full);
        Add(inner - normal * fade, {}, none);
      }
    }
    for (uint32_t a = first; a + 4 < _vertices.size(); a += 4) {
      for (uint32_t row = a; row < a + 3; ++row) {
        AddTriangle(row, row + 4, row + 5);
        AddTriangle(row, row + 5, row + 1);
      }
    }
  }
}

}  // namespace Vaziza::Engine
