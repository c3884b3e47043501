#pragma once

// What is asked of the servers before anybody is signed in.
namespace Vaziza {

class User;
struct NewUserInfo;

using fbs::networking::http::CreateUserResponseCodeType;
using fbs::networking::http::DisplayNameResponseCodeType;
using fbs::networking::http::UsernameResponseCodeType;

// After a success the record also says who signs in, and with what. Whoever asks again because no answer came gets the
// account that there is by then, if the servers tell that it belongs to this device.
Task<CreateUserResponseCodeType> CreateUserAsync(Ref<NewUserInfo> account);

struct CheckUsernameResponse {
  UsernameResponseCodeType ResponseCode;
  std::vector<std::string> SuggestedNames;  // in place of one that is taken
};
Task<CheckUsernameResponse> CheckUsernameAsync(std::string username);
Task<DisplayNameResponseCodeType> CheckDisplayNameAsync(std::string displayName);
Task<std::optional<std::string>> GetSuggestedUsernameAsync();  // a free one; none without a connection

Task<> ResetPassword(std::string username);

// A code was sent to a telephone, or why not.
struct VerificationCode {
  fbs::networking::socket::user::SendVerificationCodeStatus Status;
  Clock::Utc NextRetry;
};
Task<VerificationCode> RequestLoginCode(std::string phoneNumber);

// Who has signed in on this device.
struct LocalUsers {
  std::vector<Ref<User>> Users{};
  bool HasMore = false;
};
Task<LocalUsers> GetLocalUsersAsync(uint32_t page);

// Shows the servers that a request comes from a client of theirs.
std::string GenerateSignature(std::string_view username, std::string_view timestamp, std::string_view deviceId,
                              std::span<const std::string> outfitDescriptorIds);

}  // namespace Vaziza
