#include "social/Registration.h"

#include <openssl/sha.h>

#include "avatar/Outfit.h"
#include "core/ObjectId.h"
#include "device/AppInfo.h"
#include "device/Settings.h"
#include "engine/DataAsset.h"
#include "items/IDescriptors.h"
#include "l10n/Settings.h"
#include "net/CoreModule.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "net/SignIn.h"
#include "net/WireRead.h"
#include "social/NewUserInfo.h"
#include "social/User.h"

namespace Vaziza {

namespace http = fbs::networking::http;
using flatbuffers::GetString;

namespace {

struct SigningKey final : Engine::DataAsset {
  std::string key;  // 16 hexadecimal digits; the servers have the same
  void ReadFields(Engine::DataReader& fields) override { FIELDS(key); }
};

std::array<uint8_t, 8> ReadSigningKey() {
  const auto text = Engine::DataAsset::Load<SigningKey>("registration")->key;
  std::array<uint8_t, 8> key;
  for (size_t i = 0; i < key.size(); ++i) {
    const auto digits = std::string_view(text).substr(std::min(2 * i, text.size()), 2);
    if (std::from_chars(digits.data(), digits.data() + digits.size(), key[i], 16).ptr != text.data() + 2 * i + 2) {
      throw Error("assets/registration.json: the key needs 16 hexadecimal digits");
    }
  }
  return key;
}

char Rotate(char letter) {
  const char lower = letter | 0x20;
  if (lower < 'a' || lower > 'z') return letter;
  return lower <= 'm' ? letter + 13 : letter - 13;
}

}  // namespace

std::string GenerateSignature(std::string_view username, std::string_view timestamp, std::string_view deviceId,
                              std::span<const std::string> outfitDescriptorIds) {
  auto reversed = ToUtf16(username);
  std::ranges::reverse(reversed);
  std::string rotated(username);
  std::ranges::transform(rotated, rotated.begin(), Rotate);
  const auto text = fmt::format("{}{}{}{}{}", timestamp, deviceId, ToUtf8(reversed), rotated,
                                fmt::join(outfitDescriptorIds, ""));
  std::array<uint8_t, SHA256_DIGEST_LENGTH> hash;
  SHA256(reinterpret_cast<const uint8_t*>(text.data()), text.size(), hash.data());
  auto key = ReadSigningKey();
  for (size_t i = 0; i < hash.size(); ++i) key[i % key.size()] ^= hash[i];
  return std::string(timestamp) + ToHex(std::string_view(reinterpret_cast<const char*>(key.data()), key.size()));
}

static Task<Ref<User>> FindLocalUser(std::string name) {  // none: this device has no such account
  std::set<std::string> seen;
  bool hasMore = true;
  for (uint32_t page = 0; hasMore; ++page) {
    const auto known = co_await GetLocalUsersAsync(page);
    const auto before = seen.size();
    for (auto& user : known.Users) {
      if (user->Name == name) co_return user;
      seen.insert(user->Id);
    }
    hasMore = known.HasMore && seen.size() > before;  // some servers always say that there is more
  }
  co_return nullptr;
}

// Signs in with an account of that name if this device has one.
static Task<bool> ReturnTo(Ref<NewUserInfo> account) {
  account->User = co_await FindLocalUser(account->Name);
  if (!account->User) co_return false;
  LoginCredentials credentials{.LoginType = http::AnyLoginType::LoginDeviceId};
  credentials.AccessToken = Settings::DeviceId.Get().value_or("");
  credentials.UserId = account->User->Id;
  try {
    account->SessionToken = (co_await SignIn(std::move(credentials))).AccessToken;
  } catch (const DeviceNotFoundException&) {
  }
  co_return !account->SessionToken.empty();
}

Task<CreateUserResponseCodeType> CreateUserAsync(Ref<NewUserInfo> account) {
  const auto client = co_await CoreModule::DescribeClientAsync();
  std::vector<std::string> worn;
  for (auto& piece : account->Outfit->Clothing()) worn.push_back(piece.DescriptorId);
  const auto timestamp = ObjectId::GenerateNewId().ToString().substr(0, 8);
  const auto signature = GenerateSignature(account->Name, timestamp, AppInfo::Current().VendorId, worn);

  WireBuilder builder;
  const auto name = builder.Text(account->Name), signatureText = builder.Text(signature);
  const auto outfit = PreparedForCreateUser(*account->Outfit, true, false).Serialize(builder);
  const auto metadata = CoreModule::AppendMetadata(builder, client);
  const auto language = builder.Text(Settings::InputLanguage.Get().value_or("en"));
  const auto birthday = builder.Text(account->Birthday), displayName = builder.Text(account->DisplayName);
  const auto referralCode = account->ReferralCode.empty() ? 0 : builder.Text(account->ReferralCode);
  auto request = http::CreateCreateUserRequest(builder, name, signatureText, outfit, metadata, {}, {}, account->Gender,
                                               account->RoomType, language, birthday, displayName, referralCode);
  const bool isAskedAgain = std::exchange(account->Unanswered, account->Name) == account->Name;
  auto answer = co_await HttpManager::Send<http::CreateUserResponse>(std::move(builder), request);
  account->DeviceId = GetString(answer->device_id());
  if (!account->DeviceId.empty()) Settings::DeviceId.Set(account->DeviceId);
  const bool isTaken = answer->response_code() == CreateUserResponseCodeType::NameTaken;
  if (isTaken && isAskedAgain && co_await ReturnTo(account)) co_return CreateUserResponseCodeType::Success;
  account->Unanswered.clear();
  if (answer->response_code() != CreateUserResponseCodeType::Success) co_return answer->response_code();
  account->User = User::Get(Needed(answer->user()));
  account->SessionToken = GetString(answer->session_token());
  if (account->SessionToken.empty()) throw WireError("A new account without a session");
  co_return CreateUserResponseCodeType::Success;
}

Task<CheckUsernameResponse> CheckUsernameAsync(std::string username) {
  WireBuilder builder;
  auto request = http::CreateCheckUsernameRequest(builder, builder.Text(username));
  auto answer = co_await HttpManager::Send<http::CheckUsernameResponse>(std::move(builder), request);
  co_return CheckUsernameResponse{answer->response_code(), Texts(answer->suggested_names())};
}

Task<DisplayNameResponseCodeType> CheckDisplayNameAsync(std::string displayName) {
  WireBuilder builder;
  auto request = http::CreateCheckDisplayNameRequest(builder, builder.Text(displayName));
  co_return (co_await HttpManager::Send<http::CheckDisplayNameResponse>(std::move(builder), request))->response_code();
}

Task<std::optional<std::string>> GetSuggestedUsernameAsync() {
  try {
    WireBuilder builder;
    auto request = http::CreateSuggestAvailableUsernameRequestV2(builder);
    auto answer = co_await HttpManager::Send<http::SuggestAvailableUsernameResponseV2>(std::move(builder), request);
    co_return OptionalText(answer->name());
  } catch (const HttpException&) {
  } catch (const ConnectionErrorException&) {
  }
  co_return std::nullopt;
}

Task<> ResetPassword(std::string username) {
  WireBuilder builder;
  auto request = http::CreateResetPasswordRequest(builder, builder.Text(username));
  const auto type = http::HTTPRequestContent::ResetPasswordRequest;
  const auto answer = co_await HttpManager::SendAsync(std::move(builder), type, request.Union());
  if (answer.Payload.empty()) co_return;  // there is nothing to tell but a refusal
  const auto content = answer.UnpackFlatBuffer();
  if (auto* refusal = content->content_as_networking_ErrorResponse()) {
    std::rethrow_exception(ErrorResponseToException(http::ResetPasswordRequest::GetFullyQualifiedName(), *refusal));
  }
}

Task<VerificationCode> RequestLoginCode(std::string phoneNumber) {
  WireBuilder builder;
  auto request = http::CreateSendVerificationCodeRequest(builder, builder.Text(phoneNumber));
  auto answer = co_await HttpManager::Send<http::SendVerificationCodeResponse>(std::move(builder), request);
  const auto wait = std::chrono::seconds(answer->next_retry_in());
  using Status = fbs::networking::socket::user::SendVerificationCodeStatus;  // the same, in a session
  co_return VerificationCode{static_cast<Status>(answer->status()), Clock::Current().UtcNow() + wait};
}

Task<LocalUsers> GetLocalUsersAsync(uint32_t page) {
  const auto deviceId = Settings::DeviceId.Get().value_or("");
  if (deviceId.empty()) co_return LocalUsers();
  WireBuilder builder;
  const auto vendor = builder.Text(AppInfo::Current().VendorId), device = builder.Text(deviceId);
  auto request = http::CreateGetLocalUsersRequest(builder, vendor, device, page);
  auto answer = (co_await HttpManager::SendAsync(std::move(builder), http::HTTPRequestContent::GetLocalUsersRequest,
                                                 request.Union())).UnpackFlatBuffer();
  auto* known = answer->content_as_GetLocalUsersResponse();  // none if the server refuses
  if (!known) co_return LocalUsers();
  RememberDescriptors(known->descriptors());
  co_return LocalUsers{User::GetAll(known->local_users()), !known->is_end()};
}

}  // namespace Vaziza
