/*
 * Supplies the fixed table of reasons a moderator can choose from, pairing what the menu shows
 * with the type and the offense that go with it.
 */
#include "social/ModerateReason.h"

#include "l10n/strings/social.h"


namespace Vaziza {

std::span<const ModerateReason> ModerateReason::AllModerationReasons() {
  using Type = ModerationType;
  // Static, because the span handed out only points here and would dangle with a local array.
  // Title and offense are separate since they can differ: the entry titled nudity_or_pornography
  // names sexual_content as its offense. The last entry, for mere dislike, has the type Unknown
  // and LocalizedString::None as offense. A reason without a subtitle has nullopt there.
  static constexpr ModerateReason reasons[] = {
      {Strings::spam, std::nullopt, Type::Spam, Strings::spam},
      {Strings::self_injury, Strings::self_injury_info, Type::SelfInjury, Strings::promoting_self_injury},
      {Strings::harassment_or_bullying, std::nullopt, Type::Bullying, Strings::harassment_or_bullying},
      {Strings::drugs_sale_promotion, std::nullopt, Type::Drugs, Strings::drugs_sale_promotion},
      {Strings::firearms_sale_promotion, std::nullopt, Type::Firearms, Strings::firearms_sale_promotion},
      {Strings::nudity_or_pornography, std::nullopt, Type::SexualContent, Strings::sexual_content},
      {Strings::scamming, Strings::scamming_details, Type::Scamming, Strings::scamming},
      {Strings::violence_or_harm, Strings::violence_or_harm, Type::Violence, Strings::promoting_violence},
      {Strings::hate_speech_or_symbols, Strings::hate_speech_detail, Type::HateSpeech, Strings::hate_speech_or_symbols},
      {Strings::intellectual_property_violation, std::nullopt, Type::IpViolation,
       Strings::intellectual_property_violation},
      {Strings::just_dont_like_it, std::nullopt, Type::Unknown, LocalizedString::None}};
  return reasons;
}

}  // namespace Vaziza
