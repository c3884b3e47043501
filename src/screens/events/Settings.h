/*
 * Declares three stored yes-or-no settings, one for each kind of event hint already shown.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

SETTING(bool, ShownDonateHint, "Vaziza.Event.ShownDonateHint");
SETTING(bool, ShownStyleHint, "Vaziza.Event.ShownStyleHint");
SETTING(bool, ShownPrankHint, "Vaziza.Event.ShownPrankHint");

}  // namespace Vaziza::Settings
