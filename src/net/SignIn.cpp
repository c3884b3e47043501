/*
 * Trades credentials for the id and token of a session in one request. Check turns away incomplete
 * credentials first, SignIn then builds and sends the request, and Read makes either session
 * credentials or a specific exception of the answer. Trouble with the connection, with HTTP or
 * with decoding comes out as a LoginException that carries its cause.
 */
#include "net/SignIn.h"

#include "core/CrashManager.h"
#include "device/AppInfo.h"
#include "device/Settings.h"
#include "net/CoreModule.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza {

namespace http = fbs::networking::http;
using http::AnyLoginType;
using http::LoginResponseCodeType;

namespace {

// The range test relies on the order of the enum, with the social types lying between
// LoginFacebook and LoginGoogle. A device login passes with nothing else filled in. A phone login
// needs a token: without one it ends in the last branch, as an unsupported type with
// hasAccessToken=False.
void Check(const LoginCredentials& credentials) {
  auto type = credentials.LoginType;
  bool hasToken = !credentials.AccessToken.empty();
  if (type == AnyLoginType::LoginPassword) {
    if (credentials.Username.empty() || credentials.Password.empty()) throw InvalidPasswordException();
  } else if (type >= AnyLoginType::LoginFacebook && type <= AnyLoginType::LoginGoogle) {
    if (!hasToken) throw InvalidPasswordException();
  } else if (type != AnyLoginType::LoginDeviceId && (type != AnyLoginType::LoginPhoneNumber || !hasToken)) {
    throw Error(fmt::format("Unsupported login type '{}'  (hasAccessToken={})", EnumNameAnyLoginType(type),
                            hasToken ? "True" : "False"));
  }
}

LoginCredentials Read(const HttpResponse& response, AnyLoginType type) {
  // An empty payload holds nothing to unpack, so it has to be sorted out before UnpackFlatBuffer,
  // and the kind of login decides what it means.
  if (response.Payload.empty() && type == AnyLoginType::LoginPassword) throw InvalidPasswordException();
  if (response.Payload.empty() && type == AnyLoginType::LoginDeviceId) throw DeviceNotFoundException();
  if (response.Payload.empty()) throw LoginException();
  auto answer = response.UnpackFlatBuffer();
  if (auto* error = answer->content_as_networking_ErrorResponse()) {
    std::rethrow_exception(ErrorResponseToException(http::LoginRequest::GetFullyQualifiedName(), *error));
  }
  auto* login = answer->content_as_LoginResponse();
  if (!login) throw WireError("The answer to a LoginRequest is something else");

  // Stored before the response code is looked at, so a refused login can change the device id too.
  // An empty one leaves the stored id as it was.
  auto deviceId = flatbuffers::GetString(login->device_id());
  if (!deviceId.empty()) Settings::DeviceId.Set(std::move(deviceId));
  switch (login->response_code()) {
    case LoginResponseCodeType::Success:
      return LoginCredentials::Session(login->user() ? flatbuffers::GetString(login->user()->id()) : "",
                                       flatbuffers::GetString(login->session_token()));
    case LoginResponseCodeType::PasswordIncorrect: throw InvalidPasswordException();
    case LoginResponseCodeType::FacebookNotExist:
    case LoginResponseCodeType::SnapchatNotExist:
    case LoginResponseCodeType::AppleIdNotExist:
    case LoginResponseCodeType::GoogleIdNotExist: throw SocialAccountNotConnectedException(type);
    case LoginResponseCodeType::PhoneNumberNotExist: throw PhoneNumberNotConnectedException();
    case LoginResponseCodeType::PhoneNumberInvalidCode: throw PhoneNumberInvalidCodeException();
    // Also catches codes that this switch doesn't list, whatever the type of login.
    default: throw DeviceNotFoundException();
  }
}

}  // namespace

Task<LoginCredentials> SignIn(LoginCredentials credentials) {
  CrashManager::SetMetaData("environment", RemoteEnvironment::Current ? RemoteEnvironment::Current->Name() : "");
  CrashManager::SetMetaData("api_version", int(CoreModule::APIVersion));
  CrashManager::SetMetaData("language", AppInfo::Current().Language);
  Log::Info("Session.Login.{}", EnumNameAnyLoginType(credentials.LoginType));
  Check(credentials);

  auto client = co_await CoreModule::DescribeClientAsync();
  WireBuilder builder;
  auto content = credentials.Serialize(builder, AppInfo::Current().VendorId);
  auto metadata = CoreModule::AppendMetadata(builder, client);
  auto request = http::CreateLoginRequest(builder, credentials.LoginType, content, metadata);
  // The handlers below share this variable, so one throw wraps all three kinds. The WireError that
  // Read throws for an unexpected answer is among them.
  std::exception_ptr cause;
  try {
    auto type = HttpManager::HTTPRequestContent::LoginRequest;
    co_return Read(co_await HttpManager::SendAsync(std::move(builder), type, request.Union()), credentials.LoginType);
  } catch (const HttpException&) {
    cause = std::current_exception();
  } catch (const ConnectionException&) {
    cause = std::current_exception();
  } catch (const WireError&) {
    cause = std::current_exception();
  }
  throw LoginException(cause);
}

}  // namespace Vaziza
