#pragma once
#include <algorithm>

namespace Vaziza::UI {

// For bars: what has no end is full.
inline float Percent(double part, double whole) {
  return whole > 0 ? static_cast<float>(std::clamp(part / whole, 0.0, 1.0) * 100) : 100;
}

}  // namespace Vaziza::UI
