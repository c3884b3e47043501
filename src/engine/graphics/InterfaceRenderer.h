#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"

// What the interface is painted with. Lengths are panel units from the top left, y down.
namespace Vaziza::Engine {

// Moves, turns, scales, mirrors and slants in the plane.
struct Transform2D {
  Vector2 x{1, 0}, y{0, 1}, origin;  // where the axes and the origin go

  static constexpr Transform2D Translate(Vector2 offset) { return {{1, 0}, {0, 1}, offset}; }
  static constexpr Transform2D Scale(Vector2 factors) { return {{factors.x, 0}, {0, factors.y}, {}}; }
  static Transform2D Rotate(float degrees);  // clockwise on the screen
  constexpr Vector2 operator()(Vector2 p) const { return x * p.x + y * p.y + origin; }
  std::optional<Transform2D> Inverse() const;  // none if it flattens the plane

  friend constexpr bool operator==(const Transform2D&, const Transform2D&) = default;
  friend constexpr Transform2D operator*(const Transform2D& a, const Transform2D& b) {  // b first
    return {a.x * b.x.x + a.y * b.x.y, a.x * b.y.x + a.y * b.y.y, a(b.origin)};
  }
};

struct CornerRadii {
  float topLeft = 0, topRight = 0, bottomRight = 0, bottomLeft = 0;
  static constexpr CornerRadii All(float radius) { return {radius, radius, radius, radius}; }
  CornerRadii Within(const Rect& rect) const;  // all shrunk alike until they fit beside each other
  friend constexpr bool operator==(const CornerRadii&, const CornerRadii&) = default;
};

template <class T>
struct Sides {
  T left{}, top{}, right{}, bottom{};
  static constexpr Sides All(const T& value) { return {value, value, value, value}; }
  friend constexpr bool operator==(const Sides&, const Sides&) = default;
};

struct InterfaceVertex {
  Vector2 position, uv;
  Color32 color;
};

// Shapes before they go to the device. Edges of boxes and borders are smooth: they fade over one pixel of the size that
// they are made for, as if each pixel were filled by the share that is covered. On whole pixels they are sharp.
class InterfaceShapes {
 public:
  explicit InterfaceShapes(float pixelsPerUnit) : _pixel(1 / pixelsPerUnit) {}

  void SetTexture(Ref<Texture> texture);  // for what follows; none: plain colour
  void AddTriangles(std::span<const InterfaceVertex> vertices, std::span<const uint16_t> indices);
  // Hard edges, for glyphs and tiles that meet. The uv counts from the bottom left and may be mirrored by its size.
  void AddQuad(const Rect& rect, const Rect& uv, Color color);
  void AddBox(const Rect& rect, const CornerRadii& radii, Color color, const Rect& uv = {0, 0, 1, 1});
  void AddBorder(const Rect& rect, const CornerRadii& radii, const Sides<float>& widths, const Sides<Color>& colors);
  bool IsEmpty() const { return _indices.empty(); }

 private:
  friend class InterfaceMesh;
  struct Part {
    Ref<Texture> texture;
    uint32_t firstIndex = 0, indexCount = 0;
  };
  uint32_t Add(Vector2 position, Vector2 uv, Color32 color);
  void AddTriangle(uint32_t a, uint32_t b, uint32_t c);

  float _pixel;
  std::vector<InterfaceVertex> _vertices;
  std::vector<uint32_t> _indices;
  std::vector<Part> _parts;
};

// Shapes on the device: uploaded once, drawn wherever and as often as one likes.
class InterfaceMesh final : public GraphicsObject {
 public:
  static Ref<InterfaceMesh> Create(const InterfaceShapes& shapes);
  ~InterfaceMesh() override;
  void Set(const InterfaceShapes& shapes);
  const Rect& LocalBounds() const { return _bounds; }

 private:
  friend class InterfaceRenderer;
  InterfaceMesh();
  uint32_t _array = 0, _vertexBuffer = 0, _indexBuffer = 0;
  std::vector<InterfaceShapes::Part> _parts;
  Rect _bounds;
};

// Draws meshes into the current target, back to front.
class InterfaceRenderer {
 public:
  InterfaceRenderer();

  void Begin(float pixelsPerUnit);  // the panel's top left is that of the target
  void Draw(const InterfaceMesh& mesh, const Transform2D& toPanel = {}, Color tint = Color::White());
  // Nothing shows outside the box until the clip is popped; clips within clips add up. Turned and rounded ones have
  // smooth edges, the others end at whole pixels.
  void PushClip(const Rect& rect, const Transform2D& toPanel = {}, const CornerRadii& radii = {});
  void PopClip() { _clips.pop_back(); }

 private:
  struct Shape {  // a clip that is tested pixel by pixel
    Transform2D fromDisplay;  // to a box around the origin, y down, still in pixels
    Vector2 halfSize;
    CornerRadii radii;
    float Coverage(Vector2 pixel) const;
  };
  struct Clip {
    Rect scissor;  // all clips up to here that end at whole pixels, from the bottom left
    std::optional<Shape> shape;
  };
  struct Program {
    const ShaderProgram* program;
    int transform, tint, texture, premultiplied, clipCount, clips, clipSizes, clipRadii;
  };

  Ref<Shader> _shader;
  std::array<Program, 4> _programs;  // by keywords
  Transform2D _toDisplay, _toTarget;
  std::vector<Clip> _clips;
  std::vector<const Shape*> _shapes;  // that cut the mesh being drawn
};

}  // namespace Vaziza::Engine
