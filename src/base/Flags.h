#pragma once
#include <utility>

namespace Vaziza {

// Makes a set of bits of an enumeration whose values are single bits. In the enumeration's own namespace:
//
//   enum class UserProperty : int32_t { Name = 1, Gender = 2, LastActive = 4 };
//   FLAGS(UserProperty)
#define FLAGS(Enum)                                                                                         \
  constexpr Enum operator|(Enum a, Enum b) { return Enum(std::to_underlying(a) | std::to_underlying(b)); }  \
  constexpr Enum operator&(Enum a, Enum b) { return Enum(std::to_underlying(a) & std::to_underlying(b)); }  \
  constexpr Enum operator~(Enum a) { return Enum(~std::to_underlying(a)); }                                 \
  constexpr Enum& operator|=(Enum& a, Enum b) { return a = a | b; }                                         \
  constexpr Enum& operator&=(Enum& a, Enum b) { return a = a & b; }                                         \
  constexpr bool Has(Enum set, Enum flag) { return (set & flag) != Enum(); }

}  // namespace Vaziza
