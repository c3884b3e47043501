#pragma once
#include "device/SettingsRecords.h"

namespace Vaziza::Settings {

USER_SETTING(TextMap, Drafts, "Vaziza.Drafts");                  // what was written and not sent, by where
USER_SETTING(TextMap, UnsentMessages, "Vaziza.UnsentMessages");  // conversation and text, by when they were written
std::string Draft(const std::string& place);
void SetDraft(const std::string& place, const std::string& text);

USER_SETTING(Text, EmojiUsage, "Vaziza.Emoji.Usage");
USER_SETTING(std::optional<Vaziza::NewUserJourneyState>, NewUserJourneyState, "Vaziza.NewUserJourneyState");
SETTING(bool, ShowDeletedPosts, "Vaziza.Developer.ShowDeletedPosts", true);

}  // namespace Vaziza::Settings
