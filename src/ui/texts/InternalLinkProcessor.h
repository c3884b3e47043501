#pragma once
#include "commands/DeepLink.h"

namespace Vaziza {

class UnsupportedLinkException : public Error {
 public:
  explicit UnsupportedLinkException(std::string_view link)
      : Error("Requested unsupported link: " + Uri::WithoutSecrets(link)) {}
};

// Follows links that the program itself holds. They may be of the old kind, "vaziza-bp://shop/gacha/abc".
class InternalLinkProcessor {
 public:
  static void Process(std::string_view link);     // throws UnsupportedLinkException if it leads nowhere
  static bool TryProcess(std::string_view link);  // false if it leads nowhere
  static std::optional<DeepLink> ParseLink(std::string_view link);
};

class LegacyLinkRewriter {
 public:
  static std::optional<std::string> Rewrite(std::string_view link);  // none for links of other kinds
};

// For views: what leads nowhere is a warning in the log. Nothing for an empty link.
void ProcessDeepLink(std::string_view link);

}  // namespace Vaziza
