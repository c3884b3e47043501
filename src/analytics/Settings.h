/*
 * Declares the values that analytics keeps in the settings: five texts, two flags for what has
 * already happened, and two optional records that are empty until something is stored.
 */
#pragma once
#include "device/SettingsRecords.h"

namespace Vaziza::Settings {

SETTING(Text, IDFA, "Vaziza.IDFA");
SETTING(Text, IDFV, "Vaziza.IDFV");
SETTING(Text, AID, "Vaziza.AID");
SETTING(Text, GAID, "Vaziza.GAID");
SETTING(Text, ASID, "Vaziza.ASID");
SETTING(bool, FirstRunReported, ".FirstRun");
SETTING(bool, PurchasedFirstIap, ".FirstIapPurchase");
SETTING(std::optional<Vaziza::FirstSeenAnalyticsData>, FirstSeenAnalyticsData, "Vaziza.FirstSeenAnalyticsData");
SETTING(std::optional<Vaziza::RetentionStats>, RetentionStats, "Vaziza.RetentionStats");

}  // namespace Vaziza::Settings
