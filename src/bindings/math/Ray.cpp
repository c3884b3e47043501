/*
 * Exposes rays to scripts; the constructor and the direction setter both normalize, so neither
 * keeps the length a script passes in, while the origin is stored as given.
 */
#include "base/VectorMath.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

const Bound ray = Bind<Ray>("Ray")
    .New<[](Vector3 origin, Vector3 direction) { return Ray{origin, Normalized(direction)}; }>()
    .Field<"origin", &Ray::origin>()
    .Property<"direction", &Ray::direction, [](Ray& ray, Vector3 way) { ray.direction = Normalized(way); }>()
    .Method<"GetPoint", &Ray::At>()
    .Text<[](Ray ray) { return fmt::format("Origin: {}, Dir: {}", ToText(ray.origin), ToText(ray.direction)); }>();

}  // namespace

}  // namespace Vaziza::Lua
