#pragma once
#include "analytics/AnalyticsEvent.h"

namespace Vaziza {

class IAnalyticsManager {
 public:
  virtual ~IAnalyticsManager() = default;
  // To the services that the event itself names, or to others. Never throws.
  virtual void Log(const AnalyticsEvent& event, AnalyticsProviderMask providers = AnalyticsProviderMask::None) = 0;
  virtual void LogRevenue(const Analytics::Revenue& revenue) = 0;
  virtual void LogAdRevenue(const Analytics::AdRevenue& revenue) = 0;
  virtual void SetUserProperty(const std::string& key, const std::optional<std::string>& value) = 0;
  virtual void Logout() = 0;  // the user signed out
};

namespace Analytics {

inline void Log(const AnalyticsEvent& event, AnalyticsProviderMask providers = AnalyticsProviderMask::None) {
  if (auto* analytics = Module::TryGet<IAnalyticsManager>()) analytics->Log(event, providers);
}

}  // namespace Analytics
}  // namespace Vaziza
