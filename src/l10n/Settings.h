/*
 * Declares the settings about languages: stored ones, each under a key that has to stay the same
 * for saved values to be found again, and two lists that are plain variables without a key.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

// Languages, as codes
SETTING(Text, Language, "Vaziza.Language");
SETTING(Text, InputLanguage, "Vaziza.InputLanguage");
SETTING(Texts, ContentLanguages, "Vaziza.ContentLanguages");
SETTING(bool, ShownContentLanguagePicker, "Vaziza.ShownContentLanguagePicker");
inline Texts AvailableContentLanguages, SelectedContentLanguages;  // as of the session's begin
void UpdateSelectedContentLanguages(Texts languages);

void AutoTranslateWritten(const bool& before, const bool& now);
SETTING(bool, AutoTranslateVwChats, "Vaziza.AutoTranslateVwChats", true, {nullptr, AutoTranslateWritten});

}  // namespace Vaziza::Settings
