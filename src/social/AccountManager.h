#pragma once
#include "items/CurrencyDescriptor.h"
#include "items/Spending.h"
#include "net/WireReader.h"

namespace Vaziza {

struct VerificationCode;

class ISession;

// What was asked for belongs to another account.
class AddRegistrationException : public Error {
 public:
  explicit AddRegistrationException(fbs::networking::socket::user::AddRegistrationError reason);
  fbs::networking::socket::user::AddRegistrationError Reason;
};

using fbs::networking::socket::user::ChangeUsernameResponseCodeType;

struct ChangeUsernameInfo {
  std::optional<std::string> ReservedUsername{};  // the last one, which nobody else gets for a while
  Clock::Utc ReservedUsernameUntil{};
  std::optional<CurrencyCostDescriptor> NextChangePrice{}, FullChangePrice{};
};

struct CheckUsernameResult {
  ChangeUsernameResponseCodeType ResponseCode{};
  std::optional<CurrencyCostDescriptor> ChangePrice{};
};

// Changes the account of the user who is signed in: how one signs in to it, and what it is called.
class AccountManager final : public ModuleOf<AccountManager> {
  using Text = std::string;
  using AnyLoginType = fbs::networking::http::AnyLoginType;

 public:
  Task<> LoadAsync(Ref<AsyncContext>) override;

  // --- Ways to sign in. False: the servers did not accept it. RegistrationStatusUpdated tells what there is now.
  Task<bool> AddEmailRegistrationAsync(Text email, Text password);
  Task<bool> ChangeEmailAsync(Text email, bool marketingOptedIn);
  Task<bool> SetPasswordAsync(Text password);  // of an account that had none
  Task<> ChangePasswordAsync(Text oldPassword, Text newPassword);
  Task<bool> ConnectSocialMediaAccount(AnyLoginType service, Text token);
  Task<bool> DisconnectSocialMediaAccount(AnyLoginType service);
  Task<bool> AddPhoneNumberRegistration(Text phoneNumber, Text accessToken);  // may throw AddRegistrationException
  Task<VerificationCode> RequestVerificationCode(Text phoneNumber);
  // Adds what the code wins to the user's things, and shows it. Gives what speaks against the code; empty: nothing.
  Task<std::string> RedeemPromoCodeAsync(Text code);
  Task<std::optional<Text>> VerifyPhoneNumber(Text phoneNumber, Text code);  // the access token; none: a wrong code
  Task<bool> SendVerificationEmailAsync(Text email);

  // --- The user name. A change costs something.
  Task<ChangeUsernameInfo> GetChangeUsernameInfoAsync();
  Task<CheckUsernameResult> CheckChangeUsernameAsync(Text username);
  Task<ChangeUsernameResponseCodeType> ChangeUsernameAsync(Text username, CurrencyCost cost);

  // --- The rest
  Task<> SetUserBirthday(Text birthday);
  Task<> UpdateGenderAsync(fbs::user::Gender gender);
  Task<> AcknowledgeWarningAsync();

  struct AdIdentifiers {
    std::optional<Text> AmplitudeDeviceId{}, Aid{}, Gaid{}, Idfa{}, Idfv{}, Asid{};
  };
  Task<bool> UpdateAdIdentifiersAsync(AdIdentifiers identifiers);

 private:
  using AddRegistrationResponse = fbs::networking::socket::user::AddRegistrationResponse;
  template <class F>
  Task<Received<AddRegistrationResponse>> AddRegistration(fbs::user::AnyRegistrationType type, F write);

  INJECT(ISession, _session);
  Changes _changes;
  Spending _spending;
  struct PasswordChange {
    Text Before, Now;
  };
  std::optional<PasswordChange> _unanswered;  // perhaps the servers have made it; no other user is to get it
};

}  // namespace Vaziza
