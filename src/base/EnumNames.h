#pragma once
#include <array>
#include <optional>
#include <string_view>

// The names of an enumeration's values as texts, for settings, logs and reports. In the enumeration's own namespace,
// with all its values:
//
//   enum class WeightedMode { None, In, Out, Both };
//   ENUM_NAMES(WeightedMode, None, In, Out, Both)
//
//   NameOf(WeightedMode::In) == "In";  ParseEnum<WeightedMode>("Both") == WeightedMode::Both;
namespace Vaziza {

template <class E, size_t count>
constexpr auto PairWithNames(std::string_view names, const std::array<E, count>& values) {
  std::array<std::pair<std::string_view, E>, count> result;
  for (size_t i = 0; i < count; ++i) {
    result[i] = {names.substr(0, names.find(',')), values[i]};
    if (i + 1 < count) names.remove_prefix(names.find(',') + 2);
  }
  return result;
}

#define ENUM_NAMES(Enum, ...)                                                    \
  constexpr auto NamesOf(Enum) {                                                 \
    using enum Enum;                                                             \
    return ::Vaziza::PairWithNames(#__VA_ARGS__, std::to_array({__VA_ARGS__}));  \
  }

template <class E>
concept NamedEnum = requires(E value) { NamesOf(value); };

template <NamedEnum E>
constexpr std::string_view NameOf(E value) {  // empty for a number that is none of the values
  for (auto& [name, named] : NamesOf(value)) {
    if (named == value) return name;
  }
  return {};
}

template <NamedEnum E>
constexpr std::optional<E> ParseEnum(std::string_view text) {
  for (auto& [name, named] : NamesOf(E())) {
    if (name == text) return named;
  }
  return std::nullopt;
}

}  // namespace Vaziza
