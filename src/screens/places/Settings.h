/*
 * Declares two stored settings; under another key string, what was saved before is no longer
 * found.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

USER_SETTING(bool, RoomSubscriptionInfoShown, "Vaziza.RoomSubscriptionInfoShown");
SETTING(Texts, LastSeenDirectoryCarouselEntryIds, "Vaziza.LastSeenDirectoryCarouselEntryIds");

}  // namespace Vaziza::Settings
