#pragma once
#include "commands/DeepLink.h"

namespace Vaziza {

namespace Signals {

// The user has opened one of our links elsewhere. Whoever is meant by it need not wait for a session, as commands do.
struct DeepLinkActivated {
  DeepLink Link;
};

}  // namespace Signals

// Links from outside the program: what it was started with, and what the user opens elsewhere while it runs.
class UrlPreProcessor {
 public:
  [[nodiscard]] static Connection SetUp();  // follows them for as long as the connection lives; the others wait
  static void OnDeepLinkActivated(const std::string& url);
};

}  // namespace Vaziza
