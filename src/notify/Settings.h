/*
 * Keeps what the user has already been shown or visited, under string keys that have to stay as
 * they are, or values stored earlier would no longer be found.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

SETTING(bool, ShownPushNotificationsPrompt, "Vaziza.ShownPushNotificationsPrompt");
SETTING(bool, DismissedPushNotificationsHint, "Vaziza.DismissedPushNotificationsHint");
SETTING(Text, LastWhatsNewPostId, "Vaziza.LastWhatsNewPostId");
USER_SETTING(bool, SeenReferrals, "Vaziza.SeenReferrals");
USER_SETTING(Clock::Utc, LastVisitedLuckyWheel, ".Vaziza.Shop.LastVisitedLuckyWheel");
USER_SETTING(Clock::Utc, LastVisitedDailyGifts, ".Vaziza.Shop.LastVisitedDailyGifts");

}  // namespace Vaziza::Settings
