#include "engine/scene/Collider.h"

#include "engine/scene/CollisionWorld.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

void Collider::OnEnabled() { Owner().GetScene().Collisions().Add(*this); }
void Collider::OnDisabled() { Owner().GetScene().Collisions().Remove(*this); }

std::optional<RayHit> Collider::Raycast(const Ray& ray, float length) {
  auto toLocal = Owner().LocalToWorld().Inverse();
  if (!toLocal) return std::nullopt;
  auto hit = Meet({toLocal->MultiplyPoint3x4(ray.origin), toLocal->MultiplyVector(ray.direction)});
  if (!hit || hit->distance > length) return std::nullopt;
  hit->collider = this;
  hit->point = ray.At(hit->distance);
  const auto& m = toLocal->m;  // normals turn with the transposed inverse
  auto turned = [&](int row) { return Vector3{m[0][row], m[1][row], m[2][row]}; };
  hit->normal = Normalized(turned(0) * hit->normal.x + turned(1) * hit->normal.y + turned(2) * hit->normal.z);
  return hit;
}

void BoxCollider::SetBox(const Bounds& box) {
  _box = box;
  Changed();
}

std::optional<RayHit> BoxCollider::Meet(const Ray& ray) const {
  auto distance = Intersect(ray, _box);
  if (!distance || *distance <= 0) return std::nullopt;
  // The side is the one on which the point lies farthest out, in parts of the box.
  const Vector3 point = ray.At(*distance) - _box.center;
  RayHit hit{.distance = *distance};
  float farthest = -1;
  for (auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    const float extent = _box.extents.*axis, out = extent > 0 ? std::abs(point.*axis) / extent : 1;
    if (out <= farthest) continue;
    farthest = out;
    hit.normal = {};
    hit.normal.*axis = ray.direction.*axis > 0 ? -1.0f : 1.0f;
  }
  return hit;
}

void MeshCollider::SetMesh(Ref<const Mesh> mesh) {
  _mesh = std::move(mesh);
  Changed();
}

std::optional<RayHit> MeshCollider::Meet(const Ray& ray) const {
  if (!_mesh) return std::nullopt;
  const auto vertices = _mesh->Vertices<MeshVertex>();
  const auto indices = _mesh->Indices();
  std::optional<RayHit> nearest;
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const auto &a = vertices[indices[i]], &b = vertices[indices[i + 1]], &c = vertices[indices[i + 2]];
    const Vector3 ab = b.position - a.position, ac = c.position - a.position;
    const Vector3 across = Cross(ray.direction, ac);
    const float volume = Dot(ab, across);
    if (volume == 0) continue;  // it runs along the triangle
    const Vector3 from = ray.origin - a.position;
    const float u = Dot(from, across) / volume;
    const Vector3 up = Cross(from, ab);
    const float v = Dot(ray.direction, up) / volume, distance = Dot(ac, up) / volume;
    if (!(u >= 0 && v >= 0 && u + v <= 1 && distance >= 0) || (nearest && nearest->distance <= distance)) continue;
    const Vector3 normal = Cross(ab, ac);
    nearest = {.normal = Dot(normal, ray.direction) > 0 ? -normal : normal,
               .distance = distance,
               .uv = a.uv + (b.uv - a.uv) * u + (c.uv - a.uv) * v};
  }
  return nearest;
}

}  // namespace Vaziza::Engine
