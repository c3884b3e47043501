#pragma once
#include "analytics/AnalyticsProvider.h"
#include "analytics/IAnalyticsManager.h"
#include "core/Newest.h"

namespace Vaziza {

// Hands what happens to the services that want to hear of it. None of them can disturb whoever tells it, or another.
class AnalyticsManager final : public ModuleOf<AnalyticsManager, IAnalyticsManager> {
 public:
  void Log(const AnalyticsEvent& event, AnalyticsProviderMask providers = AnalyticsProviderMask::None) override;
  void LogRevenue(const Analytics::Revenue& revenue) override;
  void LogAdRevenue(const Analytics::AdRevenue& revenue) override;
  void SetUserProperty(const std::string& key, const std::optional<std::string>& value) override;
  void Logout() override;
  double TimeSinceLastEvent() const;  // seconds

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  template <class F>
  void Tell(F tell) {
    for (auto& provider : _providers) Guarded([&] { tell(*provider); });
  }
  static Task<> ReportAdIdentifiers();

  std::vector<Ref<AnalyticsProvider>> _providers;
  double _lastEventFiredTime = 0;
  Newest _reporting;  // of identifiers, which may never come
};

}  // namespace Vaziza
