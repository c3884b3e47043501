#pragma once

namespace Vaziza::VirtualWorld {

// What the signs over furniture that gives things away know of it.
struct SetupIndicatorConfiguration {
  std::string GrabId;
  bool IsEnabled = false;
};
struct UserGrabIndicatorConfiguration {
  std::string UserGrabId;
};
struct UserGrabClaimIndicatorConfiguration {
  std::string UserGrabId;
  bool IsEnabled = false;
};

}  // namespace Vaziza::VirtualWorld
