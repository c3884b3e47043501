/*
 * Two providers that write readable lines to a journal of their own. The one for product analytics
 * adds measurements to ordinary events: a log listener and a performance tracker collect from Load
 * on, and Measure reads and resets them, so that each such event covers the time since the one
 * before. The one for attribution measures nothing and writes events under their attribution name.
 * Facts about the installation are kept in settings and sent as user properties on loading.
 */
#include <fmt/chrono.h>

#include "analytics/AccountEvents.h"
#include "analytics/AnalyticsProvider.h"
#include "analytics/Settings.h"
#include "device/AppInfo.h"
#include "device/DeviceUtility.h"
#include "device/PerformanceManager.h"
#include "device/Settings.h"
#include "device/services/ServiceJournal.h"
#include "engine/EngineLog.h"
#include "l10n/Settings.h"
#include "social/User.h"

// What the services would be told, for people to read: this system has neither of them.
namespace Vaziza {

namespace {

using Analytics::Properties;

std::string NameInLowerCase(auto value) { return ToLowerAscii(NameOf(value)); }

// Since when this installation exists. Devices whose clock was never set are asked again.
FirstSeenAnalyticsData GetOrCreateFirstSeenData() {
  // A stored "1970-01-01" gives 1970, which is out of range, so date and time are taken anew while
  // a stored version is kept. A year that can't be read counts as 2000 and passes, which keeps the
  // record; a missing record gives 0 and is created.
  auto stored = Settings::FirstSeenAnalyticsData.Get();
  const int year = stored ? Parse<int>(std::string_view(stored->FirstSeenDate).substr(0, 4)).value_or(2000) : 0;
  if (stored && year >= 2000 && year <= 2100) return *stored;
  // Cut to whole seconds, as the format would otherwise print fractions. Both texts come from this
  // one value and so agree around midnight.
  const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow());
  const FirstSeenAnalyticsData data{
      .FirstSeenVersion = stored && !stored->FirstSeenVersion.empty() ? stored->FirstSeenVersion
                                                                      : AppInfo::Current().Version,
      .FirstSeenTimestamp = fmt::format("{:%Y-%m-%d %H:%M:%S}", now),
      .FirstSeenDate = fmt::format("{:%Y-%m-%d}", now)};
  Settings::FirstSeenAnalyticsData.Set(data);
  return data;
}

// From 0 to 1; none without a battery.
std::optional<double> BatteryLevel() {
  std::error_code error;
  // With the error code a missing directory gives an empty loop instead of an exception.
  for (auto& supply : std::filesystem::directory_iterator("/sys/class/power_supply", error)) {
    // Supplies without a readable capacity are passed over, and the first that has one decides: 87
    // becomes 0.87.
    if (int percent = -1; std::ifstream(supply.path() / "capacity") >> percent && percent >= 0) return percent / 100.0;
  }
  return std::nullopt;
}

// With each event comes how the program has been doing since the one before.
class ProductAnalyticsProvider final : public AnalyticsProvider {
 public:
  AnalyticsProviderMask ProviderFlag() const override { return AnalyticsProviderMask::ProductAnalytics; }

  void Load() override {
    // Measure uses the tracker without a check, so it has to exist before the first ordinary event
    // and until the last.
    _performance.emplace();
    _log = Engine::ListenToLog([this](Engine::LogKind kind, std::string_view) {
      if (kind != Engine::LogKind::Info) ++_counts[size_t(kind)];
    });
    const auto firstSeen = GetOrCreateFirstSeenData();
    // The translation setting is sent here with its value at loading; later changes come from
    // AnalyticsManager under the same key.
    const std::pair<const char*, std::string> properties[] = {
        {"platform", std::string(DeviceUtility::Platform())},
        {"device_id", DeviceUtility::GetDeviceId()},
        {"app_version", AppInfo::Current().Version},
        {"first_seen_version", firstSeen.FirstSeenVersion},
        {"first_seen_timestamp", firstSeen.FirstSeenTimestamp},
        {"first_seen_date", firstSeen.FirstSeenDate},
        {"interface_appearance", NameInLowerCase(Settings::Appearance.Get())},
        {"auto_translate_vw_enabled", Settings::AutoTranslateVwChats.Get() ? "true" : "false"}};
    for (auto& [key, value] : properties) SetUserProperty(key, value);
  }
  void Unload() override {
    // The listener captured this, so it is closed before the manager lets go of the provider.
    _log.Close();
    _performance.reset();
  }
  void StartSession(const User& user) override {
    SetUserProperty("Identity - ID", user.Id);
    SetUserProperty("Identity - Name", user.Name);
    SetUserProperty("Identity - Display Name", user.DisplayName);
    SetUserProperty("Identity - Gender", ToLowerAscii(fbs::user::EnumNameGender(user.Gender)));
    // Comes from AppInfo, like the device_id of AttributionProvider, while the device_id in Load
    // comes from DeviceUtility.
    SetUserProperty("Identity - DeviceId", AppInfo::Current().VendorId);
  }
  // Goes straight to this provider's LogEvent, without the mask that AnalyticsManager::Log
  // applies.
  void Logout() override { LogEvent(Analytics::LoggedOut()); }
  void SetUserProperty(const std::string& key, const std::optional<std::string>& value) override {
    // An absent value is written as "-".
    _journal.Write(fmt::format("user {}: {}", key, value.value_or("-")));
  }

  void LogEvent(const AnalyticsEvent& event) override {
    Properties properties;
    // Skipping Measure also leaves the counts alone: two warnings before such an event and one
    // after it make three in the next ordinary event.
    if (!event.Name.starts_with('$')) properties = Measure();  // the service's own events have only what it knows
    // What was measured counts before what the event says.
    properties.insert(properties.end(), event.Properties.begin(), event.Properties.end());
    _journal.Write(event.Name + " " + Analytics::WriteJson(properties));
  }
  void LogRevenue(const Analytics::Revenue& revenue) override {
    _journal.Write(fmt::format("revenue {}: {} USD", revenue.ProductId, revenue.UsdPrice));
  }

 private:
  // Reading empties the counters, so this may run just once for an event; a second call would find
  // them at zero. The casts cut off fractions: 59.9 frames become 59.
  Properties Measure() {
    using Engine::LogKind;
    auto count = [this](LogKind kind) { return int64_t(_counts[size_t(kind)].exchange(0)); };
    Properties properties{{"fps_avg", int64_t(_performance->AvgFrameRate())},
                          {"fps_max", int64_t(_performance->MaxFrameRate())},
                          {"fps_min", int64_t(_performance->MinFrameRate())},
                          {"warning_count", count(LogKind::Warning)},
                          {"error_count", count(LogKind::Error)},
                          {"exception_count", count(LogKind::Exception)},
                          {"graphics_quality", std::string(NameOf(Settings::GraphicsQuality.Get()))},
                          {"battery_temperature_c", double(DeviceUtility::GetBatteryTemperature())}};
    if (const auto level = BatteryLevel()) properties.emplace_back("battery_level", *level);
    for (auto [level, seconds] : _performance->GetPerformanceLevelActiveTimes()) {
      properties.emplace_back(fmt::format("time_spent_in_performance_level_{}_minutes", NameInLowerCase(level)),
                              seconds / 60);
    }
    for (auto [level, rate] : _performance->GetAverageFPSForPerformanceLevels()) {
      properties.emplace_back("avg_fps_for_performance_level_" + NameInLowerCase(level), double(rate));
    }
    // Has to follow the last reading above, since it starts the next interval.
    _performance->Reset();
    return properties;
  }

  ServiceJournal _journal{"product-analytics", "Product analytics"};
  std::optional<PerformanceTracker> _performance;
  // Indexed by the value of LogKind, which must stay below 4: another kind needs a larger array.
  // Being atomic, a count raised on another thread during Measure falls into this event or the
  // next and isn't lost.
  std::array<std::atomic<int>, 4> _counts{};  // of what the log has got, by kind
  Connection _log;
};
DATA_CLASS(ProductAnalyticsProvider)

// Wants to know which advertisement has brought the user, and what for.
class AttributionProvider final : public AnalyticsProvider {
 public:
  AnalyticsProviderMask ProviderFlag() const override { return AnalyticsProviderMask::Attribution; }
  void Load() override {}
  void StartSession(const User& user) override { _journal.Write("user " + user.Id); }
  void Logout() override { _journal.Write("no user"); }
  // Works on a copy, since the event is shared with the other providers, and adds the device at
  // the end.
  void LogEvent(const AnalyticsEvent& event) override {
    Properties properties = event.Properties;
    properties.emplace_back("device_id", AppInfo::Current().VendorId);
    _journal.Write(event.AttributionName + " " + Analytics::WriteJson(properties));
  }
  // Names the product and the system, but not the price, which ProductAnalyticsProvider writes.
  void LogRevenue(const Analytics::Revenue& revenue) override {
    _journal.Write(fmt::format("purchase {} on {}", revenue.ProductId, AppInfo::Current().OS));
  }
  // The amount stays in the currency it came in.
  void LogAdRevenue(const Analytics::AdRevenue& revenue) override {
    _journal.Write(fmt::format("advertisement {}: {} {}", revenue.Provider, revenue.Amount, revenue.Currency));
  }

 private:
  ServiceJournal _journal{"attribution", "Attribution"};
};
DATA_CLASS(AttributionProvider)

}  // namespace

}  // namespace Vaziza
