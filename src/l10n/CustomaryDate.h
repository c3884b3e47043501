#pragma once
#include "base/Clock.h"

namespace Vaziza::Localization {

// A date as the language writes it: the pattern says how English does, and so which parts there are. "MMM dd" is
// "Dec 22", "22. Dez.", "12月22日".
std::string CustomaryDate(Clock::Utc time, const std::string& englishPattern, bool isUniversal = false);

}  // namespace Vaziza::Localization
