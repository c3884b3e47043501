/*
 * Keeps the id of the campaign whose outfits were last revealed.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

USER_SETTING(Text, LastRevealedCampaignId, ".Vaziza.LastRevealedCampaignId");

}  // namespace Vaziza::Settings
