#pragma once
#include "analytics/IAnalyticsManager.h"

namespace Vaziza {

struct OpenedDeepLink final : IAnalyticsEvent {
  OpenedDeepLink(std::string link, std::string type) : link(std::move(link)), type(std::move(type)) {}
  const std::string link, type;  // where it leads: "room"

  std::string_view Name() const override { return "Share_OpenedDeepLink"; }
  Properties GetProperties() const override { return {{"link", link}, {"type", type}}; }
};

}  // namespace Vaziza
