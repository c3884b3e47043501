/*
 * Declares one user setting, a time stored under its key.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

USER_SETTING(ExactTime, LastActivityTabOpen, "Vaziza.Activity.LastOpen");

}  // namespace Vaziza::Settings
