#pragma once

// Moments are Clock::Utc; dates that people mean, birthdays say, are std::chrono::year_month_day.
namespace Vaziza {

using LocalTime = std::chrono::local_time<std::chrono::system_clock::duration>;

LocalTime ToLocalTime(Clock::Utc time);  // in the user's time zone
inline std::chrono::year_month_day LocalDate(Clock::Utc time) {
  return std::chrono::year_month_day(std::chrono::floor<std::chrono::days>(ToLocalTime(time)));
}

Clock::Utc ToDateTimeRelative(int seconds);                    // so many from now, as servers tell when things expire
int32_t SecondsUntil(Clock::Utc time);                         // whole ones from now on; 0 once it has passed
Clock::Utc FromUnixSeconds(int64_t seconds);                   // what is too far off becomes the nearest
// From a count of 100 ns since another epoch, as servers and files have them.
constexpr int64_t UnixEpochInTicks = 621355968000000000;     // since the year 1
constexpr int64_t UnixEpochInFileTime = 116444736000000000;  // since 1601
Clock::Utc FromTicks(int64_t ticks, int64_t unixEpoch);
std::string ToDateString(std::chrono::year_month_day date);  // "2024-03-07"
int IntDate(std::chrono::year_month_day date);               // 20240307
int GetAge(std::chrono::year_month_day birth);               // in whole years
constexpr bool IsInRange(Clock::Utc time, Clock::Utc start, Clock::Utc end) { return start <= time && time < end; }
constexpr Clock::Utc FloorSeconds(Clock::Utc time) { return std::chrono::floor<std::chrono::minutes>(time); }

}  // namespace Vaziza
