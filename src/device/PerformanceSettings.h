/*
 * Declares the user's graphics choices, how they are stored and the limits derived from the
 * device. Writing a setting runs its hook, which dispatches a signal through
 * PerformanceSettingWritten; the PerformanceManager then reads the settings again. The limits in
 * PerformanceSettings don't depend on these settings but on memory.
 */
#pragma once
#include "content/ImageQuality.h"
#include "device/IPerformanceManager.h"
#include "device/SettingsStore.h"
#include "l10n/LocalizedString.h"

namespace Vaziza {

// The number of each value selects a row in GetUpdateRates, so reordering or inserting one means
// changing the tables too.
enum class GraphicsQuality { Quality, Default, Performance };
enum class RenderGraphicsQuality { High, Low };
enum class RenderScale { Low, Medium, High };
// Numbers from 0 to 4 that serve as index into the list of durations in
// PerformanceManager::ApplySettings. They aren't the factors themselves.
enum class AnimationScale : int32_t { Scale_0_5, Scale_1, Scale_2, Scale_5, Scale_10 };
ENUM_NAMES(GraphicsQuality, Quality, Default, Performance)
ENUM_NAMES(RenderGraphicsQuality, High, Low)
ENUM_NAMES(RenderScale, Low, Medium, High)
void IsKeptAsNumber(GraphicsQuality);
void IsKeptAsNumber(RenderGraphicsQuality);

LocalizedString ToLocalizedString(GraphicsQuality quality);
LocalizedString ToLocalizedString(RenderScale scale);
LocalizedString ToLocalizedString(AnimationScale scale);

struct UpdateRates {
  int TargetFrameRate = 0;  // frames a second
  int RenderInterval = 0;   // one frame is drawn in so many
  // Lets the manager leave the frame loop alone while the rates stay the same.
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

namespace Settings {

// Defined in Settings.cpp, so that the templates here need no signals.
void PerformanceSettingWritten();
// For settings where writing the same value again should cause no work.
template <class T>
void WhenChanged(const T& before, const T& now) {
  if (before != now) PerformanceSettingWritten();
}
// Signals even if the value is the same as before.
template <class T>
void WhenWritten(const T&, const T&) {
  PerformanceSettingWritten();
}
// The enum needs its namespace here, because inside Settings the setting of the same name hides
// it.
SETTING(Vaziza::GraphicsQuality, GraphicsQuality, "Vaziza.Performance.GraphicsQuality",
        Vaziza::GraphicsQuality::Default, {nullptr, WhenChanged<Vaziza::GraphicsQuality>});
SETTING(RenderGraphicsQuality, CustomRenderGraphicsQuality, "Vaziza.Performance.CustomRenderGraphicsQuality",
        RenderGraphicsQuality::High, {nullptr, WhenChanged<RenderGraphicsQuality>});
SETTING(int32_t, CustomTargetFrameRate, "Vaziza.Performance.CustomTargetFrameRate", -1,
        {nullptr, WhenChanged<int32_t>});
SETTING(Vaziza::RenderScale, RenderScale, "Vaziza.Performance.RenderScale", Vaziza::RenderScale::High,
        {nullptr, WhenWritten<Vaziza::RenderScale>});
// The default 1 is the index of Scale_1, which leaves tweens at their normal speed.
SETTING(int32_t, AnimationScale, "Vaziza.Developer.PrefsAnimationScale", 1);

}  // namespace Settings

}  // namespace Vaziza
