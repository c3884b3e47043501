#pragma once
#include "content/ImageQuality.h"
#include "device/IPerformanceManager.h"
#include "device/Settings.h"
#include "l10n/LocalizedString.h"

namespace Vaziza {

enum class AnimationScale : int32_t { Scale_0_5, Scale_1, Scale_2, Scale_5, Scale_10 };

LocalizedString ToLocalizedString(GraphicsQuality quality);
LocalizedString ToLocalizedString(RenderScale scale);
LocalizedString ToLocalizedString(AnimationScale scale);

struct UpdateRates {
  int TargetFrameRate = 0;  // frames a second
  int RenderInterval = 0;   // one frame is drawn in so many
  friend bool operator==(UpdateRates, UpdateRates) = default;
};

// What the client can afford on this device. Set when the PerformanceManager loads.
class PerformanceSettings {
 public:
  static void Load(uint64_t systemMemory, ImageQuality avatarWorldHighRenderQuality);
  static UpdateRates GetUpdateRates(GraphicsQuality quality, PerformanceLevel level, int refreshRate);
  static std::string DumpSummary();

  // Of avatars in rooms, from near and afar, in the plaza, and behind profiles.
  static inline ImageQuality AvatarWorldRenderQuality = ImageQuality::Low,
                             AvatarWorldHighRenderQuality = ImageQuality::Standard,
                             PlazaWorldRenderQuality = ImageQuality::Standard,
                             ProfileBackgroundRenderQuality = ImageQuality::Standard;
};

}  // namespace Vaziza
