/*
 * Exposes planes to scripts, kept as a normal and a distance such that Dot(normal, point) +
 * distance is 0 on the plane. Side tests look at the sign of DistanceTo, and ClosestPointOnPlane
 * walks back along the normal by that amount, which needs a normal of length 1.
 */
#include "base/PlaneEquation.h"
#include "base/VectorMath.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Plane = PlaneEquation;

std::pair<bool, float> Raycast(Plane& plane, WorldRay ray) {  // whether it hits, and how far away
  float slope = Dot(ray.direction, plane.normal);
  // Keeps the division below away from a slope of zero.
  if (std::abs(slope) < 8 * std::numeric_limits<float>::denorm_min()) return {false, 0};  // along the plane
  // Solves the plane equation for the way along the ray: from height 5 straight down to the
  // ground, -5 / -1 = 5.
  float enter = (-Dot(ray.origin, plane.normal) - plane.distance) / slope;
  // A plane behind the origin gives false with a negative way, which tells it from a parallel one
  // with 0. Starting right on the plane is no hit.
  return {enter > 0, enter};
}

const Bound plane = Bind<Plane>("Plane")
    .New<&Plane::Through, [](Vector3 normal, float distance) { return Plane{Normalized(normal), distance}; },
         [](Vector3 normal, WorldPosition point) { return Plane::At(normal, point); }>()
    .Static<"Translate", [](Plane plane, Vector3 by) {
      return Plane{Normalized(plane.normal), plane.distance + Dot(plane.normal, by)};
    }>()
    .Text<[](Plane p) { return fmt::format("(normal:{}, distance:{})", ToText(p.normal), FixedText(p.distance, 2)); }>()
    .Field<"distance", &Plane::distance>().Field<"normal", &Plane::normal>()
    .Getter<"flipped", [](Plane plane) { return Plane{Normalized(-plane.normal), -plane.distance}; }>()
    .Method<"ClosestPointOnPlane", [](Plane& plane, Vector3 point) {
      return point - plane.normal * plane.DistanceTo(point);
    }>()
    .Method<"Flip", [](Plane& plane) { plane = {-plane.normal, -plane.distance}; }>()
    .Method<"GetDistanceToPoint", &Plane::DistanceTo>()
    .Method<"GetSide", [](Plane& plane, Vector3 point) { return plane.DistanceTo(point) > 0; }>()
    .Method<"Raycast", &Raycast>()
    .Method<"SameSide", [](Plane& plane, Vector3 a, Vector3 b) {
      // Points on the plane count with those behind it, as in GetSide.
      return (plane.DistanceTo(a) > 0) == (plane.DistanceTo(b) > 0);
    }>()
    .Method<"Set3Points", [](Plane& plane, Vector3 a, Vector3 b, Vector3 c) { plane = Plane::Through(a, b, c); }>()
    .Method<"SetNormalAndPosition", [](Plane& plane, Vector3 normal, Vector3 point) {
      plane = Plane::At(normal, point);
    }>()
    .Method<"Translate", [](Plane& plane, Vector3 by) { plane.distance += Dot(plane.normal, by); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
