/*
 * Exposes an axis-aligned box to scripts, stored as a center and half its size. Changes made in
 * terms of corners go through SetMinMax, which turns two corners back into that form, while
 * setting size or calling Expand touches the extents alone and leaves the center in place. The
 * tests against points and boxes work on the corners instead.
 */
#include "base/VectorMath.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Clamps axis by axis, so a point inside the box comes back unchanged and SqrDistance is 0 for it.
Vector3 ClosestPoint(const Bounds& box, Vector3 point) { return Max(box.Min(), Min(box.Max(), point)); }
bool Contains(Bounds& box, Vector3 point) {
  Vector3 min = box.Min(), max = box.Max();
  return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y && point.z >= min.z &&
         point.z <= max.z;
}
bool Intersects(Bounds& a, Bounds b) {
  // Boxes meet if their ranges meet on x, y and z; touching faces count.
  Vector3 aMin = a.Min(), aMax = a.Max(), bMin = b.Min(), bMax = b.Max();
  return aMin.x <= bMax.x && aMax.x >= bMin.x && aMin.y <= bMax.y && aMax.y >= bMin.y && aMin.z <= bMax.z &&
         aMax.z >= bMin.z;
}
void SetMinMax(Bounds& box, Vector3 min, Vector3 max) {
  // The extents come first because the center is taken from them: corners at 2 and 6 give extents
  // 2, then center 4.
  box.extents = (max - min) * 0.5f;
  box.center = min + box.extents;
}
void Encapsulate(Bounds& box, Vector3 point) { SetMinMax(box, Min(box.Min(), point), Max(box.Max(), point)); }

const Bound bounds = Bind<Bounds>("Bounds")
    .New<[](Vector3 center, Vector3 size) { return Bounds{center, size * 0.5f}; }>()
    .Operator<"__eq", [](Bounds a, Bounds b) {
      return IsNearlyEqual(a.center, b.center) && IsNearlyEqual(a.extents, b.extents);
    }>()
    .Text<[](Bounds b) { return fmt::format("Center: {}, Extents: {}", ToText(b.center), ToText(b.extents)); }>()
    .Field<"center", &Bounds::center>().Field<"extents", &Bounds::extents>()
    .Property<"max", &Bounds::Max, [](Bounds& box, Vector3 max) { SetMinMax(box, box.Min(), max); }>()
    .Property<"min", &Bounds::Min, [](Bounds& box, Vector3 min) { SetMinMax(box, min, box.Max()); }>()
    .Property<"size", &Bounds::Size, [](Bounds& box, Vector3 size) { box.extents = size * 0.5f; }>()
    .Method<"ClosestPoint", [](Bounds& box, Vector3 point) { return ClosestPoint(box, point); }>()
    .Method<"Contains", &Contains>()
    .Method<"Encapsulate", [](Bounds& box, Bounds other) {
      // Two opposite corners are enough to take in the whole other box.
      Encapsulate(box, other.Min());
      Encapsulate(box, other.Max());
    }, &Encapsulate>()
    .Method<"Equals", [](Bounds& a, Bounds b) { return a == b; }>()
    .Method<"Expand", [](Bounds& box, Vector3 amount) { box.extents += amount * 0.5f; },
            [](Bounds& box, float amount) { box.extents += Vector3{amount, amount, amount} * 0.5f; }>()
    .Method<"IntersectRay", [](Bounds& box, Ray ray) { return Intersect(ray, box).has_value(); }>()
    .Method<"Intersects", &Intersects>()
    .Method<"SetMinMax", &SetMinMax>()
    .Method<"SqrDistance", [](Bounds& box, Vector3 point) {
      Vector3 way = point - ClosestPoint(box, point);
      return Dot(way, way);
    }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
