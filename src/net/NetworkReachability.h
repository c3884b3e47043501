#pragma once

namespace Vaziza {

// Whether there is a network at all. Cheap enough to ask in every frame.
class NetworkReachabilityProvider {
 public:
  static bool IsNetworkReachable();
  static bool CanReach(std::string_view address);  // this machine needs no network
};

}  // namespace Vaziza
