/*
 * Turns a collider's shape and a scale into the Bullet shape for it, with the offset of its middle
 * and, for all but triangle meshes, a volume. Build picks the call operator of Builder that fits
 * the kind of shape. The scale is worked into sizes, centres and corners here, so another scale
 * needs another build. A mesh becomes either a convex hull or a tree of triangles, and only the
 * latter keeps its corners and indices in the Solid, because Bullet reads them in place.
 */
#include "engine/physics/Solid.h"

#include "engine/EngineLog.h"

namespace Vaziza::Engine {

namespace {

constexpr uint32_t MostSolidCorners = 4'000'000;
constexpr size_t MostHullCorners = 256;
constexpr float Margin = 0.01f;  // around triangles and hulls

Vector3 Scaled(Vector3 v, Vector3 scale) { return {v.x * scale.x, v.y * scale.y, v.z * scale.z}; }

struct Builder {
  const Vector3 scale;
  const bool isMoving;  // then it has to be convex

  Solid operator()(const BoxShape& box) const {
    const auto half = Scaled(box.box.extents, scale);
    Solid solid{.shape = std::make_unique<btBoxShape>(btVector3(Thick(half.x), Thick(half.y), Thick(half.z)))};
    solid.offset.setOrigin(ToBullet(Scaled(box.box.center, scale)));
    // The extents are halves, hence the 8: halves of 0.5 give a volume of 1. Thick also drops the
    // sign of a mirrored scale and keeps a flat box from getting a side of 0.
    solid.volume = 8 * Thick(half.x) * Thick(half.y) * Thick(half.z);
    return solid;
  }
  Solid operator()(const SphereShape& sphere) const {
    // A ball can't be stretched, so the largest axis counts: radius 0.5 at a scale of (1, -3, 2)
    // becomes 1.5.
    const auto size = Absolute(scale);
    const float radius = Thick(sphere.radius * std::max({size.x, size.y, size.z}));
    Solid solid{.shape = std::make_unique<btSphereShape>(radius)};
    solid.offset.setOrigin(ToBullet(Scaled(sphere.center, scale)));
    solid.volume = 4.19f * radius * radius * radius;
    return solid;
  }
  Solid operator()(const CapsuleShape& capsule) const {
    const auto size = Absolute(scale);
    const float along = capsule.axis == 0 ? size.x : capsule.axis == 2 ? size.z : size.y;
    const float across = capsule.axis == 0   ? std::max(size.y, size.z)
                         : capsule.axis == 2 ? std::max(size.x, size.y)
                                             : std::max(size.x, size.z);
    const float radius = Thick(capsule.radius * across);
    // Bullet wants the distance between the middles of the two round ends, while height includes
    // them. Height 2 and radius 0.5 leave a line of 1; a height below twice the radius leaves 0,
    // which is a ball.
    const float line = std::max(0.0f, Thick(capsule.height * along) - 2 * radius);
    Solid solid;
    if (capsule.axis == 0) solid.shape = std::make_unique<btCapsuleShapeX>(radius, line);
    else if (capsule.axis == 2) solid.shape = std::make_unique<btCapsuleShapeZ>(radius, line);
    else solid.shape = std::make_unique<btCapsuleShape>(radius, line);
    solid.offset.setOrigin(ToBullet(Scaled(capsule.center, scale)));
    solid.volume = 3.14f * radius * radius * (line + radius * 4 / 3);
    return solid;
  }
  // The corners that stand out farthest in so many directions: all of them are looked at whenever bodies are near.
  static std::vector<Vector3> Outermost(std::span<const Vector3> corners) {
    // There must be at least one corner, since the result of the search is used unchecked. The
    // list always has 256 entries and may repeat a corner that wins in several directions.
    std::vector<Vector3> outermost;
    for (size_t i = 0; i < MostHullCorners; ++i) {  // along a spiral from pole to pole
      const float height = 1 - float(2 * i + 1) / float(MostHullCorners), width = std::sqrt(1 - height * height);
      const float turn = 2.4f * float(i);
      const Vector3 way{width * std::cos(turn), height, width * std::sin(turn)};
      outermost.push_back(*std::ranges::max_element(corners, {}, [&](auto& corner) { return Dot(corner, way); }));
    }
    return outermost;
  }
  Solid operator()(const MeshShape& mesh) const {
    Solid solid;
    if (!mesh.mesh || mesh.mesh->Indices().size() < 3) return solid;
    // Corners after the highest index in use are never copied.
    const uint32_t last = std::ranges::max(mesh.mesh->Indices());
    if (last >= MostSolidCorners) return LogWarning("a mesh is too large to bump into"), Solid();
    for (uint32_t i = 0; i <= last; ++i) {
      const auto corner = Scaled(mesh.mesh->PositionOf(i), scale);
      // A corner that isn't finite moves to the origin instead of being left out, as the indices
      // count on every place in the list.
      solid.corners.push_back(IsFinite(corner) ? corner : Vector3());
    }
    // Bullet's triangle trees are for bodies that stay put, so a moving mesh gets a hull even if
    // it isn't marked convex, and its dents are filled.
    if (mesh.isConvex || isMoving) {
      if (solid.corners.size() > MostHullCorners) solid.corners = Outermost(solid.corners);
      auto hull = std::make_unique<btConvexHullShape>(&solid.corners[0].x, int(solid.corners.size()), sizeof(Vector3));
      hull->setMargin(Margin);
      hull->optimizeConvexHull();
      solid.shape = std::move(hull);
      // The hull shape has its own copy of the points.
      solid.corners.clear();
      btVector3 min, max;
      solid.shape->getAabb(btTransform::getIdentity(), min, max);
      // This is the box around the hull, margin included, so it is more than the hull really
      // holds.
      solid.volume = (max - min).x() * (max - min).y() * (max - min).z();
      return solid;
    }
    solid.indices.assign(mesh.mesh->Indices().begin(), mesh.mesh->Indices().end());
    // Bullet keeps pointers into both vectors. Moving the Solid is fine, since the buffers move
    // along, but neither vector may grow or change while the shape is in use.
    solid.triangles = std::make_unique<btTriangleIndexVertexArray>(
        int(solid.indices.size() / 3), solid.indices.data(), int(3 * sizeof(int)), int(solid.corners.size()),
        &solid.corners[0].x, int(sizeof(Vector3)));
    auto shape = std::make_unique<btBvhTriangleMeshShape>(solid.triangles.get(), true);
    shape->setMargin(Margin);
    solid.shape = std::move(shape);
    return solid;
  }
};

}  // namespace

Solid Build(const Shape& shape, Vector3 scale, bool isMoving) { return std::visit(Builder{scale, isMoving}, shape); }

}  // namespace Vaziza::Engine
