#pragma once
#include <nlohmann/json_fwd.hpp>

#include "base/Curve.h"
#include "base/Geometry.h"

// JSON. Reading goes through these functions, which forgive what comes from outside: numbers and booleans may be texts,
// and what is absent or of another kind gives the default. Sources that build values, or walk through objects, include
// <nlohmann/json.hpp>; headers never do.
namespace Vaziza {

using Json = nlohmann::json;

Json ParseJson(std::string_view text);      // throws an Error that names the place
std::string WriteJson(const Json& value);  // in one line

// The part of that name, or at that index: null if there is none.
const Json& Member(const Json& object, std::string_view name);
const Json& Element(const Json& array, size_t index);
size_t ElementCount(const Json& array);  // 0 for anything else

// Whether the value can be read as this type; the target changes only then.
bool Convert(const Json& value, bool& target);
bool Convert(const Json& value, int32_t& target);
bool Convert(const Json& value, uint32_t& target);
bool Convert(const Json& value, int64_t& target);
bool Convert(const Json& value, uint64_t& target);
bool Convert(const Json& value, float& target);
bool Convert(const Json& value, double& target);
bool Convert(const Json& value, std::string& target);
bool Convert(const Json& value, Color& target);       // "#RRGGBB", and what else ParseHexColor reads
bool Convert(const Json& value, Vector2& target);     // [x, y]
bool Convert(const Json& value, Vector2Int& target);
bool Convert(const Json& value, Vector3& target);
bool Convert(const Json& value, Vector4& target);
bool Convert(const Json& value, Quaternion& target);  // [x, y, z, w]
bool Convert(const Json& value, AnimationCurve& target);
bool Convert(const Json& value, Gradient& target);
template <NamedEnum E>
bool Convert(const Json& value, E& target) {  // a name or a number, also as a text
  std::string text;
  if (!Convert(value, text)) return false;
  auto read = ParseEnum<E>(text);
  auto number = read ? std::nullopt : Parse<std::underlying_type_t<E>>(text);
  if (number && !NameOf(E(*number)).empty()) read = E(*number);
  if (read) target = *read;
  return read.has_value();
}

template <class T>
T GetValue(const Json& value, T otherwise = {}) {
  Convert(value, otherwise);
  return otherwise;
}
template <class T>
T GetValue(const Json& object, std::string_view name, T otherwise = {}) {
  return GetValue<T>(Member(object, name), std::move(otherwise));
}
// Unlike the others, an object without the member gives false: the default is for values that make no sense.
bool GetBool(const Json& object, std::string_view name, bool otherwise = false);

Json ToJson(Vector3 v);
Json ToJson(Vector4 v);
Json ToJson(Quaternion q);
Json ToJson(Color color);  // without its opacity
Json ToJson(const AnimationCurve& curve);

}  // namespace Vaziza
