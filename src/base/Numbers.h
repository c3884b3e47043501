#pragma once
#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

namespace Vaziza {

// Halves go to the even neighbour, everywhere in the program.
inline double RoundHalfEven(double value) { return std::nearbyint(value); }

// The nearest value of an integer type; what lies outside its range becomes its end, not-a-number 0.
template <std::integral I>
I Saturate(double value) {
  if (std::isnan(value)) return 0;
  if (value <= static_cast<double>(std::numeric_limits<I>::min())) return std::numeric_limits<I>::min();
  if (value >= static_cast<double>(std::numeric_limits<I>::max())) return std::numeric_limits<I>::max();
  return static_cast<I>(value);
}
template <std::integral I>
I SaturateRounded(double value) {
  return Saturate<I>(RoundHalfEven(value));
}

// Numbers as texts, whatever the user's language: the whole text must be one finite number. Writing is fmt's job.
template <class N>
  requires std::integral<N> || std::floating_point<N>
std::optional<N> Parse(std::string_view text) {
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  N number{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return std::nullopt;
  return number;
}

constexpr float DegreesToRadians = 0.017453292519943295f;

// Equal but for rounding; use it before writing a size or position that costs a layout.
inline bool Approximately(float a, float b) {
  return std::abs(a - b) <
         std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

}  // namespace Vaziza
