/*
 * Remembers that the news about the upgraded closet has been shown.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

SETTING(bool, ShownUpgradedClosetPopup, "Vaziza.ShownUpgradedClosetPopup");

}  // namespace Vaziza::Settings
