/*
 * Tests rays against the kinds of colliders, names their fields for files and copies, and enters
 * them in the collision world of their scene while they are enabled. Collider::Raycast takes the
 * ray into the space of the node, lets the Meet of the kind find the nearest hit, and brings point
 * and normal back into the world. Balls and capsules share one routine. The setters call Changed,
 * and whoever caches something of the shape compares that count to see that it is stale.
 */
#include "engine/scene/Collider.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(Collider);
COMPONENT_CLASS(BoxCollider);
COMPONENT_CLASS(SphereCollider);
COMPONENT_CLASS(CapsuleCollider);
COMPONENT_CLASS(MeshCollider);

void Collider::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(isTrigger, bounciness, friction, includeLayers, excludeLayers, layerOverridePriority, contactOffset,
         providesContacts, hasModifiableContacts);
  // No file can set these, but a copied node gets them. What the function has captured isn't
  // translated, so the copy's callback still refers to the same objects as the original's.
  fields.Keep(isBody, onEntered);
}

void Collider::OnEnabled() { Owner().GetScene().Collisions().Add(*this); }
void Collider::OnDisabled() { Owner().GetScene().Collisions().Remove(*this); }

// Without physics the answer is only as good as the bounds. For a ball of radius 1 at the origin,
// the point (2, 2, 0) gives (1, 1, 0), a corner of the box that isn't on the ball.
Vector3 Collider::ClosestPoint(Vector3 point) const {
  auto* world = Owner().GetScene().Physics();
  if (world) return world->ClosestPoint(*this, {Owner().Position(), Owner().Rotation()}, point);
  const auto bounds = WorldBounds();
  const auto low = bounds.Min(), high = bounds.Max();
  return {std::clamp(point.x, low.x, high.x), std::clamp(point.y, low.y, high.y), std::clamp(point.z, low.z, high.z)};
}

// The direction is not normalised after the change of space, so a distance means the same in both.
// On a node scaled by 2, the direction (1, 0, 0) becomes (0.5, 0, 0), and something 1 away in the
// node is met at 2, as in the world. That is why the result can be compared with length directly.
// A node scaled to 0 has no inverse and is never hit.
std::optional<RayHit> Collider::Raycast(const Ray& ray, float length) {
  auto toLocal = Owner().LocalToWorld().Inverse();
  if (!toLocal) return std::nullopt;
  auto hit = Meet({toLocal->MultiplyPoint3x4(ray.origin), toLocal->MultiplyVector(ray.direction)});
  if (!hit || hit->distance > length) return std::nullopt;
  hit->collider = this;
  hit->point = ray.At(hit->distance);
  const auto& m = toLocal->m;  // normals turn with the transposed inverse
  // Takes one row of the inverse; weighting the rows by the parts of the normal applies the
  // transpose. At a scale of (2, 1, 1) the normal (1, 1, 0) turns into (0.5, 1, 0), still square
  // to the stretched surface. Normalising comes last, so Meet may return normals of any length.
  auto turned = [&](int row) { return Vector3{m[0][row], m[1][row], m[2][row]}; };
  hit->normal = Normalized(turned(0) * hit->normal.x + turned(1) * hit->normal.y + turned(2) * hit->normal.z);
  return hit;
}

void BoxCollider::SetBox(const Bounds& box) {
  _center = box.center;
  _size = box.Size();
  Changed();
}

void BoxCollider::ReadFields(ComponentFields& fields) {
  Collider::ReadFields(fields);
  FIELDS(_center, _size);
}

std::optional<RayHit> BoxCollider::Meet(const Ray& ray) const {
  const auto box = Box();
  auto distance = Intersect(ray, box);
  if (!distance || *distance <= 0) return std::nullopt;
  // The side is the one on which the point lies farthest out, in parts of the box.
  const Vector3 point = ray.At(*distance) - box.center;
  RayHit hit{.distance = *distance};
  float farthest = -1;
  for (auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    // With extents (1, 2, 1), the point (1, 1, 0.3) gives 1, 0.5 and 0.3, so the side is one of x.
    // An axis without extent counts as 1, which lets a flat box answer with its flat side. On a
    // tie, the earlier axis stays.
    const float extent = box.extents.*axis, out = extent > 0 ? std::abs(point.*axis) / extent : 1;
    if (out <= farthest) continue;
    farthest = out;
    hit.normal = {};
    hit.normal.*axis = ray.direction.*axis > 0 ? -1.0f : 1.0f;
  }
  return hit;
}

namespace {

// Where a ray comes to a line's end or side that is so thick; the ends are halves of balls.
std::optional<RayHit> MeetCapsule(const Ray& ray, Vector3 from, Vector3 to, float radius) {
  std::optional<RayHit> nearest;
  // Tries one round surface and keeps the hit if it is nearer than what was found before. The
  // middle function returns the point of the centre line that the normal points away from, or
  // nothing if the surface doesn't reach that far.
  const auto enter = [&](float a, float b, float c, auto middle) {  // a t^2 + 2 b t + c = 0
    // With 2b in the equation the usual factors of 4 and 2 cancel out. A ray from (0, 0, -3) along
    // z to a unit ball at the origin has a = 1, b = -3, c = 8, so the root is 1 and the distance
    // 2.
    const float root = b * b - a * c;
    // For the side, a is 0 when the ray runs along the axis; then only the ends can be met.
    // Written as a negation, this turns away NaN too.
    if (!(a > 0 && root >= 0)) return;
    const float distance = (-b - std::sqrt(root)) / a;
    const Vector3 point = ray.At(distance);
    const std::optional<Vector3> inside = middle(point);
    if (!inside || !(distance > 0) || (nearest && nearest->distance <= distance)) return;
    nearest = RayHit{.normal = Normalized(point - *inside), .distance = distance};
  };
  const auto ball = [&](Vector3 middle) {
    const Vector3 away = ray.origin - middle;
    enter(Dot(ray.direction, ray.direction), Dot(ray.direction, away), Dot(away, away) - radius * radius,
          [&](Vector3) { return std::optional(middle); });
  };
  ball(from);
  const Vector3 axis = Normalized(to - from);
  // SphereCollider passes the same point twice: without an axis, one ball is all there is.
  if (axis == Vector3()) return nearest;
  ball(to);
  // Dropping the part along the axis makes the endless cylinder a circle. The distance along the
  // ray stays valid, because origin and direction are flattened alike.
  const auto across = [&](Vector3 v) { return v - axis * Dot(v, axis); };
  const Vector3 direction = across(ray.direction), away = across(ray.origin - from);
  enter(Dot(direction, direction), Dot(direction, away), Dot(away, away) - radius * radius, [&](Vector3 point) {
    const float along = Dot(point - from, axis);
    return along >= 0 && along <= Length(to - from) ? std::optional(from + axis * along) : std::nullopt;
  });
  return nearest;
}

}  // namespace

SphereShape SphereCollider::Sphere() const { return {_center, _radius}; }

void SphereCollider::SetSphere(const SphereShape& sphere) {
  _center = sphere.center;
  _radius = sphere.radius;
  Changed();
}

// The ray test squares the radius, so a negative one works like a positive one, and the bounds
// have to agree.
Bounds SphereCollider::LocalBounds() const { return {_center, Vector3{1, 1, 1} * std::abs(_radius)}; }

void SphereCollider::ReadFields(ComponentFields& fields) {
  Collider::ReadFields(fields);
  FIELDS(_center, _radius);
}

std::optional<RayHit> SphereCollider::Meet(const Ray& ray) const { return MeetCapsule(ray, _center, _center, _radius); }

CapsuleShape CapsuleCollider::Capsule() const { return {_center, _radius, _height, _direction}; }

void CapsuleCollider::SetCapsule(const CapsuleShape& capsule) {
  _center = capsule.center;
  _radius = capsule.radius;
  _height = capsule.height;
  _direction = capsule.axis;
  Changed();
}

Bounds CapsuleCollider::LocalBounds() const {
  const Vector3 half = Capsule().HalfLine();
  const Vector3 thick = Vector3{1, 1, 1} * std::abs(_radius);
  // The half line may point down an axis, but extents must not be negative. A half line of (0,
  // -0.5, 0) with radius 0.5 gives (0.5, 1, 0.5).
  return {_center, thick + Vector3{std::abs(half.x), std::abs(half.y), std::abs(half.z)}};
}

void CapsuleCollider::ReadFields(ComponentFields& fields) {
  Collider::ReadFields(fields);
  FIELDS(_center, _radius, _height, _direction);
}

std::optional<RayHit> CapsuleCollider::Meet(const Ray& ray) const {
  const Vector3 half = Capsule().HalfLine();
  return MeetCapsule(ray, _center - half, _center + half, _radius);
}

void MeshCollider::ReadFields(ComponentFields& fields) {
  Collider::ReadFields(fields);
  FIELDS(_convex, _mesh);
}

void MeshCollider::SetConvex(bool isConvex) {
  _convex = isConvex;
  Changed();
}

void MeshCollider::SetMesh(Ref<const Mesh> mesh) {
  _mesh = std::move(mesh);
  Changed();
}

std::optional<RayHit> MeshCollider::Meet(const Ray& ray) const {
  // Rays look at each triangle as it is, even if the mesh is marked convex, so the cost grows with
  // the number of triangles.
  if (!_mesh) return std::nullopt;
  const auto vertices = _mesh->Vertices<MeshVertex>();
  const auto indices = _mesh->Indices();
  std::optional<RayHit> nearest;
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const auto &a = vertices[indices[i]], &b = vertices[indices[i + 1]], &c = vertices[indices[i + 2]];
    const Vector3 ab = b.position - a.position, ac = c.position - a.position;
    const Vector3 across = Cross(ray.direction, ac);
    // The sign tells which side the ray comes from. Dividing by it below cancels the sign, so both
    // sides are hit.
    const float volume = Dot(ab, across);
    if (volume == 0) continue;  // it runs along the triangle
    const Vector3 from = ray.origin - a.position;
    const float u = Dot(from, across) / volume;
    const Vector3 up = Cross(from, ab);
    const float v = Dot(ray.direction, up) / volume, distance = Dot(ac, up) / volume;
    // u and v are the shares of the second and third corner; 0.25 and 0.5 leave 0.25 for the
    // first. Their sum above 1 lies beyond the far edge.
    if (!(u >= 0 && v >= 0 && u + v <= 1 && distance >= 0) || (nearest && nearest->distance <= distance)) continue;
    const Vector3 normal = Cross(ab, ac);
    nearest = {.normal = Dot(normal, ray.direction) > 0 ? -normal : normal,
               .distance = distance,
               .uv = a.uv + (b.uv - a.uv) * u + (c.uv - a.uv) * v,
               .triangle = uint32_t(i / 3),
               .corners = {u, v}};
  }
  return nearest;
}

}  // namespace Vaziza::Engine
