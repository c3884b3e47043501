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
    : _vertexBytes(vertices.size()), _copy(copy) {
  if (copy == CpuCopy::Keep) _vertices.assign(vertices.begin(), vertices.end());
  glGenVertexArrays(1, &_array);
  glBindVertexArray(_array);
  glGenBuffers(1, &_vertexBuffer);
  glGenBuffers(1, &_indexBuffer);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indexBuffer);
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  glBufferData(GL_ARRAY_BUFFER, vertices.size(), vertices.data(), GL_STATIC_DRAW);
  size_t offset = 0;
  for (auto [attribute, components] : layout) {
    auto index = static_cast<GLuint>(attribute);
    bool color = attribute == VertexAttribute::Color;
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, components, color ? GL_UNSIGNED_BYTE : GL_FLOAT, color, static_cast<GLsizei>(stride),
                          reinterpret_cast<void*>(offset));
    offset += components * (color ? 1 : sizeof(float));
  }

  for (size_t i = 0; i + stride <= vertices.size(); i += stride) {
    Vector3 position;
    std::memcpy(&position, &vertices[i], sizeof position);
    if (i == 0) _bounds.center = position;
    _bounds.Encapsulate(position);
  }
}

Mesh::~Mesh() {
  if (!IsDeviceOpen()) return;
  glDeleteVertexArrays(1, &_array);
  glDeleteBuffers(1, &_vertexBuffer);
  glDeleteBuffers(1, &_indexBuffer);
}

void Mesh::WriteVertices(size_t offset, std::span<const std::byte> vertices) {
  if (offset > _vertexBytes || vertices.size() > _vertexBytes - offset) throw Error("the mesh has fewer vertices");
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  glBufferSubData(GL_ARRAY_BUFFER, offset, vertices.size(), vertices.data());
  if (_copy == CpuCopy::Keep) std::ranges::copy(vertices, _vertices.begin() + offset);
}

void Mesh::SetIndices(std::span<const uint16_t> indices) {
  glBindVertexArray(_array);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size_bytes(), indices.data(), GL_DYNAMIC_DRAW);
  _indexCount = indices.size();
  if (_copy == CpuCopy::Keep) _indices.assign(indices.begin(), indices.end());
}

void Mesh::UpdateIndices(size_t first, std::span<const uint16_t> indices) {
  if (first > _indexCount || indices.size() > _indexCount - first) throw Error("the mesh has fewer indices");
  glBindVertexArray(_array);
  glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, first * sizeof(uint16_t), indices.size_bytes(), indices.data());
  if (_copy == CpuCopy::Keep) std::ranges::copy(indices, _indices.begin() + first);
}

}  // namespace Vaziza::Engine
