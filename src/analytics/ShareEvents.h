#pragma once
#include "analytics/AnalyticsEvent.h"

// What users share, and the links that lead back.
namespace Vaziza::Analytics {

struct SharedScreenshot {
  EVENT("Share_SharedScreenshot")
};

struct SharedRoom {
  std::string type;  // "2D", "3D"
  EVENT("Share_SharedRoom", type)
};

struct SharedProfile {
  EVENT("Share_SharedProfile")
};

struct SharedOOTD {
  EVENT("Share_SharedOOTD")
};

struct OpenedDeepLink {
  std::string link, type;  // where it leads: "room"
  EVENT("Share_OpenedDeepLink", link, type)
};

}  // namespace Vaziza::Analytics
