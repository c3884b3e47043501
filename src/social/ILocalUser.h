#pragma once

namespace Vaziza {

class RegistrationStatus;
struct RoomAddress;

// The account of the user who is signed in. Who that is stands in User::Local().
class ILocalUser {
 public:
  virtual ~ILocalUser() = default;
  virtual Ref<const RoomAddress> HomeRoomAddress() const = 0;  // none while nobody is signed in
  virtual bool IsAdult() const = 0;
  virtual Ref<const Vaziza::RegistrationStatus> RegistrationStatus() const = 0;  // none like the address
};

}  // namespace Vaziza
