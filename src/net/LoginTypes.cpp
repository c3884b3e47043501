#include "net/LoginTypes.h"

namespace Vaziza {

using fbs::networking::http::AnyLoginType;
using fbs::user::RegistrationType;
using Any = fbs::user::AnyRegistrationType;

const LoginTypeInfo& GetInfo(AnyLoginType type) {
  static constexpr LoginTypeInfo infos[] = {
      {"", "", {}, {}, LoginMethod::Password},
      {"", "", {}, {}, LoginMethod::Password},
      {"", "", {}, {}, LoginMethod::DeviceId},
      {"Facebook", "facebook", RegistrationType::Facebook, Any::RegistrationFacebook, LoginMethod::Facebook},
      {"Snapchat", "snapchat", RegistrationType::Snapchat, Any::RegistrationSnapchat, LoginMethod::Snapchat},
      {"Apple", "apple", RegistrationType::Apple, Any::RegistrationApple, LoginMethod::Apple},
      {"Google", "google", RegistrationType::Google, Any::RegistrationGoogle, LoginMethod::Google},
      {"", "phone", RegistrationType::PhoneNumber, Any::RegistrationPhoneNumber, LoginMethod::PhoneNumber},
  };
  if (size_t(type) >= std::size(infos)) throw Error(fmt::format("type {} is no way to sign in", int(type)));
  return infos[size_t(type)];
}

std::optional<std::string> RegistrationName(AnyLoginType type, const fbs::user::RegistrationStatus& status) {
  const flatbuffers::String* name = type == AnyLoginType::LoginFacebook      ? status.facebook_name()
                                    : type == AnyLoginType::LoginSnapchat    ? status.snapchat_name()
                                    : type == AnyLoginType::LoginApple       ? status.apple_name()
                                    : type == AnyLoginType::LoginGoogle      ? status.google_name()
                                    : type == AnyLoginType::LoginPhoneNumber ? status.phone_number()
                                                                             : nullptr;
  return name ? std::optional(name->str()) : std::nullopt;
}

}  // namespace Vaziza
