#pragma once

namespace Vaziza {

// A row of a palette: which colour a piece of clothing has. Servers know it as one signed byte.
struct ColorId {
  int32_t Raw = 0;

  static const ColorId Default, NotChosen, Invalid;

  constexpr ColorId() = default;
  constexpr ColorId(int32_t raw) : Raw(raw) {}
  constexpr operator int32_t() const { return Raw; }
  constexpr bool IsValid() const { return Raw != std::numeric_limits<int32_t>::min(); }
  constexpr bool IsPremium() const { return Raw >= -128 && Raw <= -2; }
};

inline constexpr ColorId ColorId::Default{0};
inline constexpr ColorId ColorId::NotChosen{-1};
inline constexpr ColorId ColorId::Invalid{std::numeric_limits<int32_t>::min()};

}  // namespace Vaziza
