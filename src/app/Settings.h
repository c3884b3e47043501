/*
 * Declares the values that the settings store keeps between runs, each with its type, the name
 * code uses and its storage key. After a key is changed, what was stored under the old one is no
 * longer found.
 */
#pragma once
#include "device/SettingsRecords.h"

namespace Vaziza::Settings {

SETTING(int32_t, LastMigrationVersion, "Vaziza.LastMigrationVersion");
SETTING(bool, FirstLoginAfterMigration, "Vaziza.FirstLoginAfterMigration");
SETTING(Text, VendorIdOverride, "Vaziza.VendorIdOverride");
SETTING(std::optional<Vaziza::TimeSpent>, TimeSpent, "Vaziza.TimeSpent");
SETTING(bool, ForcePortraitUI, "Vaziza.Performance.ForcePortrait");
SETTING(int32_t, WindowWidth, "Vaziza.Window.Width");  // as it was left, in units; 0: there was none yet
SETTING(int32_t, WindowHeight, "Vaziza.Window.Height");
SETTING(bool, WindowMaximized, "Vaziza.Window.Maximized");

}  // namespace Vaziza::Settings
