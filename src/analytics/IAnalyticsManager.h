#pragma once
#include "base/Flags.h"

namespace Vaziza {

enum class AnalyticsProviderMask : uint16_t { None, ProductAnalytics = 1, Attribution = 2, All = 3 };
FLAGS(AnalyticsProviderMask)

// Something that happened, for the analytics services. They know it and its properties by these names.
class IAnalyticsEvent {
 public:
  using Value = std::variant<bool, int64_t, double, std::string, std::vector<std::string>, std::vector<int64_t>>;
  using Properties = std::vector<std::pair<std::string_view, Value>>;  // what is not known is left out

  virtual ~IAnalyticsEvent() = default;
  virtual std::string_view Name() const = 0;
  virtual std::string_view AttributionName() const { return Name(); }
  virtual AnalyticsProviderMask ProviderMask() const { return AnalyticsProviderMask::ProductAnalytics; }
  virtual Properties GetProperties() const { return {}; }
};

class IAnalyticsManager {
 public:
  virtual ~IAnalyticsManager() = default;
  // To the services that the event itself names, or to others.
  virtual void Log(const IAnalyticsEvent& event, AnalyticsProviderMask providers = AnalyticsProviderMask::None) = 0;
  virtual void SetUserProperty(const std::string& key, const std::optional<std::string>& value) = 0;
};

struct ScreenshotTaken final : IAnalyticsEvent {
  std::optional<std::string> screen_name;  // of the view that was shown

  std::string_view Name() const override { return "UA_ScreenshotTaken"; }
  Properties GetProperties() const override {
    return screen_name ? Properties{{"screen_name", *screen_name}} : Properties();
  }
};

}  // namespace Vaziza
