#pragma once

namespace Vaziza {

// Links from outside the program: what it was started with, and what the user opens elsewhere while it runs.
class UrlPreProcessor {
 public:
  [[nodiscard]] static Connection SetUp();  // follows them for as long as the connection lives; the others wait
  static void OnDeepLinkActivated(const std::string& url);
};

}  // namespace Vaziza
