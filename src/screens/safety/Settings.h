/*
 * Holds a flag for each kind of guideline notice, which UITrustAndSafetyPopup sets to true once
 * the user has confirmed that notice; its table pairs flags and notices.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

USER_SETTING(bool, ShownSafetyPopupInVw, "Vaziza.VwSafetyPopupShown");
USER_SETTING(bool, ShownSafetyPopupInFeed, "Vaziza.VwFeedSafetyPopupShown");
USER_SETTING(bool, ShownSafetyPopupInInbox, "Vaziza.InboxSafetyPopupShown");
USER_SETTING(bool, ShownSafetyPopupToVoiceHost, "Vaziza.VoiceHostSafetyPopupShown");
USER_SETTING(bool, ShownSafetyPopupToVoiceSpeaker, "Vaziza.VoiceSpeakerSafetyPopupShown");
USER_SETTING(bool, ShownSafetyPopupForVoiceCalls, "Vaziza.VoiceCallsSafetyPopupShown");

}  // namespace Vaziza::Settings
