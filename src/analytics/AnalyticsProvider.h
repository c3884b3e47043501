#pragma once
#include "analytics/AnalyticsEvent.h"
#include "engine/DataAsset.h"

namespace Vaziza {

class User;

// A service that is told what happens. Which ones there are is up to the environment.
class AnalyticsProvider : public Engine::DataAsset {
 public:
  virtual AnalyticsProviderMask ProviderFlag() const = 0;  // by which events name it
  virtual void Load() = 0;
  virtual void Unload() {}
  virtual void StartSession(const User& user) = 0;
  virtual void Logout() = 0;
  virtual void LogEvent(const AnalyticsEvent& event) = 0;
  virtual void LogRevenue(const Analytics::Revenue&) {}
  virtual void LogAdRevenue(const Analytics::AdRevenue&) {}
  virtual void SetUserProperty(const std::string& /*key*/, const std::optional<std::string>& /*value*/) {}
};

}  // namespace Vaziza
