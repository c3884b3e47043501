#pragma once
#include "device/PerformanceSettings.h"
#include "device/Screen.h"

namespace Vaziza {

// Of the pictures of those who come in: on ordinary displays one has to come closer to see more of them.
inline ImageQuality UsualAvatarQuality() {
  constexpr float fine = 1.5f;
  return Screen::DisplayScale() < fine ? ImageQuality::Minimal : PerformanceSettings::AvatarWorldRenderQuality;
}

}  // namespace Vaziza
