/*
 * Answers what is asked of a physics world: what a ray or a moving shape meets, what overlaps a
 * shape, which point is closest and how deep two colliders are in each other. Rays, sweeps and
 * overlaps first gather bodies from the broadphase by their boxes, then test the wanted colliders
 * one by one and hand the hits to a callback, so that the caller decides whether to collect, sort
 * or stop. Closest points and penetrations skip the broadphase and compare two shapes directly.
 * Before the broadphase is asked, Prepare has to bring it up to date.
 */
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "engine/physics/PhysicsState.h"
#include "engine/physics/Rigidbody.h"

namespace Vaziza::Engine {

// What all that is asked of a world shares.
struct PhysicsWorld::State::Queries {
  State& state;

  // MeetRays and Overlap call this themselves. The Sweep below does not, so whoever calls that has
  // to do it first.
  void Prepare() {
    if (state.owner.settings.AutoSyncTransforms || state.isOutdated) state.Sync();
    state.isOutdated = false;
  }

  bool IsWanted(const Part& part, const QueryFilter& filter) const {
    // Layers are bits: a collider on layer 5 is wanted if the mask contains 32. The 31 keeps the
    // shift within the width of the mask.
    if (!(filter.layers >> (part.collider->Owner().Layer() & 31) & 1)) return false;
    // The filter's own wish about triggers, if it has one, goes before the setting of the world.
    return !part.isTrigger || filter.triggers.value_or(state.owner.settings.QueriesHitTriggers);
  }

  template <class Callback>  // of the library
  struct Found final : Callback {
    std::vector<Thing*> things;
    bool process(const btBroadphaseProxy* proxy) override {
      things.push_back(&ThingOf(static_cast<btCollisionObject*>(proxy->m_clientObject)));
      // Asks the broadphase to go on. The bodies are only collected here and tested after its walk
      // is over.
      return true;
    }
  };
  template <class F>
  void ForEachPart(std::span<Thing* const> things, const QueryFilter& filter, F call) {
    for (auto* thing : things) {
      for (auto* part : thing->parts) {
        // The box that was hit belongs to the whole body, so its parts are tested singly, each
        // where the body's place and its own place within it put it.
        if (IsWanted(*part, filter)) call(*part, thing->object->getWorldTransform() * part->place);
      }
    }
  }
  template <class F>
  void ForEachNear(const btVector3& min, const btVector3& max, const QueryFilter& filter, F call) {
    Found<btBroadphaseAabbCallback> near;
    state.broadphase.aabbTest(min, max, near);
    ForEachPart(near.things, filter, call);
  }

  // How far anything can be from there.
  float Reach(Vector3 from, float length) {
    // Cuts a length, which may be infinite, down to the farthest corner of the world's bounds plus
    // one. From the origin, with bounds from (-3, -4, 0) to (3, 4, 0), that is 5 + 1 = 6.
    // Distances are later computed as fraction times length, which needs a finite number; if the
    // bounds give none, Far is the limit.
    btVector3 min, max;
    state.broadphase.getBroadphaseAabb(min, max);
    const auto low = ToVector(min) - from, high = ToVector(max) - from;
    const Vector3 most{std::max(std::abs(low.x), std::abs(high.x)), std::max(std::abs(low.y), std::abs(high.y)),
                       std::max(std::abs(low.z), std::abs(high.z))};
    const float all = Length(most) + 1;
    return std::isfinite(all) ? std::min(length, all) : std::min(length, Far);
  }

  RayHit MakeHit(const Part& part, const btTransform& place, Vector3 point, Vector3 normal, float distance,
                 int triangle) {
    RayHit hit{.collider = part.collider, .point = point, .normal = normal, .distance = distance};
    const auto& solid = part.solid;
    // Shapes without triangles end here with the plain hit. With six indices triangle 1 is the
    // last that passes, as 1 * 3 + 2 = 5 is still below 6.
    if (triangle < 0 || size_t(triangle) * 3 + 2 >= solid.indices.size()) return hit;
    hit.triangle = uint32_t(triangle);
    auto corner = [&](int i) { return solid.corners[size_t(solid.indices[size_t(triangle * 3 + i)])]; };
    const Vector3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a;
    // The corners are stored in the collider's own space, so the point is brought there first.
    const Vector3 at = ToVector(place.inverse() * ToBullet(point)) - a;
    const float bb = Dot(ab, ab), bc = Dot(ab, ac), cc = Dot(ac, ac), pb = Dot(at, ab), pc = Dot(at, ac);
    // Solves for the weights of the second and third corner. With ab = (2, 0, 0), ac = (0, 4, 0)
    // and the point at (1, 1, 0), bb is 4, cc 16, bc 0, pb 2 and pc 4, so the area is 64 and the
    // weights are 32 / 64 = 0.5 and 16 / 64 = 0.25. A triangle without area keeps the default
    // weights.
    if (const float area = bb * cc - bc * bc; area > 0)
      hit.corners = {(cc * pb - bc * pc) / area, (bb * pc - bc * pb) / area};
    const auto shape = part.collider->GetShape();
    // Relies on only mesh colliders having indices, since std::get throws for another kind of
    // shape.
    const auto vertices = std::get<MeshShape>(shape).mesh->Vertices<MeshVertex>();
    if (vertices.empty()) return hit;
    auto uv = [&](int i) { return vertices[size_t(solid.indices[size_t(triangle * 3 + i)])].uv; };
    hit.uv = uv(0) + (uv(1) - uv(0)) * hit.corners.x + (uv(2) - uv(0)) * hit.corners.y;
    return hit;
  }

  // The nearest on the way through one collider, if any.
  std::optional<RayHit> MeetRay(const Part& part, const btTransform& place, const Ray& ray, float length) {
    struct Nearest final : btCollisionWorld::RayResultCallback {
      btVector3 normal;
      int triangle = -1;
      btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool isInWorld) override {
        // This is what hasHit looks at.
        m_collisionObject = result.m_collisionObject;
        // Some shapes report the normal in their own space, so it is turned into the world by the
        // collider's rotation.
        normal = isInWorld ? result.m_hitNormalLocal : place.getBasis() * result.m_hitNormalLocal;
        triangle = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : -1;
        // Storing and returning the fraction makes the library pass over whatever lies farther
        // along the ray, so the last report is the nearest.
        return m_closestHitFraction = result.m_hitFraction;
      }
      explicit Nearest(const btTransform& place) : place(place) {}
      const btTransform& place;
    } nearest(place);
    if (!state.owner.settings.QueriesHitBackfaces) nearest.m_flags |= btTriangleRaycastCallback::kF_FilterBackfaces;
    const btTransform from(btQuaternion::getIdentity(), ToBullet(ray.origin));
    const btTransform to(btQuaternion::getIdentity(), ToBullet(ray.At(length)));
    btCollisionWorld::rayTestSingle(from, to, part.thing->object.get(), part.solid.shape.get(), place, nearest);
    if (!nearest.hasHit()) return std::nullopt;
    // The fraction is a distance only because MeetRays has normalized the direction: 0.25 of a
    // length of 8 is 2.
    const float distance = nearest.m_closestHitFraction * length;
    return MakeHit(part, place, ray.At(distance), Normalized(ToVector(nearest.normal)), distance, nearest.triangle);
  }

  std::optional<RayHit> MeetShape(const Part& part, const btTransform& place, const btConvexShape& shape,
                                  const btTransform& from, const btTransform& to, float length) {
    struct Nearest final : btCollisionWorld::ConvexResultCallback {
      btVector3 normal, point;
      int triangle = -1;
      bool hasHit = false;
      btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isInWorld) override {
        hasHit = true;
        normal = isInWorld ? result.m_hitNormalLocal : place.getBasis() * result.m_hitNormalLocal;
        point = result.m_hitPointLocal;
        triangle = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : -1;
        return m_closestHitFraction = result.m_hitFraction;
      }
      explicit Nearest(const btTransform& place) : place(place) {}
      const btTransform& place;
    } nearest(place);
    btCollisionWorld::objectQuerySingle(&shape, from, to, part.thing->object.get(), part.solid.shape.get(), place,
                                        nearest, 0);
    // A fraction of zero means that the shape already touched the collider at its start. That does
    // not count as a hit.
    if (!nearest.hasHit || nearest.m_closestHitFraction <= 0) return std::nullopt;
    const float distance = nearest.m_closestHitFraction * length;
    return MakeHit(part, place, ToVector(nearest.point), Normalized(ToVector(nearest.normal)), distance,
                   nearest.triangle);
  }

  template <class F>  // all colliders around a line that is so thick
  void ForEachAlong(const btVector3& from, const btVector3& to, const btVector3& low, const btVector3& high,
                    const QueryFilter& filter, F call) {
    Found<btBroadphaseRayCallback> along;
    btVector3 way = to - from;
    along.m_lambda_max = way.length();
    // Written this way round it also turns away NaN, and it protects the division below.
    if (!(along.m_lambda_max > 0)) return;
    way /= along.m_lambda_max;
    for (int i = 0; i < 3; ++i) {
      // The broadphase tests boxes by multiplying with the inverse direction, so an axis without
      // movement gets a very large number in place of a division by zero. The signs tell which
      // side of a box the ray meets first on each axis.
      along.m_rayDirectionInverse[i] = way[i] == 0 ? BT_LARGE_FLOAT : 1 / way[i];
      along.m_signs[i] = along.m_rayDirectionInverse[i] < 0;
    }
    // The two corners widen the boxes by the extent of the moving shape, so that a thin line can
    // stand for a thick one. For rays both are zero.
    state.broadphase.rayTest(from, to, along, low, high);
    ForEachPart(along.things, filter, call);
  }

  template <class F>
  void MeetRays(const Ray& ray, float length, const QueryFilter& filter, F call) {
    const Ray straight{ray.origin, Normalized(ray.direction)};
    // An origin out of reach, a direction of zero, and a length that is zero, negative or NaN find
    // nothing.
    if (!IsReachable({ray.origin}) || straight.direction == Vector3() || !(length > 0)) return;
    Prepare();
    length = Reach(ray.origin, length);
    const btVector3 none(0, 0, 0);
    ForEachAlong(ToBullet(ray.origin), ToBullet(straight.At(length)), none, none, filter,
                 [&](const Part& part, const btTransform& place) {
                   if (auto hit = MeetRay(part, place, straight, length)) call(*hit);
                 });
  }

  void Sweep(const btConvexShape& shape, const btTransform& from, Vector3 direction, float length,
             const QueryFilter& filter, std::vector<RayHit>& hits, const Rigidbody* body = nullptr) {
    direction = Normalized(direction);
    if (!IsReachable(ToPose(from)) || direction == Vector3() || !(length > 0)) return;
    btVector3 low, high;
    // Taken with the rotation but without the position, because the broadphase needs the extent
    // relative to the line.
    shape.getAabb(btTransform(from.getRotation()), low, high);
    // Sweeps farther than was asked, by the diagonal of the shape's box: a length of 10 and a
    // diagonal of 2 make 12. A hit at 11 is therefore found too, and the callers have to drop it.
    length = Reach(ToVector(from.getOrigin()), length) + (high - low).length();
    const btTransform to(from.getRotation(), from.getOrigin() + ToBullet(direction * length));
    ForEachAlong(from.getOrigin(), to.getOrigin(), low, high, filter, [&](const Part& part, const btTransform& place) {
      if (body && part.body == body) return;
      if (auto hit = MeetShape(part, place, shape, from, to, length)) hits.push_back(*hit);
    });
  }

  struct Closeness final : btCollisionWorld::ContactResultCallback {
    // Without this reach the library would report no pairs that are apart, and no closest point
    // could be found. If nothing lies within it, the distance stays infinite.
    explicit Closeness(float reach) { m_closestDistanceThreshold = reach; }
    float distance = std::numeric_limits<float>::infinity();
    Vector3 onA, onB, normal;  // out of b
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                             const btCollisionObjectWrapper*, int, int) override {
      // Two shapes can have several contact points; the one with the least distance stays.
      // Negative distances are depths, so the deepest wins.
      if (point.getDistance() >= distance) return 0;
      distance = point.getDistance();
      onA = ToVector(point.getPositionWorldOnA());
      onB = ToVector(point.getPositionWorldOnB());
      normal = ToVector(point.m_normalWorldOnB);
      return 0;
    }
  };
  Closeness Compare(btCollisionShape& a, const btTransform& placeA, btCollisionShape& b, const btTransform& placeB,
                    float reach) {
    // These two stand in for bodies during one test and are never added to the world.
    btCollisionObject first, second;
    first.setCollisionShape(&a);
    first.setWorldTransform(placeA);
    second.setCollisionShape(&b);
    second.setWorldTransform(placeB);
    Closeness closeness(reach);
    state.world.contactPairTest(&first, &second, closeness);
    return closeness;
  }

  template <class F>  // until the call says that it is enough
  void Overlap(const Shape& shape, const Pose& pose, const QueryFilter& filter, F call) {
    if (!IsReachable(pose)) return;
    Prepare();
    const auto solid = Build(shape, {1, 1, 1}, true);
    if (!solid.shape) return;
    const auto place = ToBullet(pose) * solid.offset;
    btVector3 low, high;
    solid.shape->getAabb(place, low, high);
    // The walk over the parts cannot be broken off, so once the call is content the flag skips the
    // costly comparison for the rest.
    bool isEnough = false;
    ForEachNear(low, high, filter, [&](const Part& part, const btTransform& other) {
      // Boxes may overlap where the shapes do not, hence the exact test. Mere touching, a distance
      // of 0, counts as overlap.
      if (!isEnough && Compare(*solid.shape, place, *part.solid.shape, other, 0).distance <= 0) {
        isEnough = call(*part.collider);
      }
    });
  }
};

size_t PhysicsWorld::Raycast(const Ray& ray, std::span<RayHit> hits, uint32_t layers, float length) {
  size_t count = 0;
  State::Queries{*_state}.MeetRays(ray, length, {layers}, [&](const RayHit& hit) {
    // Keeps the nearest hits in order within the room that is given. With room for two and
    // distances 5, 3 and 4 coming in, the list goes from [5] to [3, 5] to [3, 4]; a later 6 is
    // turned away here. Without any room the count stays 0.
    if (count == hits.size() && (hits.empty() || hits.back().distance <= hit.distance)) return;
    if (count < hits.size()) ++count;
    size_t place = count - 1;
    for (; place > 0 && hits[place - 1].distance > hit.distance; --place) hits[place] = hits[place - 1];
    hits[place] = hit;
  });
  return count;
}

std::vector<RayHit> PhysicsWorld::RaycastAll(const Ray& ray, float length, QueryFilter filter) const {
  std::vector<RayHit> hits;
  State::Queries{*_state}.MeetRays(ray, length, filter, [&](const RayHit& hit) { hits.push_back(hit); });
  std::ranges::sort(hits, {}, &RayHit::distance);
  return hits;
}

std::optional<RayHit> PhysicsWorld::RaycastFirst(const Ray& ray, float length, QueryFilter filter) const {
  std::optional<RayHit> nearest;
  State::Queries{*_state}.MeetRays(ray, length, filter, [&](const RayHit& hit) {
    if (!nearest || hit.distance < nearest->distance) nearest = hit;
  });
  return nearest;
}

std::vector<RayHit> PhysicsWorld::Cast(const Shape& shape, const Pose& pose, Vector3 direction, float length,
                                       QueryFilter filter) const {
  std::vector<RayHit> hits;
  if (!pose.IsFinite()) return hits;
  State::Queries queries{*_state};
  queries.Prepare();
  const auto solid = Build(shape, {1, 1, 1}, true);
  // Only convex shapes can be swept. For others the answer is empty.
  if (auto* convex = solid.Convex()) {
    queries.Sweep(*convex, ToBullet(pose) * solid.offset, direction, length, filter, hits);
  }
  // Sweep looks farther than was asked, so what lies beyond is dropped here.
  std::erase_if(hits, [&](auto& hit) { return hit.distance > length; });
  std::ranges::sort(hits, {}, &RayHit::distance);
  return hits;
}

std::vector<RayHit> PhysicsWorld::Sweep(const Rigidbody& body, Vector3 direction, float length) const {
  std::vector<RayHit> hits;
  State::Queries queries{*_state};
  queries.Prepare();
  auto found = _state->thingOf.find(&body);
  // A body that this world does not know meets nothing.
  if (found == _state->thingOf.end()) return hits;
  for (auto* part : found->second->parts) {
    auto* convex = part->solid.Convex();
    if (!convex) continue;
    const size_t before = hits.size();
    // All layers are let in, as Meets decides below. The body itself is passed along so that its
    // parts do not hit each other.
    queries.Sweep(*convex, found->second->object->getWorldTransform() * part->place, direction, length, {~0u}, hits,
                  &body);
    const auto meets = [&](const RayHit& hit) { return _state->Meets(*part, *_state->partOf.at(hit.collider)); };
    // Judges only the hits that this part has added. Those before belong to other parts, for which
    // Meets may say something else. One collider can therefore appear several times, once for each
    // part that meets it.
    hits.erase(std::remove_if(hits.begin() + ptrdiff_t(before), hits.end(), std::not_fn(meets)), hits.end());
  }
  std::erase_if(hits, [&](auto& hit) { return hit.distance > length; });
  std::ranges::sort(hits, {}, &RayHit::distance);
  return hits;
}

std::vector<Collider*> PhysicsWorld::Overlap(const Shape& shape, const Pose& pose, QueryFilter filter) const {
  std::vector<Collider*> found;
  State::Queries{*_state}.Overlap(shape, pose, filter, [&](Collider& collider) {
    found.push_back(&collider);
    // Never enough, so that all colliders are gathered.
    return false;
  });
  return found;
}

bool PhysicsWorld::Check(const Shape& shape, const Pose& pose, QueryFilter filter) const {
  bool isThere = false;
  // The assignment yields true, which ends the search at the first one.
  State::Queries{*_state}.Overlap(shape, pose, filter, [&](Collider&) { return isThere = true; });
  return isThere;
}

Vector3 PhysicsWorld::ClosestPoint(const Collider& collider, const Pose& pose, Vector3 point) const {
  const auto solid = Build(collider.GetShape(), collider.Owner().LossyScale(), false);
  if (!solid.shape || !IsReachable(pose) || !IsReachable({point})) return point;
  // The library compares shapes and not points, so a tiny sphere takes the place of the point.
  btSphereShape dot(Thin);
  const auto place = ToBullet(pose) * solid.offset;
  const auto at = btTransform(btQuaternion::getIdentity(), ToBullet(point));
  const auto found = State::Queries{*_state}.Compare(dot, at, *solid.shape, place, Far);
  // The distance counts from the sphere's surface, so Thin is added to get that of its centre. A
  // point inside the collider is its own closest point, and it also comes back if nothing was
  // found.
  return found.distance + Thin <= 0 || !std::isfinite(found.distance) ? point : found.onB;
}

std::optional<Penetration> PhysicsWorld::FindPenetration(const Collider& collider, const Pose& pose,
                                                         const Collider& other, const Pose& otherPose) const {
  if (!IsReachable(pose) || !IsReachable(otherPose)) return std::nullopt;
  const auto a = Build(collider.GetShape(), collider.Owner().LossyScale(), false);
  const auto b = Build(other.GetShape(), other.Owner().LossyScale(), false);
  // At least one of the two has to be convex; for two others there is no answer.
  if (!a.shape || !b.shape || (!a.Convex() && !b.Convex())) return std::nullopt;
  const auto found = State::Queries{*_state}.Compare(*a.shape, ToBullet(pose) * a.offset, *b.shape,
                                                     ToBullet(otherPose) * b.offset, 0);
  // Shapes that just touch, and those with no contact and thus an infinite distance, do not
  // penetrate.
  if (!(found.distance < 0)) return std::nullopt;
  // The normal points out of the other collider, so with a distance of -0.2 the first one has to
  // move 0.2 along it to come free at that contact.
  return Penetration{found.normal, -found.distance};
}

}  // namespace Vaziza::Engine
