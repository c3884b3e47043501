#pragma once

namespace Vaziza {

// "1 month 15 days": the largest unit and the next smaller one; brief "1 month". Months have 30 days, years 365.
std::string DurationText(std::chrono::seconds span, bool brief = false);

std::string TodayText();  // within a sentence

}  // namespace Vaziza
