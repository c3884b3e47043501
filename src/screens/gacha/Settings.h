/*
 * Stores two things on the device: whether to ask before several spins at once, and the video seen
 * for each gacha.
 */
#pragma once
#include "device/SettingsRecords.h"

namespace Vaziza::Settings {

SETTING(bool, ShowGrabMultiSpinConfirmation, "Vaziza.EnableGrabMultiSpinConfirmation", true);
SETTING(TextMap, GachaIntroVideoSeen, "Vaziza.GachaIntroVideoSeen");  // addresses of videos by gacha
inline Text GetGachaVideoSeen(const std::string& gachaId) {
  auto seen = GachaIntroVideoSeen.Get();
  auto found = seen.find(gachaId);
  return found == seen.end() ? std::nullopt : std::optional(found->second);
}
inline void SetGachaVideoSeen(const std::string& gachaId, const std::string& videoUrl) {
  // The whole map is read, changed and written back; a new address replaces the gacha's old one.
  auto seen = GachaIntroVideoSeen.Get();
  seen[gachaId] = videoUrl;
  GachaIntroVideoSeen.Set(std::move(seen));
}

}  // namespace Vaziza::Settings
