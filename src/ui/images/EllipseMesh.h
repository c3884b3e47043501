#pragma once
#include "engine/graphics/InterfaceRenderer.h"

namespace Vaziza::UI {

// The triangles of a filled ellipse: wedges around its centre, clockwise from the top, six indices each. It reaches the
// corners of a box that is twice as wide and high as is set here.
class EllipseMesh {
 public:
  explicit EllipseMesh(int numSteps) : _numSteps(numSteps) {}

  int NumSteps() const { return _numSteps; }
  void SetWidth(float width) { Set(_width, width); }  // changes of up to a unit do not count
  void SetHeight(float height) { Set(_height, height); }
  void SetColor(const Color& color);

  bool IsDirty() const { return _isDirty; }
  void UpdateMesh();
  std::span<const Engine::InterfaceVertex> Vertices() const { return _vertices; }
  std::span<const uint16_t> Indices() const { return _indices; }

 private:
  void Set(float& side, float value);

  const int _numSteps;
  float _width = 0, _height = 0;
  Color _color = Color::Clear();
  bool _isDirty = true;
  std::vector<Engine::InterfaceVertex> _vertices;
  std::vector<uint16_t> _indices;
};

}  // namespace Vaziza::UI
