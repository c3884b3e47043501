#pragma once

namespace Vaziza {

struct RoomAddress;

// The user who is signed in.
class ILocalUser {
 public:
  virtual ~ILocalUser() = default;
  virtual std::optional<std::string> LocalUserId() const = 0;  // none: nobody is
  virtual Ref<const RoomAddress> HomeRoomAddress() const = 0;  // none until the session has told
  virtual void UpdateLocalUser(const fbs::user::UserStatus& status) = 0;
};

}  // namespace Vaziza
