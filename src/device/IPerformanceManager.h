#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

// How much the client is asked to do for smooth movement.
enum class PerformanceLevel : int32_t { LowPower, Animation, Interaction };
ENUM_NAMES(PerformanceLevel, LowPower, Animation, Interaction)

// Chooses the frame rate by what is going on, and how finely scenes are drawn.
class IPerformanceManager {
 public:
  virtual ~IPerformanceManager() = default;
  virtual void SetRequirement(PerformanceLevel level) = 0;  // holds for ten frames; never LowPower
  // How many pixels three-dimensional scenes have for each of the display's, along each side. PerformanceSettingChanged
  // tells of another one.
  virtual float RenderScale() const { return 1; }
};

}  // namespace Vaziza
