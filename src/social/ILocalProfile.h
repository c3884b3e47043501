#pragma once

namespace Vaziza {

// The profile of the user who is signed in.
class ILocalProfile {
 public:
  virtual ~ILocalProfile() = default;
  virtual bool HasLocalUser() const = 0;
  virtual Task<> ReloadLocalProfile() = 0;  // from the server
};

}  // namespace Vaziza
