/*
 * Builds the triangles of an ellipse and keeps them until something changes: the setters mark the
 * mesh dirty, and UpdateMesh does its work only then.
 */
#include "ui/images/EllipseMesh.h"

#include <numbers>

namespace Vaziza::UI {

void EllipseMesh::Set(float& side, float value) {
  // The difference is taken from the last value kept, so small steps add up: from 100, 101 is
  // ignored and 101.5 is taken. The negated test also turns away NaN.
  if (!(std::abs(value - side) > 1)) return;
  side = value;
  _isDirty = true;
}

void EllipseMesh::SetColor(const Color& color) {
  if (std::exchange(_color, color) != color) _isDirty = true;
}

void EllipseMesh::UpdateMesh() {
  if (!std::exchange(_isDirty, false)) return;
  _vertices.resize(2 * _numSteps);
  _indices.clear();
  // The root of 2 makes the ellipse pass through the corners: 50 by 30 gives radii of about 70.7
  // and 42.4.
  const Vector2 center{_width, _height}, radius = center * std::numbers::sqrt2_v<float>;
  const Color32 color = ToColor32(_color);
  for (int i = 0; i < _numSteps; ++i) {
    const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i + 1) / static_cast<float>(_numSteps);
    _vertices[2 * i] = {center + radius * Vector2{std::sin(angle), -std::cos(angle)}, {}, color};
    _vertices[2 * i + 1] = {center, {}, color};
    const int previous = i == 0 ? _numSteps - 1 : i - 1;
    // Each step has its own centre vertex, so the second triangle, with two corners at the centre,
    // has no area.
    for (int index : {2 * previous, 2 * i, 2 * i + 1, 2 * previous, 2 * i + 1, 2 * previous + 1}) {
      _indices.push_back(static_cast<uint16_t>(index));
    }
  }
}

}  // namespace Vaziza::UI
