/*
 * Signs users in by name, by device or by telephone number, creates accounts, and answers the
 * smaller requests around that. Login and CreateUser look for an account on the server, call
 * SignIn on the one they end up with, and send its token back beside the user. A refusal here is
 * an ordinary response with a code, not an exception. Nothing is answered until AddHttpAnswers has
 * handed the handlers to the server.
 */
#include "loopback/Server.h"

// What is asked without a session: signing in, and creating accounts. Handlers run one at a time.
namespace Vaziza::Loopback {

namespace http = fbs::networking::http;
using flatbuffers::GetString;
using http::LoginResponseCodeType;

namespace {

constexpr std::string_view VerificationCode = "1234";  // of every telephone

flatbuffers::Offset<http::LoginResponse> Refuse(Call& call, LoginResponseCodeType reason) {
  return CreateLoginResponse(call.out, reason);
}

flatbuffers::Offset<http::LoginResponse> Login(Call& call, const http::LoginRequest& request) {
  // Each branch below either finds an account or returns, so it can't be null any more when SignIn
  // gets it.
  Account* account = nullptr;
  if (auto* login = request.content_as_LoginPassword()) {
    account = call.server.FindAccount(&Account::username, GetString(login->username()));
    // An unknown name and a wrong password get the same code. The test for null has to stay first,
    // as the password is read through the pointer.
    if (!account || account->password != GetString(login->password())) {
      return Refuse(call, LoginResponseCodeType::PasswordIncorrect);
    }
  } else if (auto* login = request.content_as_LoginDeviceId()) {
    account = call.server.FindAccount(&Account::id, GetString(login->user_id()));
    if (!account) return Refuse(call, LoginResponseCodeType::DeviceNotExist);
  } else if (auto* login = request.content_as_LoginPhoneNumber()) {
    if (GetString(login->verification_code()) != VerificationCode) {
      return Refuse(call, LoginResponseCodeType::PhoneNumberInvalidCode);
    }
    account = call.server.FindAccount(&Account::phoneNumber, GetString(login->phone_number()));
    if (!account) return Refuse(call, LoginResponseCodeType::PhoneNumberNotExist);
  } else {
    // Whatever is left ends here, a request without any content too: Facebook gets its own code,
    // all else the one for Google.
    return Refuse(call, request.content_type() == http::AnyLoginType::LoginFacebook
                            ? LoginResponseCodeType::FacebookNotExist
                            : LoginResponseCodeType::GoogleIdNotExist);
  }
  // Strings and the user are written before the response, because FlatBuffers can't begin one
  // object inside another.
  auto token = call.Text(call.server.SignIn(*account)), device = call.Text("loopback-device");
  return CreateLoginResponse(call.out, LoginResponseCodeType::Success, call.User(*account), token, device);
}

flatbuffers::Offset<http::CreateUserResponse> CreateUser(Call& call, const http::CreateUserRequest& request) {
  auto name = GetString(request.username());
  if (call.server.FindAccount(&Account::username, name)) {
    return CreateCreateUserResponse(call.out, http::CreateUserResponseCodeType::NameTaken);
  }
  auto& account = call.server.AddAccount(name, "", Clock::Current().UtcNow());
  // The field is optional; without it the account keeps the display name that AddAccount gave it.
  if (request.display_name()) account.displayName = GetString(request.display_name());
  auto token = call.Text(call.server.SignIn(account)), device = call.Text("loopback-device");
  return CreateCreateUserResponse(call.out, http::CreateUserResponseCodeType::Success, call.User(account), token,
                                  device);
}

}  // namespace

// Handlers are told apart by the type of their second parameter, so a new one needs no other
// registration than its signature.
void AddHttpAnswers(Server& server) {
  server.Answer(Login);
  server.Answer(CreateUser);
  server.Answer([](Call& call, const http::LogoutRequest&) { return http::CreateLogoutResponse(call.out); });
  server.Answer(
      [](Call& call, const http::ResetPasswordRequest&) { return http::CreateResetPasswordResponse(call.out); });
  server.Answer([](Call& call, const http::CheckUsernameRequest& request) {
    // The same search as in CreateUser, so both agree on which names are taken.
    bool isTaken = call.server.FindAccount(&Account::username, GetString(request.username()));
    return http::CreateCheckUsernameResponse(
        call.out, isTaken ? http::UsernameResponseCodeType::NameTaken : http::UsernameResponseCodeType::Success);
  });
  server.Answer([](Call& call, const http::CheckDisplayNameRequest&) {
    return http::CreateCheckDisplayNameResponse(call.out);
  });
  server.Answer([](Call& call, const http::SuggestAvailableUsernameRequestV2&) {
    return http::CreateSuggestAvailableUsernameResponseV2(call.out, call.Text("sunny_otter"));
  });
  server.Answer([](Call& call, const http::GetLocalUsersRequest&) {
    return http::CreateGetLocalUsersResponse(call.out, 0, true);
  });
  server.Answer([](Call& call, const http::GetFeatureFlagsRequest&) {
    return http::CreateGetFeatureFlagsResponse(call.out);
  });
  server.Answer([](Call& call, const http::GetRegistrationOutfitsRequest&) {
    return http::CreateGetRegistrationOutfitsResponse(call.out);
  });
  server.Answer([](Call& call, const http::SendVerificationCodeRequest&) {
    // No message goes out: the answer is the same for every number, and Login then expects
    // VerificationCode.
    return http::CreateSendVerificationCodeResponse(call.out, http::SendVerificationCodeStatus::Sent, 30);
  });
}

}  // namespace Vaziza::Loopback
