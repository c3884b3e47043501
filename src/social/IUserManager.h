#pragma once

namespace Vaziza {

struct MiniProfile;
struct UserProfile;

// What the servers know of users.
class IUserManager {
 public:
  virtual ~IUserManager() = default;
  virtual Task<Ref<const UserProfile>> GetUserProfileAsync(std::string userId) = 0;
  virtual Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string userId) = 0;
};

}  // namespace Vaziza
