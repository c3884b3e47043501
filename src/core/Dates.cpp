#include "core/Dates.h"

#include <ctime>

namespace Vaziza {

LocalTime ToLocalTime(Clock::Utc time) {
  auto seconds = std::chrono::floor<std::chrono::seconds>(time);
  std::time_t number = seconds.time_since_epoch().count();
  std::tm parts{};
  localtime_r(&number, &parts);
  return LocalTime(time.time_since_epoch() + std::chrono::seconds(parts.tm_gmtoff));
}

Clock::Utc ToDateTimeRelative(int seconds) { return Clock::Current().UtcNow() + std::chrono::seconds(seconds); }

std::string ToDateString(std::chrono::year_month_day date) {
  return fmt::format("{:04}-{:02}-{:02}", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

int IntDate(std::chrono::year_month_day date) {
  return int(date.year()) * 10000 + int(unsigned(date.month())) * 100 + int(unsigned(date.day()));
}

int GetAge(std::chrono::year_month_day birth) {
  return (IntDate(std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow())) - IntDate(birth)) / 10000;
}

}  // namespace Vaziza
