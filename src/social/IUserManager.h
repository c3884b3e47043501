#pragma once

namespace Vaziza {

struct MiniProfile;

class IUserManager {
 public:
  virtual ~IUserManager() = default;
  virtual Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string userId) = 0;
};

}  // namespace Vaziza
