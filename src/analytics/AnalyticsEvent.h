#pragma once
#include "base/EnumNames.h"
#include "base/Flags.h"

// What happened, for the analytics services. They know an event and its properties by these names:
//
//   struct LeftCrew {
//     std::string crew_id;
//     int member_count;
//     std::optional<std::string> reason{};  // left out while it is not known
//     EVENT("Crew_LeftCrew", crew_id, member_count, reason)
//   };
//
//   Analytics::Log(Analytics::LeftCrew{.crew_id = crew.Id, .member_count = crew.MemberCount});  // IAnalyticsManager.h
namespace Vaziza {

enum class AnalyticsProviderMask : uint16_t { None, ProductAnalytics = 1, Attribution = 2, All = 3 };
FLAGS(AnalyticsProviderMask)

namespace Analytics {

using Value = std::variant<bool, int64_t, double, std::string, std::vector<std::string>, std::vector<int64_t>>;
using Properties = std::vector<std::pair<std::string, Value>>;
std::string WriteJson(const Properties& properties);  // in their order

// What the services add up by themselves: a purchase at the store of the device, and what an advertisement brings.
struct Revenue {
  std::string ProductId;
  double UsdPrice;
  std::string Receipt, Signature;
};
struct AdRevenue {
  std::string Provider, Currency;
  double Amount;
};

}  // namespace Analytics

struct AnalyticsEvent {
  std::string Name, AttributionName;
  AnalyticsProviderMask ProviderMask;
  Analytics::Properties Properties;
};

namespace Analytics {

// Where an event goes, and its name there. A name alone is one for product analytics.
struct Route {
  Route(std::string name) : Route(AnalyticsProviderMask::ProductAnalytics, std::move(name)) {}
  Route(const char* name) : Route(std::string(name)) {}
  Route(AnalyticsProviderMask mask, std::string name, std::string attributionName = {})
      : Mask(mask), Name(std::move(name)), AttributionName(attributionName.empty() ? Name : attributionName) {}
  AnalyticsProviderMask Mask;
  std::string Name, AttributionName;
};
inline Route ToAll(std::string name, std::string attributionName = {}) {
  return {AnalyticsProviderMask::All, std::move(name), std::move(attributionName)};
}
inline Route ToAttribution(std::string name) { return {AnalyticsProviderMask::Attribution, std::move(name)}; }

template <class T>
void AddProperty(Properties& properties, std::string_view name, const T& value) {
  if constexpr (requires { value.has_value(); }) {
    if (value) AddProperty(properties, name, *value);
  } else if constexpr (requires { value.GetProperties(); }) {  // what several events tell alike
    AddProperty(properties, name, value.GetProperties());
  } else if constexpr (std::is_same_v<T, Properties>) {
    properties.insert(properties.end(), value.begin(), value.end());
  } else if constexpr (NamedEnum<T>) {
    properties.emplace_back(name, std::string(NameOf(value)));
  } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
    properties.emplace_back(name, static_cast<int64_t>(value));
  } else {
    properties.emplace_back(name, value);
  }
}

template <class... T>
Properties PropertiesOf(std::string_view names, const T&... values) {
  Properties properties;
  auto next = [&] {
    auto name = names.substr(0, names.find(','));
    names.remove_prefix(std::min(names.size(), name.size() + 2));
    return name;
  };
  (AddProperty(properties, next(), values), ...);
  return properties;
}

#define PROPERTIES(...)                                                                        \
  ::Vaziza::Analytics::Properties GetProperties() const {                                      \
    return ::Vaziza::Analytics::PropertiesOf(#__VA_ARGS__ __VA_OPT__(, ) __VA_ARGS__);         \
  }
#define EVENT(route, ...)                                                                      \
  PROPERTIES(__VA_ARGS__)                                                                      \
  operator ::Vaziza::AnalyticsEvent() const {                                                  \
    ::Vaziza::Analytics::Route to = route;                                                     \
    return {std::move(to.Name), std::move(to.AttributionName), to.Mask, GetProperties()};      \
  }

}  // namespace Analytics
}  // namespace Vaziza
