/*
 * Exposes rectangles to scripts, stored as a corner with a width and a height. Setting a minimum
 * edge keeps the opposite edge by changing the size, setting a maximum changes the size alone, and
 * position or center move the rectangle without resizing it. Sizes may be negative;
 * ContainsInverse and Upright deal with those when a script asks for it.
 */
#include "base/VectorMath.h"
#include "bindings/math/IsSame.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// From min to max in both directions, as fractions.
Vector2 ToPoint(Rect r, Vector2 t) {
  // Fractions beyond 0 to 1 stop at the edges. From 10 to 30, a fraction of 0.25 gives 15.
  Vector2 max = r.Max();
  return {r.x + (max.x - r.x) * Clamp01(t.x), r.y + (max.y - r.y) * Clamp01(t.y)};
}
Vector2 ToFractions(Rect r, Vector2 point) {
  auto fraction = [](float min, float max, float value) {
    // An empty side gives 0 instead of dividing by zero. With a negative size both differences are
    // negative and the fraction still fits: from 30 to 10, 25 gives 0.25.
    return min == max ? 0 : Clamp01((value - min) / (max - min));
  };
  return {fraction(r.x, r.x + r.width, point.x), fraction(r.y, r.y + r.height, point.y)};
}

bool ContainsInverse(const Rect& r, Vector3 point) {  // a negative size counts from the other side
  auto isIn = [](float min, float size, float value) {
    // The starting edge is inside and the far one outside, whichever way the size points: 10 with
    // size -4 covers 10 down to just above 6.
    return size < 0 ? value <= min && value > min + size : value >= min && value < min + size;
  };
  return isIn(r.x, r.width, point.x) && isIn(r.y, r.height, point.y);
}
Rect Upright(Rect r) {
  // Starts from the lower edge instead and turns the size positive: x 10 with width -4 becomes x 6
  // with width 4.
  if (r.x > r.x + r.width) r = {r.x + r.width, r.y, r.x - (r.x + r.width), r.height};
  if (r.y > r.y + r.height) r = {r.x, r.y + r.height, r.width, r.y - (r.y + r.height)};
  return r;
}

const Bound rect = Bind<Rect>("Rect")
    .Constant<"zero", Rect{}>()
    .New<[](Rect source) { return source; },
         [](Vector2 position, Vector2 size) { return Rect{position.x, position.y, size.x, size.y}; },
         [](float x, float y, float width, float height) { return Rect{x, y, width, height}; }>()
    .Static<"MinMaxRect", [](float left, float top, float right, float bottom) {
      // The edges are not sorted, so a right below left gives a negative width.
      return Rect{left, top, right - left, bottom - top};
    }>()
    .Static<"NormalizedToPoint", &ToPoint>().Static<"PointToNormalized", &ToFractions>()
    .Operator<"__eq", [](Rect a, Rect b) { return a == b; }>()
    .Text<[](Rect r) {
      return fmt::format("(x:{}, y:{}, width:{}, height:{})", FixedText(r.x, 2), FixedText(r.y, 2),
                         FixedText(r.width, 2), FixedText(r.height, 2));
    }>()
    .Field<"x", &Rect::x>().Field<"y", &Rect::y>().Field<"width", &Rect::width>().Field<"height", &Rect::height>()
    .Property<"xMin", &Rect::x, [](Rect& r, float v) { r.width = r.width + r.x - v, r.x = v; }>()
    .Property<"yMin", &Rect::y, [](Rect& r, float v) { r.height = r.height + r.y - v, r.y = v; }>()
    .Property<"xMax", [](Rect r) { return r.x + r.width; }, [](Rect& r, float v) { r.width = v - r.x; }>()
    .Property<"yMax", [](Rect r) { return r.y + r.height; }, [](Rect& r, float v) { r.height = v - r.y; }>()
    .Property<"position", &Rect::Position, [](Rect& r, Vector2 v) { r.x = v.x, r.y = v.y; }>()
    .Property<"min", &Rect::Min, [](Rect& r, Vector2 v) {
      // Built from the old values before r is overwritten, which keeps the far corner: x 2 and
      // width 5 with a new minimum of 3 give width 5 + 2 - 3 = 4.
      r = {v.x, v.y, r.width + r.x - v.x, r.height + r.y - v.y};
    }>()
    .Property<"max", &Rect::Max, [](Rect& r, Vector2 v) { r.width = v.x - r.x, r.height = v.y - r.y; }>()
    .Property<"size", &Rect::Size, [](Rect& r, Vector2 v) { r.width = v.x, r.height = v.y; }>()
    .Property<"center", [](Rect r) { return Vector2{r.x + r.width * 0.5f, r.y + r.height * 0.5f}; },
              [](Rect& r, Vector2 v) { r.x = v.x + r.width * -0.5f, r.y = v.y + r.height * -0.5f; }>()
    .Method<"Contains", &Rect::Contains, [](Rect& r, Vector3 point) { return r.Contains({point.x, point.y}); },
            [](Rect& r, Vector3 point, bool allowInverse) {
              return allowInverse ? ContainsInverse(r, point) : r.Contains({point.x, point.y});
            }>()
    .Method<"Equals", [](Rect& a, Rect b) {
      // NaN equals NaN here, number by number.
      return IsSame(a.x, b.x) && IsSame(a.y, b.y) && IsSame(a.width, b.width) && IsSame(a.height, b.height);
    }>()
    .Method<"Overlaps", &Rect::Overlaps, [](Rect& r, Rect other, bool allowInverse) {
      // Making both upright first lets a negative size on either side count as the area it covers.
      return allowInverse ? Upright(r).Overlaps(Upright(other)) : r.Overlaps(other);
    }>()
    .Method<"Set", [](Rect& r, float x, float y, float width, float height) { r = {x, y, width, height}; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
