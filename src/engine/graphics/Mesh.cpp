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
    : _layout(layout), _stride(stride), _vertexBytes(vertices.size()), _copy(copy) {
  if (copy == CpuCopy::Keep) {
    _vertices.assign(vertices.begin(), vertices.end());
  } else {
    Upload(vertices);
  }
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
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, std::as_bytes(std::span(_indices)).size(), _indices.data(), GL_DYNAMIC_DRAW);
  return _array;
}

void Mesh::Upload(std::span<const std::byte> vertices) const {
  glGenVertexArrays(1, &_array);
  glBindVertexArray(_array);
  glGenBuffers(1, &_vertexBuffer);
  glGenBuffers(1, &_indexBuffer);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indexBuffer);
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  glBufferData(GL_ARRAY_BUFFER, vertices.size(), vertices.data(), GL_STATIC_DRAW);
  size_t offset = 0;
  for (auto [attribute, components] : _layout) {
    auto index = static_cast<GLuint>(attribute);
    bool color = attribute == VertexAttribute::Color;
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, components, color ? GL_UNSIGNED_BYTE : GL_FLOAT, color, static_cast<GLsizei>(_stride),
                          reinterpret_cast<void*>(offset));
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
  if (offset > _vertexBytes || vertices.size() > _vertexBytes - offset) throw Error("the mesh has fewer vertices");
  if (_copy == CpuCopy::Keep) std::ranges::copy(vertices, _vertices.begin() + offset);
  if (!_array) return;
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  glBufferSubData(GL_ARRAY_BUFFER, offset, vertices.size(), vertices.data());
}

void Mesh::SetIndices(std::span<const uint16_t> indices) {
  _indexCount = indices.size();
  if (_copy == CpuCopy::Keep) _indices.assign(indices.begin(), indices.end());
  _isQuad = _layout.data() == MeshVertex::Layout && _vertices.size() == 4 * sizeof(MeshVertex) && indices.size() == 6;
  if (!_array) return;
  glBindVertexArray(_array);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size_bytes(), indices.data(), GL_DYNAMIC_DRAW);
}

void Mesh::UpdateIndices(size_t first, std::span<const uint16_t> indices) {
  if (first > _indexCount || indices.size() > _indexCount - first) throw Error("the mesh has fewer indices");
  if (_copy == CpuCopy::Keep) std::ranges::copy(indices, _indices.begin() + first);
  if (!_array) return;
  glBindVertexArray(_array);
  glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, first * sizeof(uint16_t), indices.size_bytes(), indices.data());
}

}  // namespace Vaziza::Engine
