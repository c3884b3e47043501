/*
 * Adds up the sessions and the time that an account spends on each of its first three days and
 * logs the steps as they are reached. A session's begin raises the day's count and, unless the day
 * is done, starts a check that repeats every 30 seconds. Its end cancels that check and adds the
 * time still open. The totals live in one settings record, which Change reads, edits and writes
 * back, while _since marks the moment up to which time was already added.
 */
#include "analytics/RetentionAnalytics.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/SessionEvents.h"
#include "analytics/Settings.h"
#include "core/ObjectId.h"
#include "core/signals/AppSignals.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(RetentionAnalyticsManager)

namespace {

constexpr int Minutes[] = {10, 20, 30, 45, 60, 75, 90};
constexpr int Sessions = 10;
constexpr size_t Days = 3;

}  // namespace

Task<> RetentionAnalyticsManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto& begin) { Begin(begin.FirstSession); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { End(); });
  co_return;
}

std::optional<size_t> RetentionAnalyticsManager::Day() {
  const auto user = User::Local();
  if (!user) return std::nullopt;
  const Clock::Utc created{std::chrono::seconds(ObjectId::FromText(user->Id).A())};
  // Rounding down puts 47 hours into day 1 and 72 hours into day 3, which no longer counts; a
  // creation time ahead of the clock becomes negative and is refused too.
  const auto days = std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow() - created).count();
  return days >= 0 && days < int64_t(Days) ? std::optional(size_t(days)) : std::nullopt;
}

void RetentionAnalyticsManager::Change(size_t day, const std::function<void(Entry&)>& change) {
  auto stats = Settings::RetentionStats.Get().value_or(RetentionStats());
  // Fills up a new or shorter record, so that indexing with a day below 3 is valid.
  for (size_t i = stats.Entries.size(); i < Days; ++i) stats.Entries.push_back({.Day = RetentionDayLevel(i)});
  change(stats.Entries[day]);
  Settings::RetentionStats.Set(std::move(stats));
}

void RetentionAnalyticsManager::Begin(bool isFirstSession) {
  if (isFirstSession) Settings::RetentionStats.Set(RetentionStats());
  _since = Clock::Current().Seconds();
  _day = Day();
  if (!_day) return;
  Change(*_day, [](Entry& entry) { ++entry.SessionCount; });
  if (Report(*_day)) return;
  _checking.Run([this]() -> Task<> {
    for (bool isDone = false; !isDone;) {
      co_await Async::Delay(30'000);
      const auto now = Day();
      isDone = now && Report(*now);
    }
  });
}

void RetentionAnalyticsManager::End() {
  _checking.Cancel();
  // Emptying _since makes a second End add nothing.
  const auto since = std::exchange(_since, std::nullopt);
  if (since && _day) {
    Change(*_day, [&](Entry& entry) { entry.CumulativeSessionTime += Clock::Current().Seconds() - *since; });
  }
}

// One step of each kind at a time: those that are behind follow with the next checks.
bool RetentionAnalyticsManager::Report(size_t day) {
  bool isDone = false;
  Change(day, [&](Entry& entry) {
    const double now = Clock::Current().Seconds();
    entry.CumulativeSessionTime += now - _since.value_or(now);
    _since = now;
    const int dayNumber = int(day) + 1, reportedCount = int(entry.ReportedCount);
    // With 3 sessions and 1 reported, this call logs 2 and the next one 3.
    if (reportedCount < std::min(entry.SessionCount, Sessions)) {
      entry.ReportedCount = SessionCountRetentionLevel(reportedCount + 1);
      Analytics::Log(Analytics::RetentionSessionCountEvent{dayNumber, reportedCount + 1});
    }
    // The first threshold above the last one reported: after 20 it is 30, due at 1800 seconds.
    const auto next = std::ranges::upper_bound(Minutes, int(entry.ReportedTime));
    if (next != std::end(Minutes) && *next <= entry.CumulativeSessionTime / 60) {
      entry.ReportedTime = SessionTimeRetentionLevel(*next);
      Analytics::Log(Analytics::RetentionSessionTimeEvent{dayNumber, *next});
    }
    isDone = entry.ReportedTime == SessionTimeRetentionLevel::Minutes90;
  });
  return isDone;
}

}  // namespace Vaziza
