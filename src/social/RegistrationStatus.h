#pragma once

namespace Vaziza {

class GameItem;

// How the local user can sign in. An account without any of it is lost with the device.
class RegistrationStatus {
 public:
  explicit RegistrationStatus(const fbs::user::RegistrationStatus& status);

  std::optional<std::string> Email, PhoneNumber;
  std::optional<std::string> FacebookName, SnapchatName, AppleName, GoogleName;  // an empty name is a way in, too
  bool HasPassword, IsEmailVerified, IsVerificationEmailSent, IsMarketingOptedIn;
  bool PromptRegistration;  // the user should be asked to secure the account
  std::vector<Ref<GameItem>> VerifiedEmailRewards;

  bool HasRegistration() const {
    return HasPassword || FacebookName || SnapchatName || AppleName || GoogleName || PhoneNumber;
  }
};

}  // namespace Vaziza
