#pragma once
#include "engine/Plane.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Shader.h"

// What the interface is painted with. Lengths are panel units from the top left, y down.
namespace Vaziza::Engine {

struct CornerRadii {
  float topLeft = 0, topRight = 0, bottomRight = 0, bottomLeft = 0;
  static constexpr CornerRadii All(float radius) { return {radius, radius, radius, radius}; }
  CornerRadii Within(const Rect& rect) const;  // all shrunk alike until they fit beside each other
  friend constexpr bool operator==(const CornerRadii&, const CornerRadii&) = default;
};

struct InterfaceVertex {
  Vector2 position, uv;
  Color32 color;
};

// Shapes before they go to the device.
class InterfaceShapes {
 public:
  struct Clip {
    Rect rect;
    CornerRadii radii;
    friend bool operator==(const Clip&, const Clip&) = default;
  };

  // For what follows:
  void SetTexture(Ref<Texture> texture) { _texture = std::move(texture); }  // none: plain colour
  void SetClip(const std::optional<Clip>& clip) { _clip = clip; }           // with smooth edges

  void AddTriangles(std::span<const InterfaceVertex> vertices, std::span<const uint16_t> indices);
  // Hard edges, for glyphs and tiles that meet. The uv counts from the bottom left; negative sizes mirror.
  void AddQuad(const Rect& rect, const Rect& uv, Color color);

  // Smooth edges, at any scale and angle: each pixel is filled by the share that is covered. On whole pixels they are
  // sharp. Each of these is a draw call; many small boxes are cheaper as quads. A box that lies behind a border ends by
  // the inset before it, or its own colour would shine at the smooth edge of both.
  void AddBox(const Rect& rect, const CornerRadii& radii, Color color, const Rect& uv = {0, 0, 1, 1}, float inset = 0);
  void AddBorder(const Rect& rect, const CornerRadii& radii, const Sides<float>& widths, const Sides<Color>& colors);

  void CountLetter(const Rect& place) { _letters.push_back(place); }  // painted also where it lies on others

  bool IsEmpty() const { return _parts.empty(); }

 private:
  friend class InterfaceMesh;
  friend class InterfaceRenderer;
  struct Box {
    Rect rect, uv;
    CornerRadii radii;
    Sides<Color> colors;       // a filled box has one
    Sides<float> widths = {};  // of a border
    float inset = 0;
    bool isBorder = false;
  };
  struct Part {
    Ref<Texture> texture = nullptr;
    std::optional<Clip> clip = {};
    uint32_t firstIndex = 0, indexCount = 0;
    std::optional<Box> box = {};  // instead of triangles
    bool isOpaque = false;        // all triangles, and without a texture
  };

  Ref<Texture> _texture;
  std::optional<Clip> _clip;
  std::vector<InterfaceVertex> _vertices;
  std::vector<uint32_t> _indices;
  std::vector<Part> _parts;
  std::vector<Rect> _letters;
};

// Shapes on the device: uploaded once, drawn wherever and as often as one likes.
class InterfaceMesh final : public GraphicsObject {
 public:
  static Ref<InterfaceMesh> Create(const InterfaceShapes& shapes);
  ~InterfaceMesh() override;
  void Set(const InterfaceShapes& shapes);
  const Rect& LocalBounds() const { return _bounds; }
  bool IsOneShape() const { return _parts.size() == 1; }  // or several that were drawn alike
  size_t TriangleCount() const;
  double LettersWithin(const Rect& part) const;  // what those that were counted cover there, each by itself

 private:
  friend class InterfaceRenderer;
  InterfaceMesh();
  uint32_t _array = 0, _vertexBuffer = 0, _indexBuffer = 0;
  std::vector<InterfaceShapes::Part> _parts;
  std::vector<Rect> _letters;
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

  // Draws something invisible, at each step in another of the ways that pages need; false after the last one. The
  // software renderer compiles a program for each, which takes up to 60 ms: too long while a page slides.
  bool Rehearse(int step);

 private:
  struct Shape {  // a clip that is tested pixel by pixel
    Transform2D fromDisplay;  // to a box around the origin, y down, still in pixels
    Vector2 halfSize;
    CornerRadii radii;
    bool Covers(Vector2 pixel) const;  // all of it
  };
  static Shape ShapeOf(const Rect& rect, const CornerRadii& radii, const Transform2D& toDisplay,
                       const Transform2D& fromDisplay);

  struct Clip {
    Rect scissor;  // all clips up to here that end at whole pixels, from the bottom left
    std::optional<Shape> shape;
  };
  struct Sight {  // what is drawn, where and how
    const InterfaceMesh& mesh;
    Transform2D toDisplay;
    Color tint;
  };
  void FindShapes(const Rect& bounds, const Transform2D& toDisplay);  // that cut it
  void DrawPart(const Sight& sight, const InterfaceShapes::Part& part, const Rect& scissor, bool isInside);
  void SetShapes(const ShaderProgram& program);
  void SetBox(const ShaderProgram& program, const InterfaceShapes::Box& box, const Transform2D& toDisplay);

  Ref<Shader> _shader;
  Ref<Mesh> _boxes;  // a square, then a frame
  Transform2D _toDisplay, _toTarget;
  std::vector<Clip> _clips;
  std::vector<const Shape*> _shapes;  // that cut the mesh being drawn
};

}  // namespace Vaziza::Engine
