#pragma once

namespace Vaziza {

// What a user shows to sign in. Never to be logged.
struct LoginCredentials {
  using AnyLoginType = fbs::networking::http::AnyLoginType;

  AnyLoginType LoginType = AnyLoginType::NONE;  // NONE: the token of a session that there was
  std::string Username, Password;
  std::string AccessToken;  // the session's or provider's token, the device's id, or the phone number
  std::string UserId;       // with the session's token or the device's id
  std::string VerificationCode;

  static LoginCredentials Session(std::string userId, std::string sessionToken);
  static LoginCredentials Phone(std::string phoneNumber, std::string verificationCode);

  // The table that the union member of this kind has.
  flatbuffers::Offset<void> Serialize(flatbuffers::FlatBufferBuilder& builder, const std::string& vendorId) const;
};

}  // namespace Vaziza
