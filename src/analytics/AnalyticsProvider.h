#pragma once
#include "analytics/AnalyticsEvent.h"
#include "engine/DataAsset.h"

namespace Vaziza {

class User;

namespace Analytics {

// Where one of the services' own links leads. One that was opened before the program was installed has no passthrough:
// whoever hears of it decides what becomes of it.
struct AttributionDeeplinkResolved {
  std::string DeeplinkUrl;
  std::optional<std::string> Passthrough{};
};

}  // namespace Analytics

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

  Event<const Analytics::AttributionDeeplinkResolved&> OnLinkResolved;  // on the main thread
};

}  // namespace Vaziza
