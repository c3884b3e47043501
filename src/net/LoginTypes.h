#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

enum class LoginMethod { Password, Apple, Google, Facebook, Snapchat, DeviceId, PhoneNumber };  // for analytics
ENUM_NAMES(LoginMethod, Password, Apple, Google, Facebook, Snapchat, DeviceId, PhoneNumber)

// What goes with each way to sign in.
struct LoginTypeInfo {
  std::string_view ServiceClass;  // the style class of the service; empty if it is none
  std::optional<fbs::user::RegistrationType> RegistrationType;
  std::optional<fbs::user::AnyRegistrationType> AnyRegistrationType;
  LoginMethod AnalyticsLoginMethod;
};
const LoginTypeInfo& GetInfo(fbs::networking::http::AnyLoginType type);  // throws for what is none

std::string ServiceName(fbs::networking::http::AnyLoginType type);  // to show; empty if it is no service
// The name under which an account is registered with that service.
std::optional<std::string> RegistrationName(fbs::networking::http::AnyLoginType type,
                                            const fbs::user::RegistrationStatus& status);

}  // namespace Vaziza
