#pragma once
#include "device/SettingsStore.h"
#include "rooms/LoadingInfo.h"

namespace Vaziza::Settings {

USER_SETTING(std::optional<Vaziza::ReconnectInfo>, ReconnectInfo, "Vaziza.ReconnectInfo");
USER_SETTING(bool, HiddenSpectator, "Vaziza.Developer.HiddenSpectator");  // only moderators can switch it off again
SETTING(Texts, VoiceHintShownAddresses, "Vaziza.VoiceHintShown");

}  // namespace Vaziza::Settings
