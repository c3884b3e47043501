#include "engine/graphics/InterfaceRenderer.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

namespace {

constexpr int MaxShapes = 8;  // as in the shader

Rect BoundsOf(const Rect& rect, const Transform2D& transform) {
  Vector2 a = transform(rect.Min()), b = transform(rect.Max());
  Vector2 c = transform({rect.Max().x, rect.y}), d = transform({rect.x, rect.Max().y});
  return Rect::FromMinMax({std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y})},
                          {std::max({a.x, b.x, c.x, d.x}), std::max({a.y, b.y, c.y, d.y})});
}

bool KeepsBoxesUpright(const Transform2D& t) { return (t.x.y == 0 && t.y.x == 0) || (t.x.x == 0 && t.y.y == 0); }

}  // namespace

Transform2D Transform2D::Rotate(float degrees) {
  float sine = std::sin(degrees * DegreesToRadians), cosine = std::cos(degrees * DegreesToRadians);
  return {{cosine, sine}, {-sine, cosine}, {}};
}

std::optional<Transform2D> Transform2D::Inverse() const {
  float determinant = x.x * y.y - x.y * y.x;
  if (!(std::abs(determinant) > 1e-12f)) return std::nullopt;
  Transform2D turned{Vector2{y.y, -x.y} / determinant, Vector2{-y.x, x.x} / determinant, {}};
  turned.origin = -turned(origin);
  return turned;
}

Ref<InterfaceMesh> InterfaceMesh::Create(const InterfaceShapes& shapes) {
  auto mesh = Share(new InterfaceMesh);
  mesh->Set(shapes);
  return mesh;
}

InterfaceMesh::InterfaceMesh() {
  glGenVertexArrays(1, &_array);
  glGenBuffers(1, &_vertexBuffer);
  glGenBuffers(1, &_indexBuffer);
  glBindVertexArray(_array);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indexBuffer);
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  auto attribute = [](VertexAttribute name, int components, GLenum type, size_t offset) {
    auto index = static_cast<GLuint>(name);
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, components, type, GL_TRUE, sizeof(InterfaceVertex), reinterpret_cast<void*>(offset));
  };
  attribute(VertexAttribute::Position, 2, GL_FLOAT, offsetof(InterfaceVertex, position));
  attribute(VertexAttribute::Uv, 2, GL_FLOAT, offsetof(InterfaceVertex, uv));
  attribute(VertexAttribute::Color, 4, GL_UNSIGNED_BYTE, offsetof(InterfaceVertex, color));
}

InterfaceMesh::~InterfaceMesh() {
  if (!IsDeviceOpen()) return;
  glDeleteVertexArrays(1, &_array);
  glDeleteBuffers(1, &_vertexBuffer);
  glDeleteBuffers(1, &_indexBuffer);
}

void InterfaceMesh::Set(const InterfaceShapes& shapes) {
  _parts = shapes._parts;
  glBindVertexArray(_array);
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  glBufferData(GL_ARRAY_BUFFER, std::span(shapes._vertices).size_bytes(), shapes._vertices.data(), GL_STATIC_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, std::span(shapes._indices).size_bytes(), shapes._indices.data(), GL_STATIC_DRAW);
  _bounds = {};
  if (shapes._vertices.empty()) return;
  Vector2 min = shapes._vertices[0].position, max = min;
  for (auto& vertex : shapes._vertices) {
    min = {std::min(min.x, vertex.position.x), std::min(min.y, vertex.position.y)};
    max = {std::max(max.x, vertex.position.x), std::max(max.y, vertex.position.y)};
  }
  _bounds = Rect::FromMinMax(min, max);
}

InterfaceRenderer::InterfaceRenderer() : _shader(Shader::Find("Interface")) {
  for (uint32_t keywords = 0; keywords < _programs.size(); ++keywords) {
    auto& program = _shader->Program(keywords);
    auto location = [&](const char* name) { return glGetUniformLocation(program.id, name); };
    _programs[keywords] = {&program,
                           location("_Transform"),
                           location("_Tint"),
                           location("_Texture"),
                           location("_TexturePremultiplied"),
                           location("_ClipCount"),
                           location("_Clips"),
                           location("_ClipSizes"),
                           location("_ClipRadii")};
  }
}

void InterfaceRenderer::Begin(float pixelsPerUnit) {
  auto target = GraphicsDevice::Current().TargetSize();
  Vector2 size{static_cast<float>(target.x), static_cast<float>(target.y)};
  _toDisplay = {{pixelsPerUnit, 0}, {0, -pixelsPerUnit}, {0, size.y}};
  _toTarget = {{2 / size.x, 0}, {0, 2 / size.y}, {-1, -1}};
  _clips.assign(1, {Rect{0, 0, size.x, size.y}, {}});
}

float InterfaceRenderer::Shape::Coverage(Vector2 pixel) const {  // as in the shader
  Vector2 p = fromDisplay(pixel);
  float radius = p.y < 0 ? (p.x < 0 ? radii.topLeft : radii.topRight) : (p.x < 0 ? radii.bottomLeft : radii.bottomRight);
  Vector2 q{std::abs(p.x) - halfSize.x + radius, std::abs(p.y) - halfSize.y + radius};
  float distance = std::min(std::max(q.x, q.y), 0.0f) + Length(Vector2{std::max(q.x, 0.0f), std::max(q.y, 0.0f)}) - radius;
  return std::clamp(0.5f - distance, 0.0f, 1.0f);
}

void InterfaceRenderer::PushClip(const Rect& rect, const Transform2D& toPanel, const CornerRadii& radii) {
  Clip clip{_clips.back().scissor, {}};
  const Transform2D toDisplay = _toDisplay * toPanel;
  const auto fromDisplay = toDisplay.Inverse();
  if (!fromDisplay || rect.IsEmpty()) {
    clip.scissor = {};
  } else if (radii == CornerRadii{} && KeepsBoxesUpright(toDisplay)) {
    Rect box = BoundsOf(rect, toDisplay);
    clip.scissor = Intersection(clip.scissor, Rect::FromMinMax({std::round(box.x), std::round(box.y)},
                                                               {std::round(box.Max().x), std::round(box.Max().y)}));
  } else {
    const CornerRadii r = radii.Within(rect);
    float scale = std::sqrt(std::abs(toDisplay.x.x * toDisplay.y.y - toDisplay.x.y * toDisplay.y.x));
    clip.shape = Shape{Transform2D::Scale({scale, scale}) * Transform2D::Translate(-rect.Center()) * *fromDisplay,
                       rect.Size() * (scale / 2),
                       {r.topLeft * scale, r.topRight * scale, r.bottomRight * scale, r.bottomLeft * scale}};
  }
  _clips.push_back(clip);
}

void InterfaceRenderer::Draw(const InterfaceMesh& mesh, const Transform2D& toPanel, Color tint) {
  const Transform2D toDisplay = _toDisplay * toPanel;
  const Rect& scissor = _clips.back().scissor;
  if (tint.a <= 0 || !BoundsOf(mesh._bounds, toDisplay).Overlaps(scissor)) return;

  // Most meshes lie wholly inside the clips around them: then the pixels need no test.
  _shapes.clear();
  const Rect& b = mesh._bounds;
  const Vector2 corners[] = {toDisplay(b.Min()), toDisplay({b.Max().x, b.y}), toDisplay(b.Max()), toDisplay({b.x, b.Max().y})};
  for (size_t i = _clips.size(); i-- > 0 && _shapes.size() < MaxShapes;) {
    auto& shape = _clips[i].shape;
    if (shape && !std::ranges::all_of(corners, [&](Vector2 p) { return shape->Coverage(p) == 1; })) {
      _shapes.push_back(&*shape);
    }
  }

  auto& device = GraphicsDevice::Current();
  const Transform2D toTarget = _toTarget * toDisplay;
  for (auto& part : mesh._parts) {
    if (!part.indexCount) continue;
    auto& program = _programs[(part.texture ? _shader->KeywordBit("TEXTURED") : 0) |
                              (_shapes.empty() ? 0 : _shader->KeywordBit("CLIPPED"))];
    device.Use(*_shader, *program.program);
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<GLint>(scissor.x), static_cast<GLint>(scissor.y), static_cast<GLsizei>(scissor.width),
              static_cast<GLsizei>(scissor.height));
    glUniformMatrix3x2fv(program.transform, 1, GL_FALSE, &toTarget.x.x);
    glUniform4f(program.tint, tint.r, tint.g, tint.b, tint.a);
    if (part.texture) {
      glActiveTexture(GL_TEXTURE0);
      glBindTexture(GL_TEXTURE_2D, part.texture->_id);
      glUniform1f(program.premultiplied, part.texture->IsPremultiplied());
    }
    if (!_shapes.empty()) {
      glUniform1i(program.clipCount, static_cast<GLint>(_shapes.size()));
      std::array<Transform2D, MaxShapes> transforms;
      std::array<Vector2, MaxShapes> sizes;
      std::array<CornerRadii, MaxShapes> radii;
      for (size_t i = 0; i < _shapes.size(); ++i) {
        transforms[i] = _shapes[i]->fromDisplay;
        sizes[i] = _shapes[i]->halfSize;
        radii[i] = _shapes[i]->radii;
      }
      glUniformMatrix3x2fv(program.clips, MaxShapes, GL_FALSE, &transforms[0].x.x);
      glUniform2fv(program.clipSizes, MaxShapes, &sizes[0].x);
      glUniform4fv(program.clipRadii, MaxShapes, &radii[0].topLeft);
    }
    glBindVertexArray(mesh._array);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(part.firstIndex * sizeof(uint32_t)));
  }
}

}  // namespace Vaziza::Engine
