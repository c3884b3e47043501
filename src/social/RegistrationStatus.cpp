#include "social/RegistrationStatus.h"

#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza {

RegistrationStatus::RegistrationStatus(const fbs::user::RegistrationStatus& status)
    : Email(OptionalText(status.email())),
      PhoneNumber(OptionalText(status.phone_number())),
      FacebookName(OptionalText(status.facebook_name())),
      SnapchatName(OptionalText(status.snapchat_name())),
      AppleName(OptionalText(status.apple_name())),
      GoogleName(OptionalText(status.google_name())),
      HasPassword(status.has_password()),
      IsEmailVerified(status.is_email_verified()),
      IsVerificationEmailSent(status.verification_email_sent()),
      IsMarketingOptedIn(status.marketing_opted_in()),
      PromptRegistration(status.prompt_registration()),
      VerifiedEmailRewards(GameItem::Read(status.verified_email_rewards())) {}

}  // namespace Vaziza
