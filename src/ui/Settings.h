/*
 * Declares typed settings, each tied to a string key, which code elsewhere reads with Get and
 * writes with Set, as the review prompt and the gift popup do.
 */
#pragma once
#include "device/SettingsRecords.h"

namespace Vaziza::Settings {

SETTING(bool, RatedTheApp, ".RatedTheApp");
SETTING(Clock::Utc, LastStoreReviewPromptTime, ".LastStoreReviewPromptTimestamp");
SETTING(bool, WonGiftPopupShown, "Vaziza.GiftWonPopupShown");
SETTING(bool, ForceSummaryMultiSpinConfirmation, "Vaziza.ForceSummaryMultiSpinConfirmation", true);
SETTING(std::optional<FilePaths>, PreviousFileSavePaths, "Vaziza.PreviousFileSavePaths");
SETTING(bool, DisableImageLoading, "Vaziza.Developer.DisableImageLoading");

}  // namespace Vaziza::Settings
