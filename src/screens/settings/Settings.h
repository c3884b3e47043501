#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

USER_SETTING(Time, LastEmailVerificationSentTime, ".Vaziza.LastEmailVerificationSentTimestamp");
SETTING(bool, ImmediateSignOut, ".Vaziza.Developer.ImmediateSignOut");

}  // namespace Vaziza::Settings
