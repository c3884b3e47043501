/*
 * Declares three stored switches; only HomeSpawn names its default here, which is true.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

SETTING(bool, HomeSpawn, "Vaziza.HomeSpawn", true);
USER_SETTING(bool, DoubleTapToHideUI, "Vaziza.DoubleTapToHideUI");
SETTING(bool, AllowRecordingGesture, "Vaziza.Developer.AllowRecordingGesture");

}  // namespace Vaziza::Settings
