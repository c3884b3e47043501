#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

// How large a picture is wanted. The tiers are compared as numbers: those of the interface count as the largest.
enum class ImageQuality : int32_t {
  Minimal = 1,
  Low = 2,
  Standard = 3,
  High = 4,
  Ultra = 6,
  Max = 8,
  SmallUI = 1000,
  LargeUI = 1001,
};
ENUM_NAMES(ImageQuality, Minimal, Low, Standard, High, Ultra, Max, SmallUI, LargeUI)

constexpr bool IsUIRange(ImageQuality quality) {
  return quality == ImageQuality::SmallUI || quality == ImageQuality::LargeUI;
}

}  // namespace Vaziza
