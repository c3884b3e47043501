#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/Texture.h"

namespace Vaziza::Engine {

// What a vertex holds, in the order of its fields. Shaders read them as position, color, uv, uv1, uv2, color1, normal.
enum class VertexAttribute { Position, Color, Uv, Uv1, Uv2, Color1, Normal };
struct VertexField {
  VertexAttribute attribute;
  int components;  // floats; a colour has four bytes
};

// The most common vertex. Others are structs of their own with a Layout like this.
struct MeshVertex {
  Vector3 position;
  Vector2 uv;
  static constexpr VertexField Layout[] = {{VertexAttribute::Position, 3}, {VertexAttribute::Uv, 2}};
};

// Some of the indices of a mesh.
struct MeshRange {
  size_t first = 0, count = std::numeric_limits<size_t>::max();
};

// A part of a large mesh that is left out where nobody can see it: out of sight, or looking away as a whole.
struct MeshPiece {
  MeshRange range;
  Bounds bounds;
  Vector3 front{};   // where its triangles look
  float spread = 1;  // the sine of the largest angle between that and any of them; 1: they look everywhere
};

// Triangles for the device, on which they lie from their first drawing on, or at once if no copy is kept. The first
// attribute is the position, in three floats.
class Mesh final : public GraphicsObject {
 public:
  template <std::ranges::contiguous_range Vertices>
  static Ref<Mesh> Create(const Vertices& vertices, std::span<const uint16_t> indices, CpuCopy copy = CpuCopy::Drop) {
    using V = std::ranges::range_value_t<Vertices>;
    return Create(V::Layout, sizeof(V), std::as_bytes(std::span(vertices)), indices, copy);
  }
  template <std::ranges::contiguous_range Vertices>  // more than 65,536 of them
  static Ref<Mesh> CreateLarge(const Vertices& vertices, std::span<const uint32_t> indices,
                               CpuCopy copy = CpuCopy::Drop) {
    using V = std::ranges::range_value_t<Vertices>;
    auto mesh = Create(V::Layout, sizeof(V), std::as_bytes(std::span(vertices)), {}, copy);
    mesh->SetIndices(indices);
    return mesh;
  }
  ~Mesh() override;

  // Writes over a part of the vertices; their number stays.
  template <std::ranges::contiguous_range Vertices>
  void UpdateVertices(size_t first, const Vertices& vertices) {
    WriteVertices(first * sizeof(std::ranges::range_value_t<Vertices>), std::as_bytes(std::span(vertices)));
  }
  void SetIndices(std::span<const uint16_t> indices);  // as many as it likes; without any nothing is drawn
  void SetIndices(std::span<const uint32_t> indices);
  void UpdateIndices(size_t first, std::span<const uint16_t> indices);  // as wide as they are

  // What is kept if the copy is: for extents and hit tests.
  template <class V>
  std::span<const V> Vertices() const {
    return {reinterpret_cast<const V*>(_vertices.data()), _vertices.size() / sizeof(V)};
  }
  std::span<const uint32_t> Indices() const { return _indices; }
  Vector3 PositionOf(uint32_t vertex) const;  // whatever else it holds
  // Of a picture with four corners, whose copy is kept: they are drawn together with those that come after them.
  std::span<const MeshVertex> Quad() const { return _isQuad ? Vertices<MeshVertex>() : std::span<const MeshVertex>(); }

  // Around the vertices that it was made with, until they are set by hand.
  const Bounds& LocalBounds() const { return _bounds; }
  void SetLocalBounds(const Bounds& bounds) { _bounds = bounds; }

  // Each with a material of its own; none: all of it has one.
  std::span<const MeshRange> Parts() const { return _parts; }
  void SetParts(std::vector<MeshRange> parts) { _parts = std::move(parts); }
  std::span<const MeshPiece> Pieces() const { return _pieces; }  // none: it is drawn as a whole
  void SetPieces(std::vector<MeshPiece> pieces) { _pieces = std::move(pieces); }

 private:
  friend class GraphicsDevice;
  friend class InterfaceRenderer;
  Mesh(std::span<const VertexField> layout, size_t stride, std::span<const std::byte> vertices, CpuCopy copy);
  static Ref<Mesh> Create(std::span<const VertexField> layout, size_t stride, std::span<const std::byte> vertices,
                          std::span<const uint16_t> indices, CpuCopy copy);
  void WriteVertices(size_t offset, std::span<const std::byte> vertices);
  uint32_t Array() const;  // on the device, with all that belongs to it
  void Upload(std::span<const std::byte> vertices) const;
  void UploadIndices() const;

  mutable uint32_t _array = 0, _vertexBuffer = 0, _indexBuffer = 0;
  const std::span<const VertexField> _layout;
  const size_t _stride;
  size_t _vertexBytes = 0, _indexCount = 0;
  CpuCopy _copy;
  bool _isQuad = false, _isWide = false;  // 32 bits for each index on the device
  std::vector<std::byte> _vertices;
  std::vector<uint32_t> _indices;
  std::vector<MeshPiece> _pieces;
  std::vector<MeshRange> _parts;
  Bounds _bounds;
};

}  // namespace Vaziza::Engine
