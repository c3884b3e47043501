/*
 * Fills in the credentials for a former session or a phone number, and writes those that have a
 * login type as the matching FlatBuffers table. LoginType decides how the shared fields are read:
 * AccessToken is a provider's token, a device's id or a phone number in turn.
 */
#include "net/LoginCredentials.h"

namespace Vaziza {

namespace http = fbs::networking::http;

LoginCredentials LoginCredentials::Session(std::string userId, std::string sessionToken) {
  // LoginType stays NONE, which Serialize refuses with an exception, so these credentials can't be
  // sent through it.
  LoginCredentials credentials;
  credentials.AccessToken = std::move(sessionToken);
  credentials.UserId = std::move(userId);
  return credentials;
}

LoginCredentials LoginCredentials::Phone(std::string phoneNumber, std::string verificationCode) {
  LoginCredentials credentials;
  credentials.LoginType = AnyLoginType::LoginPhoneNumber;
  // The number travels in AccessToken, where Serialize looks for it.
  credentials.AccessToken = std::move(phoneNumber);
  credentials.VerificationCode = std::move(verificationCode);
  return credentials;
}

// The offset is valid only within this builder, and Union() drops the table's type, so the caller
// has to store LoginType beside it as the union's tag. The vendorId matters for LoginDeviceId
// alone.
flatbuffers::Offset<void> LoginCredentials::Serialize(flatbuffers::FlatBufferBuilder& builder,
                                                      const std::string& vendorId) const {
  auto text = [&](const std::string& value) { return builder.CreateString(value); };
  switch (LoginType) {
    case AnyLoginType::LoginPassword: {
      // Named variables fix the order in which the strings are written; as arguments of one call
      // they could be evaluated in either order.
      auto username = text(Username), password = text(Password);
      return http::CreateLoginPassword(builder, username, password).Union();
    }
    case AnyLoginType::LoginDeviceId: {
      auto vendor = text(vendorId), device = text(AccessToken), user = text(UserId);
      return http::CreateLoginDeviceId(builder, vendor, device, user).Union();
    }
    case AnyLoginType::LoginFacebook: return http::CreateLoginFacebook(builder, text(AccessToken)).Union();
    case AnyLoginType::LoginSnapchat: return http::CreateLoginSnapchat(builder, text(AccessToken)).Union();
    case AnyLoginType::LoginApple: return http::CreateLoginApple(builder, text(AccessToken)).Union();
    case AnyLoginType::LoginGoogle: return http::CreateLoginGoogle(builder, text(AccessToken)).Union();
    case AnyLoginType::LoginPhoneNumber: {
      auto number = text(AccessToken), code = text(VerificationCode);
      return http::CreateLoginPhoneNumber(builder, number, code).Union();
    }
    default: throw Error(fmt::format("Cannot serialize a {} login type", EnumNameAnyLoginType(LoginType)));
  }
}

}  // namespace Vaziza
