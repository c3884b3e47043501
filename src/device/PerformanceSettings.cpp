/*
 * Turns the settings into words for the user and the memory and display of the device into limits.
 * Load picks image qualities and cache sizes by memory, GetUpdateRates looks up frame rates in
 * fixed tables, and DumpSummary writes the chosen limits in one line for logs. The asset manager
 * is optional throughout.
 */
#include "device/PerformanceSettings.h"

#include "content/IAssetManager.h"
#include "l10n/NumberText.h"
#include "l10n/strings/device.h"

namespace Vaziza {

namespace {

constexpr int64_t MB(double count) { return static_cast<int64_t>(count * OneMB); }
constexpr uint64_t GB(double count) { return static_cast<uint64_t>(count * OneGB); }

// Reached when a value is none of the enumerators, as a number cast to the enum may be. Being
// noreturn, it lets the functions below end without a return after their switch.
[[noreturn]] void FailValue(std::string_view type) { throw Error(fmt::format("{}: there is no such setting", type)); }

}  // namespace

LocalizedString ToLocalizedString(GraphicsQuality quality) {
  switch (quality) {
    case GraphicsQuality::Quality: return Strings::quality;
    case GraphicsQuality::Default: return Strings::default_;
    case GraphicsQuality::Performance: return Strings::performance;
  }
  FailValue("GraphicsQuality");
}

LocalizedString ToLocalizedString(RenderScale scale) {
  switch (scale) {
    case RenderScale::Low: return Strings::low;
    case RenderScale::Medium: return Strings::medium;
    case RenderScale::High: return Strings::high;
  }
  FailValue("RenderScale");
}

LocalizedString ToLocalizedString(AnimationScale scale) {
  switch (scale) {
    case AnimationScale::Scale_0_5: return Strings::scale_0_5x;
    case AnimationScale::Scale_1: return Strings::scale_1x;
    case AnimationScale::Scale_2: return Strings::scale_2x;
    case AnimationScale::Scale_5: return Strings::scale_5x;
    case AnimationScale::Scale_10: return Strings::scale_10x;
  }
  FailValue("AnimationScale");
}

void PerformanceSettings::Load(uint64_t systemMemory, ImageQuality avatarWorldHighRenderQuality) {
  AvatarWorldRenderQuality = ImageQuality::Low;
  AvatarWorldHighRenderQuality = avatarWorldHighRenderQuality;
  PlazaWorldRenderQuality = ProfileBackgroundRenderQuality = ImageQuality::Standard;
  // The middle case, for more than 1.9 and less than 3.5 GB. Every quality is set anew above, so a
  // second load doesn't inherit values from the first.
  int64_t cacheSize = MB(32);
  if (systemMemory >= GB(3.5)) {
    cacheSize = MB(128);
    ProfileBackgroundRenderQuality = ImageQuality::High;
  }
  if (systemMemory <= GB(1.9)) {
    cacheSize = MB(8);
    AvatarWorldRenderQuality = ImageQuality::Minimal;
    // Little memory overrules the quality that the caller passed in.
    PlazaWorldRenderQuality = AvatarWorldHighRenderQuality = ImageQuality::Low;
  }
  if (auto* assets = Module::TryGet<IAssetManager>()) {
    assets->SetCacheSize(cacheSize);
    assets->SetMaxCachedAssetSize(MB(4));
  }
}

UpdateRates PerformanceSettings::GetUpdateRates(GraphicsQuality quality, PerformanceLevel level, int refreshRate) {
  // Rows go by GraphicsQuality, columns by PerformanceLevel, so the order of both enums is part of
  // these tables. Each pair is the target rate and the draw interval.
  static constexpr UpdateRates rates[3][3] = {{{30, 1}, {60, 1}, {60, 1}},
                                              {{30, 2}, {48, 1}, {48, 1}},
                                              {{15, 1}, {30, 1}, {30, 1}}};
  static constexpr UpdateRates fastRates[2][3] = {{{30, 1}, {60, 1}, {120, 1}}, {{30, 1}, {48, 1}, {48, 1}}};
  auto row = static_cast<size_t>(quality), column = static_cast<size_t>(level);
  // Interaction in Quality gives 120 on a display of 120 Hz but 60 on one of exactly 60.
  // Performance is row 2 and has no fast row, so it stays at 30 on either.
  return refreshRate > 60 && row < std::size(fastRates) ? fastRates[row][column] : rates[row][column];
}

std::string PerformanceSettings::DumpSummary() {
  auto* assets = Module::TryGet<IAssetManager>();
  return fmt::format("AssetCacheSize={},MaxCachedAssetSize={},AvatarWorldRenderQuality={},PlazaWorldRenderQuality={},"
                     "AvatarWorldHighRenderQuality={},ProfileBackgroundRenderQuality={}",
                     ToSizeInBytes(assets ? assets->CacheSize() : 0),
                     ToSizeInBytes(assets ? assets->MaxCachedAssetSize() : 0), NameOf(AvatarWorldRenderQuality),
                     NameOf(PlazaWorldRenderQuality), NameOf(AvatarWorldHighRenderQuality),
                     NameOf(ProfileBackgroundRenderQuality));
}

}  // namespace Vaziza
