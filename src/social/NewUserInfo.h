#pragma once

namespace Vaziza {

class Outfit;
class User;

// An account that is being created.
struct NewUserInfo {
  Ref<const Vaziza::Outfit> Outfit;
  std::string Name, DisplayName, Birthday, ReferralCode;
  fbs::user::Gender Gender = fbs::user::Gender::Unknown;
  fbs::networking::http::StarterRoomType RoomType{};
  std::string Unanswered;  // the name for which an account was asked without an answer: perhaps it exists

  // Once it exists
  Ref<Vaziza::User> User;
  std::string SessionToken, DeviceId;
};

}  // namespace Vaziza
