#pragma once

// Moments are Clock::Utc; dates that people mean, birthdays say, are std::chrono::year_month_day.
namespace Vaziza {

using LocalTime = std::chrono::local_time<std::chrono::system_clock::duration>;

LocalTime ToLocalTime(Clock::Utc time);  // in the user's time zone
inline std::chrono::year_month_day LocalDate(Clock::Utc time) {
  return std::chrono::year_month_day(std::chrono::floor<std::chrono::days>(ToLocalTime(time)));
}

Clock::Utc ToDateTimeRelative(int seconds);                    // so many from now, as servers tell when things expire
std::string ToDateString(std::chrono::year_month_day date);  // "2024-03-07"
int IntDate(std::chrono::year_month_day date);               // 20240307
int GetAge(std::chrono::year_month_day birth);               // in whole years

}  // namespace Vaziza
