/*
 * Lets tests read back, in order, the events and revenue that the code under test logs; ad
 * revenue, user properties and log-outs are dropped.
 */
#pragma once
#include "analytics/IAnalyticsManager.h"

namespace Vaziza {

// Stands in for analytics, and keeps what it is told.
struct Journal final : ModuleOf<Journal, IAnalyticsManager> {
  void Log(const AnalyticsEvent& event, AnalyticsProviderMask) override { events.push_back(event); }
  void LogRevenue(const Analytics::Revenue& revenue) override { revenues.push_back(revenue); }
  void LogAdRevenue(const Analytics::AdRevenue&) override {}
  void SetUserProperty(const std::string&, const std::optional<std::string>&) override {}
  void Logout() override {}

  // Hands over the events and starts again from none; revenues are left to pile up.
  std::vector<AnalyticsEvent> Take() { return std::exchange(events, {}); }
  std::vector<AnalyticsEvent> events;
  std::vector<Analytics::Revenue> revenues;
};

}  // namespace Vaziza
