/*
 * Puts vertices and 16 or 32 bit indices into OpenGL buffers under one vertex array. Without a
 * kept copy the constructor uploads the vertices at once; with one, Array does so at the first
 * use, from the copy. Until then _array is 0 and the writing methods change the copy alone.
 * Afterwards they write to the device and, if there is one, to the copy, so that the two stay the
 * same.
 */
#include "engine/graphics/Mesh.h"

#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

Ref<Mesh> Mesh::Create(std::span<const VertexField> layout, size_t stride, std::span<const std::byte> vertices,
                       std::span<const uint16_t> indices, CpuCopy copy) {
  auto mesh = Share(new Mesh(layout, stride, vertices, copy));
  mesh->SetIndices(indices);
  return mesh;
}

Mesh::Mesh(std::span<const VertexField> layout, size_t stride, std::span<const std::byte> vertices, CpuCopy copy)
    : GraphicsObject(copy == CpuCopy::Drop),
      _layout(layout),
      _stride(stride),
      _vertexBytes(vertices.size()),
      _copy(copy) {
  if (copy == CpuCopy::Keep) {
    _vertices.assign(vertices.begin(), vertices.end());
  } else {
    Upload(vertices);
  }
  // The bounds start as a point at the first vertex, so they don't reach to the origin. The
  // position is read from the first bytes of each vertex, whatever the layout says.
  for (size_t i = 0; i + stride <= vertices.size(); i += stride) {
    Vector3 position;
    std::memcpy(&position, &vertices[i], sizeof position);
    if (i == 0) _bounds.center = position;
    _bounds.Encapsulate(position);
  }
}

uint32_t Mesh::Array() const {
  if (_array) return _array;
  Upload(_vertices);
  UploadIndices();
  return _array;
}

// Of the copy. The array is bound.
void Mesh::UploadIndices() const {
  auto upload = [](auto indices) {
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, std::span(indices).size_bytes(), indices.data(), GL_DYNAMIC_DRAW);
  };
  // The copy holds 32 bits for each index whatever the device gets, so narrow ones are converted
  // first.
  if (_isWide) return upload(std::span(_indices));
  upload(std::vector<uint16_t>(_indices.begin(), _indices.end()));
}

Vector3 Mesh::PositionOf(uint32_t vertex) const {
  Vector3 position;
  // With 20 bytes for each vertex, number 2 is read from byte 40 on, out of the kept copy.
  const size_t place = vertex * _stride;
  if (place + sizeof position <= _vertices.size()) std::memcpy(&position, &_vertices[place], sizeof position);
  return position;
}

void Mesh::Upload(std::span<const std::byte> vertices) const {
  glGenVertexArrays(1, &_array);
  glBindVertexArray(_array);
  glGenBuffers(1, &_vertexBuffer);
  glGenBuffers(1, &_indexBuffer);
  // The array remembers the index buffer that is bound while it is, which is why later index calls
  // bind just the array.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indexBuffer);
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  glBufferData(GL_ARRAY_BUFFER, vertices.size(), vertices.data(), GL_STATIC_DRAW);
  size_t offset = 0;
  for (auto [attribute, components] : _layout) {
    auto index = static_cast<GLuint>(attribute);
    bool color = attribute == VertexAttribute::Color || attribute == VertexAttribute::Color1;
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, components, color ? GL_UNSIGNED_BYTE : GL_FLOAT, color, static_cast<GLsizei>(_stride),
                          reinterpret_cast<void*>(offset));
    // In MeshVertex the position is at 0 and the texture coordinates are at 12. Colours count one
    // byte for each component, normalized from 255 to 1. Fields have to follow each other without
    // gaps.
    offset += components * (color ? 1 : sizeof(float));
  }
}

Mesh::~Mesh() {
  if (!IsDeviceOpen() || !_array) return;
  glDeleteVertexArrays(1, &_array);
  glDeleteBuffers(1, &_vertexBuffer);
  glDeleteBuffers(1, &_indexBuffer);
}

void Mesh::WriteVertices(size_t offset, std::span<const std::byte> vertices) {
  // Subtracting after the first test avoids a sum of offset and size that could overflow.
  if (offset > _vertexBytes || vertices.size() > _vertexBytes - offset) throw Error("the mesh has fewer vertices");
  if (_copy == CpuCopy::Keep) std::ranges::copy(vertices, _vertices.begin() + offset);
  if (!_array) return;
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  glBufferSubData(GL_ARRAY_BUFFER, offset, vertices.size(), vertices.data());
}

void Mesh::SetIndices(std::span<const uint32_t> indices) {
  // Up to 65,535 an index fits into 16 bits. An empty list goes this way too.
  if (std::ranges::all_of(indices, [](uint32_t index) { return index <= std::numeric_limits<uint16_t>::max(); })) {
    return SetIndices(std::vector<uint16_t>(indices.begin(), indices.end()));
  }
  _indexCount = indices.size();
  if (_copy == CpuCopy::Keep) _indices.assign(indices.begin(), indices.end());
  _isQuad = false;
  _isWide = true;
  if (!_array) return;
  glBindVertexArray(_array);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size_bytes(), indices.data(), GL_DYNAMIC_DRAW);
}

void Mesh::SetIndices(std::span<const uint16_t> indices) {
  _indexCount = indices.size();
  _isWide = false;
  if (_copy == CpuCopy::Keep) _indices.assign(indices.begin(), indices.end());
  // The layout is compared by its address. Without a kept copy _vertices is empty and can't have
  // the size of four vertices, so such a mesh is no quad.
  _isQuad = _layout.data() == MeshVertex::Layout && _vertices.size() == 4 * sizeof(MeshVertex) && indices.size() == 6;
  if (!_array) return;
  glBindVertexArray(_array);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size_bytes(), indices.data(), GL_DYNAMIC_DRAW);
}

void Mesh::UpdateIndices(size_t first, std::span<const uint16_t> indices) {
  if (first > _indexCount || indices.size() > _indexCount - first) throw Error("the mesh has fewer indices");
  if (_isWide) throw Error("the indices of the mesh have 32 bits");
  if (_copy == CpuCopy::Keep) std::ranges::copy(indices, _indices.begin() + first);
  if (!_array) return;
  glBindVertexArray(_array);
  glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, first * sizeof(uint16_t), indices.size_bytes(), indices.data());
}

}  // namespace Vaziza::Engine
