/*
 * Turns lists of vertices, attributes and triangles into a Mesh for the device, and derives
 * bounds, normals and tangents from them. The lists are public and needn't fit together:
 * ForEachTriangle passes over triangles with missing corners, whereas MakeMesh refuses the whole
 * mesh if FindMistake finds anything. Tangents build on the normals, so those come first. The
 * Recalculate methods raise the version when they write something; whoever edits the lists
 * directly has to call Changed.
 */
#include "engine/graphics/MeshData.h"

#include "engine/EngineLog.h"

namespace Vaziza::Engine {

namespace {

// Mesh adds up the offsets in the order of Layout, so this has to match the fields: 0, 12, 16, 24
// and 40.
struct DataVertex {
  Vector3 position;
  Color32 color;
  Vector2 uv;
  Vector4 uv1;
  Vector3 normal;
  static constexpr VertexField Layout[] = {{VertexAttribute::Position, 3},
                                           {VertexAttribute::Color, 4},
                                           {VertexAttribute::Uv, 2},
                                           {VertexAttribute::Uv1, 4},
                                           {VertexAttribute::Normal, 3}};
};

}  // namespace

// Corners are added up in 64 bits, so that a large baseVertex can't overflow. Of seven indices,
// the last is left over and ignored.
template <class F>
void MeshData::ForEachTriangle(F call) const {
  const auto count = int64_t(vertices.size());
  for (auto& part : parts) {
    for (size_t i = 0; i + 2 < part.triangles.size(); i += 3) {
      std::array<int64_t, 3> corners;
      for (size_t k = 0; k < 3; ++k) corners[k] = int64_t(part.triangles[i + k]) + part.baseVertex;
      if (std::ranges::all_of(corners, [&](auto corner) { return corner >= 0 && corner < count; })) {
        call(size_t(corners[0]), size_t(corners[1]), size_t(corners[2]));
      }
    }
  }
}

void MeshData::Clear() {
  MeshData empty;
  empty.name = std::move(name);
  // Going on from the old version, rather than from 1, lets a comparison notice the change.
  // _reported is 0 again, so the next mistake is logged.
  empty._version = _version + 1;
  *this = std::move(empty);
}

void MeshData::RecalculateBounds() {
  bounds = vertices.empty() ? Bounds() : Bounds{vertices.front(), {}};
  for (auto& vertex : vertices) bounds.Encapsulate(vertex);
  Changed();
}

void MeshData::RecalculateNormals() {
  normals.assign(vertices.size(), {});
  ForEachTriangle([&](size_t a, size_t b, size_t c) {  // clockwise; large ones count more
    // The product is as long as twice the area, which gives the weight. Lengths are evened out
    // once all triangles are added.
    const auto normal = Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
    for (size_t corner : {a, b, c}) normals[corner] += normal;
  });
  for (auto& normal : normals) normal = Normalized(normal);
  Changed();
}

void MeshData::RecalculateTangents() {
  auto& uv = uvs[0].values;
  if (uv.size() != vertices.size() || normals.size() != vertices.size()) return;
  std::vector<Vector3> along(vertices.size()), across(vertices.size());
  ForEachTriangle([&](size_t a, size_t b, size_t c) {
    const auto ab = vertices[b] - vertices[a], ac = vertices[c] - vertices[a];
    const Vector2 s{uv[b].x - uv[a].x, uv[b].y - uv[a].y}, t{uv[c].x - uv[a].x, uv[c].y - uv[a].y};
    // Solves ab = along * s.x + across * s.y, and the same for ac with t. With s = (1, 0) and t =
    // (0, 1), along is ab and across is ac. At 0 the coordinates span no area and there is no
    // solution.
    const float area = s.x * t.y - t.x * s.y;
    if (area == 0) return;
    for (size_t corner : {a, b, c}) {
      along[corner] += (ab * t.y - ac * s.y) / area;
      across[corner] += (ac * s.x - ab * t.x) / area;
    }
  });
  tangents.resize(vertices.size());
  for (size_t i = 0; i < vertices.size(); ++i) {
    const auto& normal = normals[i];
    // Takes out the part along the normal, so that the two are at right angles. The fourth number
    // is -1 where the texture is mirrored.
    const auto way = Normalized(along[i] - normal * Dot(normal, along[i]));
    tangents[i] = {way.x, way.y, way.z, Dot(Cross(normal, way), across[i]) < 0 ? -1.0f : 1.0f};
  }
  Changed();
}

float MeshData::UvDistribution(int channel, float areaThreshold) const {
  auto& uv = uvs.at(size_t(channel)).values;
  if (uv.size() != vertices.size()) return 0;
  double sum = 0;
  int count = 0;
  ForEachTriangle([&](size_t a, size_t b, size_t c) {
    const float area = Length(Cross(vertices[b] - vertices[a], vertices[c] - vertices[a])) / 2;
    if (area <= areaThreshold) return;
    // Twice the area in the texture, hence the half below. A triangle of area 0.5 whose
    // coordinates span two edges of length 2 at a right angle gives 4 / 2 / 0.5 = 4.
    const float covered = std::abs((uv[b].x - uv[a].x) * (uv[c].y - uv[a].y) - (uv[c].x - uv[a].x) * (uv[b].y - uv[a].y));
    sum += covered / 2 / area;
    ++count;
  });
  return count > 0 ? float(sum / count) : 0;
}

std::optional<std::string> MeshData::FindMistake() const {
  const auto count = vertices.size();
  auto fits = [&](auto& list) { return list.empty() || list.size() == count; };
  if (!fits(normals) || !fits(tangents) || !fits(colors)) return "a list is not as long as that of the vertices";
  for (auto& uv : uvs) {
    if (!fits(uv.values)) return "a list is not as long as that of the vertices";
  }
  for (auto& part : parts) {
    for (int64_t index : part.triangles) {
      index += part.baseVertex;
      if (index < 0 || index >= int64_t(count)) return fmt::format("there is no vertex {}", index);
    }
  }
  return std::nullopt;
}

Ref<Mesh> MeshData::MakeMesh() const {
  if (const auto mistake = FindMistake()) {
    // _reported is 0 until the first mistake. Later ones stay silent, even in other versions,
    // until Clear.
    if (std::exchange(_reported, _version) == 0) LogError(fmt::format("The mesh '{}' isn't drawn: {}", name, *mistake));
    return nullptr;
  }
  std::vector<DataVertex> corners(vertices.size());
  for (size_t i = 0; i < vertices.size(); ++i) {
    auto& corner = corners[i];
    corner.position = vertices[i];
    corner.color = colors.empty() ? Color32{255, 255, 255, 255} : ToColor32(colors[i]);
    if (!uvs[0].values.empty()) corner.uv = {uvs[0].values[i].x, uvs[0].values[i].y};
    if (!uvs[1].values.empty()) corner.uv1 = uvs[1].values[i];
    if (!normals.empty()) corner.normal = normals[i];
  }
  std::vector<uint32_t> indices;
  std::vector<MeshRange> ranges;
  for (auto& part : parts) {
    const auto usable = part.triangles.size() / 3 * 3;
    ranges.push_back({indices.size(), usable});
    for (size_t i = 0; i < usable; ++i) indices.push_back(uint32_t(part.triangles[i] + part.baseVertex));
  }
  if (indices.empty()) return nullptr;
  auto mesh = Mesh::CreateLarge(corners, indices);
  if (ranges.size() > 1) mesh->SetParts(std::move(ranges));
  // These replace what the mesh worked out from its vertices, so RecalculateBounds has to run
  // first if they have moved.
  mesh->SetLocalBounds(bounds);
  return mesh;
}

}  // namespace Vaziza::Engine
