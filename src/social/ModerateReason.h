#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza {

struct ModerationType {
  static constexpr std::string_view Spam = "spam", SelfInjury = "self_injury", Bullying = "bullying", Drugs = "drugs",
                                    Firearms = "firearms", SexualContent = "sexual_content", Scamming = "scamming",
                                    Violence = "violence", HateSpeech = "hate_speech", IpViolation = "ip_violation",
                                    Unknown = "unknown";
};

// Why a moderator acts on a post, a comment or a user.
struct ModerateReason {
  LocalizedString Title;
  std::optional<LocalizedString> Subtitle;
  std::string_view Type;    // one of ModerationType
  LocalizedString Offense;  // as the warning or ban that follows names it

  static std::span<const ModerateReason> AllModerationReasons();  // in the order in which they are offered
};

}  // namespace Vaziza
