/*
 * Maps each way to sign in to its style class, registration types and analytics method, to the
 * name shown for it, and to the name in a user's registration status. GetInfo throws for a value
 * beyond its table, while the other two functions answer with an empty result for types that they
 * don't handle.
 */
#include "net/LoginTypes.h"

#include "l10n/strings/net.h"


namespace Vaziza {

using fbs::networking::http::AnyLoginType;
using fbs::user::RegistrationType;
using Any = fbs::user::AnyRegistrationType;

const LoginTypeInfo& GetInfo(AnyLoginType type) {
  // The type's number is the index, so the rows must keep the order of AnyLoginType, and a new
  // type needs its row at the same place. The first row is that of NONE, so a former session's
  // token counts as Password.
  static constexpr LoginTypeInfo infos[] = {
      {"", {}, {}, LoginMethod::Password},
      {"", {}, {}, LoginMethod::Password},
      {"", {}, {}, LoginMethod::DeviceId},
      {"facebook", RegistrationType::Facebook, Any::RegistrationFacebook, LoginMethod::Facebook},
      {"snapchat", RegistrationType::Snapchat, Any::RegistrationSnapchat, LoginMethod::Snapchat},
      {"apple", RegistrationType::Apple, Any::RegistrationApple, LoginMethod::Apple},
      {"google", RegistrationType::Google, Any::RegistrationGoogle, LoginMethod::Google},
      {"phone", RegistrationType::PhoneNumber, Any::RegistrationPhoneNumber, LoginMethod::PhoneNumber},
  };
  // With eight rows, 7 is the last value that passes and 8 the first that throws.
  if (size_t(type) >= std::size(infos)) throw Error(fmt::format("type {} is no way to sign in", int(type)));
  return infos[size_t(type)];
}

// The services' names are the same in every language; only the phone number has a text from the
// localized strings.
std::string ServiceName(AnyLoginType type) {
  switch (type) {
    case AnyLoginType::LoginFacebook: return "Facebook";
    case AnyLoginType::LoginSnapchat: return "Snapchat";
    case AnyLoginType::LoginApple: return "Apple";
    case AnyLoginType::LoginGoogle: return "Google";
    case AnyLoginType::LoginPhoneNumber: return Strings::phone_number;
    default: return {};
  }
}

std::optional<std::string> RegistrationName(AnyLoginType type, const fbs::user::RegistrationStatus& status) {
  const flatbuffers::String* name = type == AnyLoginType::LoginFacebook      ? status.facebook_name()
                                    : type == AnyLoginType::LoginSnapchat    ? status.snapchat_name()
                                    : type == AnyLoginType::LoginApple       ? status.apple_name()
                                    : type == AnyLoginType::LoginGoogle      ? status.google_name()
                                    : type == AnyLoginType::LoginPhoneNumber ? status.phone_number()
                                                                             : nullptr;
  // A string that is absent from the table reads as null, so an unregistered service and a type
  // without a service both give nullopt.
  return name ? std::optional(name->str()) : std::nullopt;
}

}  // namespace Vaziza
