/*
 * Gives scripts the record of a hit and works out on demand what it doesn't store. A record keeps
 * only the collider's instance id, so the collider, its body, the transform and the texture
 * coordinate are looked up anew at each reading. Once the id finds no collider they come out as
 * null or zero.
 */
#include "bindings/physics/RaycastHit.h"

#include "engine/physics/Rigidbody.h"

namespace Vaziza::Lua {

namespace {

// Where the hit lies on the picture of the mesh, if its vertices are of the common kind. It may be another one by now.
Vector2 TextureCoord(RaycastHit hit) {
  auto* collider = dynamic_cast<Engine::MeshCollider*>(FindCollider(hit.colliderId));
  if (!collider || !collider->GetMesh()) return {};
  auto& mesh = *collider->GetMesh();
  auto indices = mesh.Indices();
  // Three indices make a triangle: for triangleIndex 2, first is 6 and its corners are entries 6,
  // 7 and 8, so the list must have at least 9.
  const auto first = size_t(hit.triangleIndex) * 3;
  if (first + 3 > indices.size()) return {};
  const auto vertices = mesh.Vertices<Engine::MeshVertex>();
  for (auto index : indices.subspan(first, 3)) {
    // If the vertices were laid out in another way, the position read here would differ from the
    // mesh's own answer, and uv would be noise.
    if (index >= vertices.size() || vertices[index].position != mesh.PositionOf(index)) return {};
  }
  const auto uv = [&](size_t corner) { return vertices[indices[first + corner]].uv; };
  // The first vertex gets what the others leave: corners of (0.25, 0.5) give 0.25 of uv(0), 0.25
  // of uv(1) and 0.5 of uv(2).
  return uv(0) + (uv(1) - uv(0)) * hit.corners.x + (uv(2) - uv(0)) * hit.corners.y;
}

Engine::Rigidbody* BodyOf(RaycastHit hit) {
  auto* collider = FindCollider(hit.colliderId);
  return collider ? collider->AttachedRigidbody() : nullptr;
}

const Bound raycastHit = Bind<RaycastHit>("RaycastHit")
    .Field<"point", &RaycastHit::point>().Field<"normal", &RaycastHit::normal>()
    .Field<"distance", &RaycastHit::distance>()
    .Property<"barycentricCoordinate", [](RaycastHit hit) {
      return Vector3{1 - hit.corners.x - hit.corners.y, hit.corners.x, hit.corners.y};
    }, [](RaycastHit& hit, Vector3 corners) { hit.corners = {corners.x, corners.y}; }>()
    .Getter<"triangleIndex", [](RaycastHit hit) { return int32_t(hit.triangleIndex); }>()
    .Getter<"colliderInstanceID", &RaycastHit::colliderId>()
    .Getter<"collider", [](RaycastHit hit) { return FindCollider(hit.colliderId); }>()
    .Getter<"rigidbody", &BodyOf>()
    .Getter<"transform", [](RaycastHit hit) -> Transform {
      // A collider that belongs to a body answers with the body's node, not its own.
      if (auto* body = BodyOf(hit)) return {&body->Owner()};
      auto* collider = FindCollider(hit.colliderId);
      return {collider ? &collider->Owner() : nullptr};
    }>()
    .Getter<"textureCoord", &TextureCoord>()
    .Getter<"textureCoord2", [](RaycastHit) { return Vector2(); }>()  // meshes have one picture only
    .Getter<"lightmapCoord", [](RaycastHit) { return Vector2(); }>()
    .Text<[](RaycastHit) { return "Vaziza.RaycastHit"; }>();

}  // namespace

}  // namespace Vaziza::Lua
