/*
 * Declares one stored integer setting, 25 unless it was changed.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

SETTING(int32_t, SeasonUnfoldingSpeed, "Vaziza.SeasonUnfoldingSpeed", 25);

}  // namespace Vaziza::Settings
