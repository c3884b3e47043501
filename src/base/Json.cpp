#include "base/Json.h"

#include <nlohmann/json.hpp>

#include "base/ColorExtensions.h"
#include "base/Numbers.h"
#include "base/Text.h"

namespace Vaziza {

namespace {

template <std::integral I>
bool ConvertInteger(const Json& value, I& target) {
  std::optional<I> read;
  if (value.is_number_unsigned()) {
    if (auto number = value.get<uint64_t>(); std::in_range<I>(number)) read = I(number);
  } else if (value.is_number_integer()) {
    if (auto number = value.get<int64_t>(); std::in_range<I>(number)) read = I(number);
  } else if (value.is_number_float()) {
    double number = RoundHalfEven(value.get<double>());
    if (number >= double(std::numeric_limits<I>::min()) && number < std::ldexp(1.0, std::numeric_limits<I>::digits)) {
      read = I(number);
    }
  } else if (value.is_boolean()) {
    read = I(value.get<bool>());
  } else if (value.is_string()) {
    read = Parse<I>(Trim(value.get_ref<const std::string&>()));
  }
  if (read) target = *read;
  return read.has_value();
}

// An array of exactly these numbers; one that is none reads as 0.
template <class... F>
bool ConvertNumbers(const Json& value, F&... targets) {
  if (!value.is_array() || value.size() != sizeof...(F)) return false;
  size_t index = 0;
  ((targets = GetValue<F>(value[index++])), ...);
  return true;
}

template <class Key, class F>
void ReadKeys(const Json& keys, std::vector<Key>& target, F read) {
  if (!keys.is_array()) return;
  target.clear();
  for (auto& key : keys) target.push_back(read(key));
}

bool AreObjects(const Json& array) {
  return std::ranges::all_of(array, [](const Json& element) { return element.is_object(); });
}

// Copying and writing a value go down level by level, and with it the stack.
void CheckDepth(std::string_view text) {
  constexpr int mostLevels = 1000;
  int level = 0;
  bool isInText = false;
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (c == '"') isInText = !isInText;
    if (isInText) {
      i += c == '\\';
    } else if (c == '[' || c == '{') {
      if (++level > mostLevels) throw Error("the values are nested too deeply");
    } else if (c == ']' || c == '}') {
      --level;
    }
  }
}

}  // namespace

Json ParseJson(std::string_view text) {
  CheckDepth(text);
  try {
    return Json::parse(text);
  } catch (const Json::exception& error) {
    throw Error(error.what());
  }
}

std::string WriteJson(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }

const Json& Member(const Json& object, std::string_view name) {
  static const Json none;
  if (!object.is_object()) return none;
  auto found = object.find(name);
  return found == object.end() ? none : *found;
}

const Json& Element(const Json& array, size_t index) {
  return index < ElementCount(array) ? array[index] : Member(array, {});
}

size_t ElementCount(const Json& array) { return array.is_array() ? array.size() : 0; }

bool Convert(const Json& value, bool& target) {
  if (value.is_boolean()) {
    target = value.get<bool>();
  } else if (value.is_number()) {
    target = value.get<double>() != 0;
  } else if (value.is_string()) {
    auto text = Trim(value.get_ref<const std::string&>());
    bool isTrue = EqualsIgnoreCaseAscii(text, "true");
    if (!isTrue && !EqualsIgnoreCaseAscii(text, "false")) return false;
    target = isTrue;
  } else {
    return false;
  }
  return true;
}

bool Convert(const Json& value, int32_t& target) { return ConvertInteger(value, target); }
bool Convert(const Json& value, uint32_t& target) { return ConvertInteger(value, target); }
bool Convert(const Json& value, int64_t& target) { return ConvertInteger(value, target); }
bool Convert(const Json& value, uint64_t& target) { return ConvertInteger(value, target); }

bool Convert(const Json& value, double& target) {
  if (value.is_number()) {
    target = value.get<double>();
  } else if (value.is_boolean()) {
    target = value.get<bool>();
  } else if (auto* text = value.get_ptr<const std::string*>()) {
    auto number = Parse<double>(Trim(*text));
    if (!number) return false;
    target = *number;
  } else {
    return false;
  }
  return true;
}

bool Convert(const Json& value, float& target) {
  double number = 0;
  if (!Convert(value, number) || std::abs(number) > double(std::numeric_limits<float>::max())) return false;
  target = float(number);
  return true;
}

bool Convert(const Json& value, std::string& target) {
  if (value.is_null() || value.is_structured()) return false;
  target = value.is_string() ? value.get<std::string>() : value.dump();
  return true;
}

bool Convert(const Json& value, Color& target) {
  auto* text = value.get_ptr<const std::string*>();
  auto color = text ? ParseHexColor(*text) : std::nullopt;
  if (color) target = *color;
  return color.has_value();
}

bool Convert(const Json& value, Vector2& v) { return ConvertNumbers(value, v.x, v.y); }
bool Convert(const Json& value, Vector2Int& v) { return ConvertNumbers(value, v.x, v.y); }
bool Convert(const Json& value, Vector3& v) { return ConvertNumbers(value, v.x, v.y, v.z); }
bool Convert(const Json& value, Vector4& v) { return ConvertNumbers(value, v.x, v.y, v.z, v.w); }
bool Convert(const Json& value, Quaternion& q) { return ConvertNumbers(value, q.x, q.y, q.z, q.w); }

namespace {

// [[0, 0], [1, 5]]: what it is at which time, in straight lines.
bool ReadStraightLines(const Json& value, AnimationCurve& target) {
  std::vector<Keyframe> keys;
  for (auto& pair : value) {
    Vector2 key;
    if (!Convert(pair, key)) return false;
    keys.push_back({.time = key.x, .value = key.y});
  }
  for (size_t i = 1; i < keys.size(); ++i) {
    auto &from = keys[i - 1], &to = keys[i];
    if (to.time > from.time) from.outTangent = to.inTangent = (to.value - from.value) / (to.time - from.time);
  }
  target.keys = std::move(keys);
  return true;
}

// "#ffd23f", or [[0, "#fff6d0"], [1, "#2e284b00"]]: which colour it has at which time, in straight lines.
bool ReadColors(const Json& value, Gradient& target) {
  Gradient gradient{{}, {}};
  auto add = [&](const Json& json, float time) {
    Color color;
    if (!Convert(json, color)) return false;
    gradient.colorKeys.push_back({color, time});
    gradient.alphaKeys.push_back({color.a, time});
    return true;
  };
  const bool isRead = value.is_array() && !value.empty() ? std::ranges::all_of(value, [&](auto& pair) {
    return add(Element(pair, 1), GetValue<float>(Element(pair, 0)));
  }) : add(value, 0);
  if (isRead) target = std::move(gradient);
  return isRead;
}

}  // namespace

bool Convert(const Json& value, AnimationCurve& target) {
  if (!value.is_array()) return false;
  if (!AreObjects(value)) return ReadStraightLines(value, target);
  ReadKeys(value, target.keys, [](const Json& key) {
    return Keyframe{.time = GetValue<float>(key, "time"),
                    .value = GetValue<float>(key, "value"),
                    .inTangent = GetValue<float>(key, "inTangent"),
                    .outTangent = GetValue<float>(key, "outTangent"),
                    .inWeight = GetValue<float>(key, "inWeight"),
                    .outWeight = GetValue<float>(key, "outWeight"),
                    .weightedMode = GetValue<WeightedMode>(key, "weightedMode")};
  });
  return true;
}

bool Convert(const Json& value, Gradient& target) {
  if (!value.is_object()) return ReadColors(value, target);
  auto &colors = Member(value, "colorKeys"), &alphas = Member(value, "alphaKeys");
  if (!AreObjects(colors) || !AreObjects(alphas)) return false;
  target = {};
  ReadKeys(colors, target.colorKeys, [](const Json& key) {
    return Gradient::ColorKey{GetValue(key, "color", Color::White()), GetValue<float>(key, "time")};
  });
  ReadKeys(alphas, target.alphaKeys, [](const Json& key) {
    return Gradient::AlphaKey{GetValue<float>(key, "alpha"), GetValue<float>(key, "time")};
  });
  return true;
}

bool GetBool(const Json& object, std::string_view name, bool otherwise) {
  if (object.is_null()) return otherwise;
  return object.contains(name) && GetValue(Member(object, name), otherwise);
}

Json ToJson(Vector3 v) { return {v.x, v.y, v.z}; }
Json ToJson(Vector4 v) { return {v.x, v.y, v.z, v.w}; }
Json ToJson(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
Json ToJson(Color color) { return ToHex(color); }

Json ToJson(const AnimationCurve& curve) {
  Json keys = Json::array();
  for (auto& key : curve.keys) {
    keys.push_back({{"inTangent", key.inTangent},
                    {"outTangent", key.outTangent},
                    {"inWeight", key.inWeight},
                    {"outWeight", key.outWeight},
                    {"weightedMode", NameOf(key.weightedMode)},
                    {"time", key.time},
                    {"value", key.value}});
  }
  return keys;
}

}  // namespace Vaziza
