#include "social/ModerateReason.h"

#include "l10n/Strings.h"

namespace Vaziza {

std::span<const ModerateReason> ModerateReason::AllModerationReasons() {
  using namespace Strings;
  using Type = ModerationType;
  static constexpr ModerateReason reasons[] = {
      {spam, std::nullopt, Type::Spam, spam},
      {self_injury, self_injury_info, Type::SelfInjury, promoting_self_injury},
      {harassment_or_bullying, std::nullopt, Type::Bullying, harassment_or_bullying},
      {drugs_sale_promotion, std::nullopt, Type::Drugs, drugs_sale_promotion},
      {firearms_sale_promotion, std::nullopt, Type::Firearms, firearms_sale_promotion},
      {nudity_or_pornography, std::nullopt, Type::SexualContent, sexual_content},
      {scamming, scamming_details, Type::Scamming, scamming},
      {violence_or_harm, violence_or_harm, Type::Violence, promoting_violence},
      {hate_speech_or_symbols, hate_speech_detail, Type::HateSpeech, hate_speech_or_symbols},
      {intellectual_property_violation, std::nullopt, Type::IpViolation, intellectual_property_violation},
      {just_dont_like_it, std::nullopt, Type::Unknown, LocalizedString::None}};
  return reasons;
}

}  // namespace Vaziza
