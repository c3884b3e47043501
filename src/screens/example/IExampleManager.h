#pragma once

namespace Vaziza {

class User;

// The people whom the user has blocked.
class IExampleManager {
 public:
  virtual ~IExampleManager() = default;
  virtual const std::vector<Ref<User>>& BlockedUsers() const = 0;  // as of the last load
  virtual Task<> LoadBlockedUsers() = 0;
  virtual Task<> Unblock(std::string userId) = 0;
};

// BlockedUsers() are others.
struct ExampleChanged {};

}  // namespace Vaziza
