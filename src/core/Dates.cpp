#include "core/Dates.h"

#include <ctime>

#include "base/Numbers.h"

namespace Vaziza {

LocalTime ToLocalTime(Clock::Utc time) {
  // What never ends has the last moment that a clock knows, to which no zone's hours could be added.
  constexpr std::chrono::days margin(1);
  time = std::clamp(time, Clock::Utc::min() + margin, Clock::Utc::max() - margin);
  auto seconds = std::chrono::floor<std::chrono::seconds>(time);
  std::time_t number = seconds.time_since_epoch().count();
  std::tm parts{};
  localtime_r(&number, &parts);
  return LocalTime(time.time_since_epoch() + std::chrono::seconds(parts.tm_gmtoff));
}

Clock::Utc ToDateTimeRelative(int seconds) { return Clock::Current().UtcNow() + std::chrono::seconds(seconds); }

int32_t SecondsUntil(Clock::Utc time) {
  const std::chrono::duration<double> left = time - Clock::Current().UtcNow();
  return std::max(Saturate<int32_t>(left.count()), 0);
}

// Servers' times begin in 1970: between any two of them there is a span that a clock can hold.
Clock::Utc FromUnixSeconds(int64_t seconds) {
  constexpr int64_t most = std::chrono::floor<std::chrono::seconds>(Clock::Utc::duration::max()).count();
  return Clock::Utc(std::chrono::seconds(std::clamp(seconds, int64_t(), most)));
}

Clock::Utc FromTicks(int64_t ticks, int64_t unixEpoch) {
  using Tick = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
  constexpr auto most = std::chrono::duration_cast<Tick>(Clock::Utc::duration::max()).count();
  if (ticks < unixEpoch) return Clock::Utc();
  if (ticks > unixEpoch + most) return Clock::Utc::max();
  return Clock::Utc(Tick(ticks - unixEpoch));
}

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
