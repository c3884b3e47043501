#pragma once
#include "events/season/SeasonPassManager.h"

namespace Vaziza::UI {

// None while none is live. That depends on the clock: ask once.
inline Ref<const Season> CurrentSeason() {
  const auto* seasons = SeasonPassManager::Instance();
  return seasons ? seasons->CurrentSeason() : nullptr;
}

}  // namespace Vaziza::UI
