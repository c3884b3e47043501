#pragma once
#include "commands/AppCommand.h"
#include "commands/Uri.h"

namespace Vaziza {

// An app link: "vaziza://room?id=abc", or the same below the short web host, "https://vaziza.example/room?id=abc".
struct DeepLink {
  std::string Url;                // as it was given. It may hold a password: see Uri::WithoutSecrets
  std::string Path;               // "/room"
  Uri::Parameters Query;
  bool IsSingularLink = false;  // a service has to say first where it leads
};

class DeepLinkParser {
 public:
  static std::optional<DeepLink> Parse(std::string_view text);  // none: this is no app link
};

// Turns app links into commands. Anybody may have made them: what they ask for must be something that the user could
// have done, too, or be confirmed by them.
class DeepLinkProcessor {
 public:
  static AppCommand ParseCommand(const DeepLink& link);  // none for a link that leads nowhere; carries nothing out
  // Both return the command; none while there is no scheduler, or for a link that leads nowhere.
  static AppCommand ExecuteCommand(AppCommand command);
  static AppCommand Process(const DeepLink& link);
};

}  // namespace Vaziza
