/*
 * Keeps the local day of the last "don't ask again" as one number, so that the question comes back
 * by itself once the local date differs.
 */
#pragma once
#include "core/Dates.h"
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

SETTING(int32_t, DontAskToWearPurchasedItemDate, "Vaziza.DontAskToWearPurchasedItemDay");  // 20240307
inline void DontAskToWearPurchasedItemAgainToday() {
  DontAskToWearPurchasedItemDate.Set(IntDate(LocalDate(Clock::Current().UtcNow())));
}
inline bool ShouldAskToWearPurchasedItemToday() {
  return DontAskToWearPurchasedItemDate.Get() != IntDate(LocalDate(Clock::Current().UtcNow()));
}

}  // namespace Vaziza::Settings
