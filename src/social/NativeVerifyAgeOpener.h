#pragma once
#include "engine/device/Plugins.h"

namespace Vaziza {

using VerifyAgeResult = Engine::VerifyAgePlugin::Result;

namespace Signals {
struct AgeVerificationEnded {  // tell the user; there is nothing to tell if the age could not be determined
  VerifyAgeResult Result;
};
}  // namespace Signals

// Takes the user through the web pages that verify the age.
class NativeVerifyAgeOpener {
 public:
  static void OpenVerifyAgeFlow(std::string verifyAgeUrl);
  static void HearFromServers(bool isOfAge);  // what came of pages that another program shows
  // Meanwhile the session stays, though the user is elsewhere.
  static bool IsVerifyAgeFlowInProgress() { return s_flows > 0 || s_isElsewhere; }

 private:
  static inline int s_flows = 0;
  static inline bool s_isElsewhere = false;
};

}  // namespace Vaziza
